// What a quest's words look like, in the list and on a card of its own.
#pragma once

#include <string>

#include "client/session/account_data.h"
#include "ui/label.h"
#include "ui/layouts.h"

namespace QuestParts {

Control& add_tick_box(Panel& row, float side, bool is_done);
Label& add_paragraph(Panel& column, const std::string& words, float width, const Colour& colour);
// Its steps, its story and its hint, as far as it has them.
void add_details(Column& column, const HeldQuest& quest, float width);

}  // namespace QuestParts
