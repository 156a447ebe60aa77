// A question over the whole of its host, until one of its answers is pressed: presses beside them are none. With Tab
// and Enter each can be chosen by keys alone.
#pragma once

#include <functional>
#include <vector>

#include "scene/handle.h"
#include "ui/button.h"

class QuestionCard final : public Control {
public:
    QuestionCard(const Colour& scrim, const BoxStyle& look);

    Panel& card;  // in the middle

    // One counts, once, and the question is gone when `then` runs: it may ask the next one. The key presses it, too.
    void answer(Button& with, std::function<void()> then, Key key = Key::NONE);

protected:
    void on_enter() override;

private:
    void _hear(ScreenEvent& event) const;

    struct Answer {
        Button* button;
        Key key;
    };
    std::vector<Answer> _answers;
};
