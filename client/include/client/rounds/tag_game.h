// The game of tag, as the player's own part in it: what the realm says of it, what the player must know at once, and
// the way out through a door.
#pragma once

#include <cstdint>
#include <string>

#include "client/client_feature.h"
#include "core/signal.h"
#include "core/value.h"
#include "rules/world/cell.h"

class ClientMain;

class TagGame final : public ClientFeature {
public:
    explicit TagGame(ClientMain& client);

    Signal<const Value&> tag_state_changed;
    Signal<const std::string&, double> tag_notice;  // the words, and for how many seconds

    void tag_portal_ok(const Cell& door);  // the player leaves the game by it

    void take_own(const Value& row) { _part = text_of(row, "tag"); }
    void frame(double seconds);
    void area_forgotten() override;

private:
    void _apply(const Value& state);
    bool _stands_beside(const std::string& part) const;

    ClientMain& _client;
    Value _state;               // null before the first in an area
    std::string _part;          // "it", "butcher" or "playing"
    std::int64_t _lock_ms = 0;  // until the butcher can be caught again
    double _since_said = 0;
};
