// The corner of a speech bubble that points at who speaks.
#pragma once

#include "ui/control.h"

class SpeechTail final : public Control {
public:
    SpeechTail() : Control("SpeechTail") {}

    // From its own top left: the upper and the lower end of where it leaves the bubble, and its tip.
    void shape(const glm::vec2& mouth, const glm::vec2& tip);

protected:
    void paint(Pen& pen) override;

private:
    glm::vec2 _mouth{0}, _tip{0};
};
