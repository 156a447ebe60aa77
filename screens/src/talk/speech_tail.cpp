#include "speech_tail.h"

#include "client/theme/tev_ui.h"
#include "screens/talk/dialogue_layout.h"

void SpeechTail::shape(const glm::vec2& mouth, const glm::vec2& tip) {
    _mouth = mouth;
    _tip = tip;
    redraw();
}

// It covers the bubble's border, and goes on with it.
void SpeechTail::paint(Pen& pen) {
    using namespace DialogueLayout;
    const float width = pen.size().x, border = width - TAIL_OVERLAP + BOX_BORDER;
    pen.polygon({{width, _mouth.x}, {width, _mouth.y}, _tip}, TevUI::PLUM);
    for (const float end : {_mouth.x, _mouth.y}) pen.line({border, end}, _tip, TevUI::GOLD, BOX_BORDER);
}
