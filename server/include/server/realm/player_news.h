// News of the director's for one player, which the area hands on: spells, unlocks and quests.
#pragma once

#include "core/value.h"

class AreaServer;

class PlayerNews {
public:
    explicit PlayerNews(AreaServer& area);

private:
    void _relay_spell(const Value& payload);
    void _relay_unlock(const Value& payload);
    void _relay_quest(const Value& payload);

    AreaServer& _area;
};
