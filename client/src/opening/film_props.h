// What the game's films have in common: their two heroes, the hour of their lamps, and the dark between the shots.
#pragma once

#include "client/sky/atmosphere.h"
#include "client/stage/film_stage.h"
#include "client/theme/tev_ui.h"
#include "ui/screen.h"

namespace FilmProps {

inline constexpr Atmosphere::Pose DUSK{4.9, 7.2, 500};

inline Value worn(const char* hair, const char* shirt, const char* pants) {
    return Value::object({{"hair", hair}, {"shirt", shirt}, {"pants", pants}});
}
inline Value you() { return worn("bun", "teal", "plum"); }
inline Value friend_of_yours() { return worn("braids", "marigold", "rust"); }

// Over the whole picture, from one opacity to another.
inline void veil(FilmStage& stage, const Colour& colour, double from, double to, float first, float last) {
    Panel& panel = stage.root->make<Layer>(20).make<Panel>(TevUI::box(colour));
    panel.fill();
    panel.set_opacity(0);
    stage.every_frame([&panel, from, to, first, last](double time) {
        const auto share = static_cast<float>((time - from) / (to - from));
        panel.set_opacity(share < 0 ? 0 : glm::mix(first, last, std::min(share, 1.0f)));
    });
}

}  // namespace FilmProps
