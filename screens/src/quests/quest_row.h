// A quest in the list: its title and goal. The rest folds out below them.
#pragma once

#include <string>

#include "client/session/account_data.h"
#include "ui/button.h"
#include "ui/layouts.h"

class QuestRow final : public Button {
public:
    QuestRow(const HeldQuest& quest, float card_width);

    const std::string quest;
    bool folds() const { return !_details->inside().empty(); }
    bool is_open() const { return _is_open; }
    void set_open(bool on, bool at_once = false);

private:
    Control* _fold;
    Column* _details;
    Control* _chevron;
    const float _width;  // of the details
    float _height = 0;   // that shows of them
    bool _is_open = false;
};
