#include "screens/framed_screen.h"

#include "client/theme/tev_ui.h"
#include "screens/forms/tev_forms.h"
#include "screens/full_panel.h"
#include "ui/field.h"
#include "ui/screen.h"

using namespace TevUI;

void CornerKnotwork::paint(Pen& pen) {
    const glm::vec2 size = pen.size();
    const float d = RING_R * 0.62f;
    for (const glm::vec2& knot : {glm::vec2(OFFSET), {OFFSET, size.y - OFFSET}, {size.x - OFFSET, size.y - OFFSET}})
        for (const glm::vec2& ring : {glm::vec2(0, -d), {-0.87f * d, 0.5f * d}, {0.87f * d, 0.5f * d}})
            pen.circle(knot + ring, RING_R, GOLD_FAINT, 1.5f);
}

FramedScreen::FramedScreen(std::string name)
    : Control(std::move(name)),
      board(make<Panel>()),
      content(board.make<Panel>()),
      close_button(board.add(TevUI::close_button())) {
    fill();
    set_pointer(Pointer::STOPS);
    board.set_pivot({0, 0});
    Panel& ground = board.add_at(0, std::make_unique<Panel>(TevUI::box(PLUM, GOLD_OUTLINE, 4, 18)));
    ground.fill(FRAME_INSET);
    ground.make<CornerKnotwork>().fill(4);
    content.fill(FRAME_INSET + CORNER_CLEARANCE);
    close_button.pin({1, 0}, {-(14 + FRAME_INSET), 12 + FRAME_INSET});
    close_button.pressed.connect([this] { closed(); });
}

// Whoever types leaves the field: what stands there goes with the screen.
void FramedScreen::on_enter() {
    FullPanel::on_escape(*this, [this] {
        if (auto* const field = dynamic_cast<Field*>(screen()->focused()))
            field->unfocus();
        else if (close_button.visible())
            closed();
    });
    FullPanel::on_key(*this, Key::TAB, [this] { _begin_tab(); });
}

// At the first of all that Tab leads to from there.
void FramedScreen::_begin_tab() {
    Control* first = nullptr;
    board.walk([&first](Node& node) {
        auto* const control = dynamic_cast<Control*>(&node);
        if (!first && control && control->is_focusable() && control->shown() && !control->is_covered()) first = control;
        return !first;
    });
    if (first) first->focus();
}

void FramedScreen::on_resize() {
    constexpr float UPRIGHT_SIDES = 24;  // there it is the corners' height that counts
    const float scale = TevForms::form_scale(size());
    const float notch = screen() ? screen()->safe_insets().top : 0;
    board.set_rect({{0, notch}, (size() - glm::vec2(0, notch)) / scale});
    board.set_scale(scale);
    const float clear = FRAME_INSET + CORNER_CLEARANCE;
    content.fill({is_upright() ? UPRIGHT_SIDES : clear, clear});
}
