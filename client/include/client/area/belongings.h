// What the player has, as the area tells when it changes: elements in the bag, and what the account has unlocked.
#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>

#include "core/signal.h"
#include "core/value.h"

class ClientMain;

class Belongings {
public:
    explicit Belongings(ClientMain& client);

    Signal<int, int, bool> inventory_item_updated;  // kw, quantity, whether it is the first ever
    Signal<const Value&> unlocks_loaded;            // all of them, on arrival
    Signal<const std::string&> unlock_granted;

    void take_unlocks(const Value& keys);
    bool has_unlocked(std::string_view key) const { return _unlocks.contains(key); }

private:
    std::set<std::string, std::less<>> _unlocks;
};
