// What covers the world: the book, a chest, a talk. One of them shows, and whoever opens one asks here.
#pragma once

#include <array>
#include <functional>
#include <optional>

#include "core/signal.h"

class ClientMain;

class Covers {
public:
    // Each puts away the others. The last two stay until they have ended by themselves: but for a talk over the
    // cauldron, nothing opens meanwhile.
    enum Who : unsigned char { BOOK, QUESTS, MAP, CHEST, CAULDRON, TALK, COVERS };

    explicit Covers(ClientMain& client);

    // Whether it may. The world takes no input until all are closed.
    bool open(Who who, std::function<void()> put_away = {});
    void closed(Who who);
    void clear() { _clear_for(COVERS); }  // a fight begins, or the player dies: all go but the last two
    bool is_open(Who who) const { return _open[who].has_value(); }
    bool any() const;
    Signal<> changed;

private:
    void _clear_for(Who who);
    void _tell();

    ClientMain& _client;
    std::array<std::optional<std::function<void()>>, COVERS> _open;  // and what puts each away
};
