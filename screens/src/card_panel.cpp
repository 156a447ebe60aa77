#include "screens/card_panel.h"

#include "client/theme/tev_ui.h"

CardPanel::CardPanel(std::string name, const BoxStyle& card, const Gaps& gaps)
    : FullPanel(std::move(name)),
      _card(make<Panel>(card)),
      _parts(_card.make<Column>(gaps.parts)),
      _head(_parts.make<Row>(gaps.head)) {}

Button& CardPanel::_add_way_out(std::string_view census, bool on_light) {
    Button& close = _head.add(TevUI::close_button(on_light));
    close.marks.set("census", census);
    close.pressed.connect([this] { go_back(); });
    return close;
}
