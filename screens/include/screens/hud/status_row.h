// What lies on the player, below their health: a chip for each, with the seconds that it still lasts.
#pragma once

#include <vector>

#include "client/spells/spell_looks.h"
#include "ui/label.h"
#include "ui/layouts.h"

class StatusRow final : public Row {
public:
    StatusRow();
    void set_statuses(const Statuses& statuses);

private:
    struct Chip {
        StatusChip is;
        Panel* panel;
        Label* words;
    };
    void _refresh();
    Chip _make(const StatusChip& status);

    Statuses _statuses;
    std::vector<Chip> _chips;
    std::shared_ptr<Timer> _timer;
};
