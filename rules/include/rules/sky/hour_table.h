// The table of the hours: how the two lamps turn, what they light in each phase, and the looks that come of it.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"
#include "rules/wire/content_table.h"
#include "rules/world/cell.h"
#include "rules/world/trigram.h"

// The look of an hour. What one leaves open, each reader fills in by himself.
struct HourFrame {
    using Colour = std::array<double, 4>;  // the haze's last part is its amount

    std::optional<double> vignette, haze_near, haze_far, stars, band, fireflies, halos, roads, lamp_halo;
    std::optional<Colour> tint, haze, sky;

    friend bool operator==(const HourFrame&, const HourFrame&) = default;
};

namespace HourFrames {

template <class Part>
struct Key {
    std::string_view key;
    std::optional<Part> HourFrame::* member;
};

inline constexpr std::array<Key<double>, 9> NUMBER_KEYS = {{{"vignette", &HourFrame::vignette},
                                                            {"hazeNear", &HourFrame::haze_near},
                                                            {"hazeFar", &HourFrame::haze_far},
                                                            {"stars", &HourFrame::stars},
                                                            {"band", &HourFrame::band},
                                                            {"fireflies", &HourFrame::fireflies},
                                                            {"halos", &HourFrame::halos},
                                                            {"roads", &HourFrame::roads},
                                                            {"lampHalo", &HourFrame::lamp_halo}}};
inline constexpr std::array<Key<HourFrame::Colour>, 3> COLOUR_KEYS = {
    {{"tint", &HourFrame::tint}, {"haze", &HourFrame::haze}, {"sky", &HourFrame::sky}}};

}  // namespace HourFrames

struct HourTable {
    static constexpr std::string_view FILE = "sky/hours.json";
    static constexpr bool MAY_LACK = true;
    static HourTable read(const Value& file, std::string& fault);

    static constexpr int PHASES = 8;

    struct Lamp {
        double period_cycles = 1, offset_cycles = 0;
    };
    struct Phase {
        Trigram trigram = Trigram::HEAVEN;
        double light = 0;  // that a lamp gives in its middle
        Offset place;      // of a lamp in the sky, as shares of the view: y grows upward
    };
    struct Skies {
        HourFrame day, gold, blue, night;  // the corners, between which the lamps' lights blend
        HourFrame eclipse_dark, eclipse_flare;
    };

    bool is_empty = true;
    double cycle_sec = 1440;
    std::int64_t epoch_ms = 0;
    double update_hz = 4;
    Lamp warm, cold;
    std::array<Phase, PHASES> phases;
    Skies skies;
    double eclipse_sec = 14;
    double dark_above = 0.5;                              // the light from which an eclipse is a dark one
    std::map<std::string, HourFrame, std::less<>> zones;  // by area: what is laid over the hour there
    // Both lamps in the middle of a phase: by the warm one's, and then by the cold one's.
    std::array<HourFrame, PHASES * PHASES> pairings;
    Value drawing;  // the whole file, for those who only draw by it
};
