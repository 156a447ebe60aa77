// What the player has, as all screens read it: kept for the whole run, and filled by what the realm and the area tell.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "client/session/account_data.h"
#include "core/signal.h"

class PlayerState {
public:
    // --- The bag, and all elements that were ever in it ---

    static constexpr int INVENTORY_CAP = 999;  // of one element
    using Pile = ElementPile;

    enum class EverHeld : unsigned char { UNTOLD, NO, YES };  // whatever the bag holds now
    void set_inventory(const std::vector<Pile>& piles, EverHeld ever_held = EverHeld::UNTOLD);
    void set_inventory_one(int kw, int quantity);
    int inventory_count(int kw) const;
    const std::map<int, int>& inventory() const { return _inventory; }  // some piles may be empty
    Signal<> inventory_changed;

    void set_owned(const std::vector<int>& elements);
    bool owns(int kw) const { return _owned.contains(kw); }
    int owned_count() const { return static_cast<int>(_owned.size()); }
    int known_count() const;  // of the elements that are finished
    Signal<> collection_changed;

    // --- What the player may use already ---

    void unlock(std::string_view key) { set_unlocked(key, true); }
    void set_unlocked(std::string_view key, bool on);
    bool is_unlocked(std::string_view key) const { return _unlocked.contains(key); }
    Signal<> unlocks_changed;

private:
    void _keep(const Pile& pile);

    std::map<int, int> _inventory;
    std::set<int> _owned;  // once held, always owned
    std::set<std::string, std::less<>> _unlocked;
};
