/*
 * Builds the card, its column and the head row, each inside the last.
 */
#include "screens/card_panel.h"

CardPanel::CardPanel(std::string name, const BoxStyle& card, const Gaps& gaps)
    : FullPanel(std::move(name)),
      _card(make<Panel>(card)),
      _parts(_card.make<Column>(gaps.parts)),
      _head(_parts.make<Row>(gaps.head)) {}
