// A question with two answers over the whole of its host, which has to wait for one of them: a tap beside it is none.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "client/theme/tev_ui.h"

namespace CauldronAsk {

inline constexpr glm::vec2 BUTTON_MIN{120, 48};
inline constexpr float BUTTON_GAP = 16, PAD = 20, TEXT_W = 300;
inline constexpr Colour SCRIM = TevUI::SCRIM.with_alpha(0.6f);

struct Answer {
    std::string words;
    std::function<void()> then = nullptr;  // when the question is gone; it may ask the next one
};

struct Question {
    std::string name;  // to be found by
    std::string headline{};
    std::unique_ptr<Control> top{};  // above the text
    std::string text{};
    Answer filled, plain;         // the main answer, by Enter, and the other one
    Key plain_key = Key::ESCAPE;  // none over panels whose own way out it is
};

Control& ask(Control& host, Question question);          // which goes with its answer
Button* answer(Control& asked, std::string_view which);  // "ask:filled" or "ask:plain"
std::unique_ptr<Button> button(std::string text, bool filled);

}  // namespace CauldronAsk
