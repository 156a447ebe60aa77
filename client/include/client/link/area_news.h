// What the area tells of the player's own things, handed on to the screens.
#pragma once

#include "core/value.h"

class ClientMain;

class AreaNews {
public:
    explicit AreaNews(ClientMain& client);

private:
    void _handle_spell_update(const Value& payload);
    void _handle_quest_update(const Value& payload);
    void _handle_house_refused(const Value& payload);
    void _handle_area_closing(const Value& payload);
    void _hear_of_rounds();

    ClientMain& _client;
    Value _round;  // the area's own game, if it has one
};
