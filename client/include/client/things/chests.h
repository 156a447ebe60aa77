// The chest that the player looks into. What lies in it is the realm's to move: panels ask, and show what comes back.
#pragma once

#include <string_view>
#include <vector>

#include "client/client_feature.h"
#include "client/session/account_data.h"
#include "core/signal.h"

class ClientMain;

class Chests final : public ClientFeature {
public:
    using Piles = std::vector<ElementPile>;

    explicit Chests(ClientMain& client);

    bool open_chest(const EntityId& chest);                                          // whoever stands beside it
    bool chest_move(const EntityId& chest, int kw, int count, std::string_view to);  // "chest" or "bag"
    void close_chest();
    bool beside_open_chest() const { return _is_beside(_open); }

    Signal<const EntityId&, const Piles&, const Piles&>
        chest_opened;                                              // what is in it, and in the bag unless that is empty
    Signal<const EntityId&, const Piles&> chest_contents_changed;  // by somebody else
    // The player's own move: whether it was done, of which element, how many the bag holds now (-1: it isn't told), and
    // what is in the chest.
    Signal<const EntityId&, bool, int, int, const Piles&> chest_moved;
    Signal<const EntityId&> chest_closed;  // not by the player

    void frame();
    void area_forgotten() override { _lose(); }

private:
    void _hear_contents(const Value& told);
    void _tell_closed(const EntityId& chest);
    void _lose();
    bool _is_beside(const EntityId& chest) const;

    ClientMain& _client;
    EntityId _asked, _open;  // empty: none
};
