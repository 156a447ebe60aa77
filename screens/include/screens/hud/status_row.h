// What lies on the player, below their health: a chip for each, with the seconds that it still lasts.
#pragma once

#include <functional>
#include <vector>

#include "client/spells/spell_looks.h"
#include "ui/label.h"
#include "ui/layouts.h"

class StatusRow final : public Row {
public:
    StatusRow();
    void set_statuses(const Statuses& statuses);

    std::function<float()> room;  // how wide it may be, where something else stands beside it

private:
    struct Chip {
        StatusChip is;
        Panel* panel;
        Label* words;
        float around = 0;  // the words
    };
    void _fit(const std::vector<StatusChip>& now);
    void _refresh();
    Chip _make(const StatusChip& status);

    Statuses _statuses;
    std::vector<Chip> _chips;
    std::shared_ptr<Timer> _timer;
};
