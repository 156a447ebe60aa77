// What the player has, knows and is, as all screens read it: kept for the whole run, and filled by what the realm and
// the area tell. The player's own wishes leave by the signals that end with `requested`, and come back like all else.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "client/session/account_data.h"
#include "client/spells/spell_bar_rules.h"
#include "core/signal.h"

class PlayerState {
public:
    PlayerState();
    void clear();  // somebody else signs in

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
    bool knows(int kw) const { return owns(kw) || inventory_count(kw) > 0; }
    int owned_count() const { return static_cast<int>(_owned.size()); }
    int known_count() const;  // of the elements that are finished
    Signal<> collection_changed;

    // --- Spells, and what the player has learnt for the wild places of their recipes ---

    void set_spells(const std::vector<std::string>& spells);
    void add_spell(const std::string& spell);
    bool has_spell(std::string_view spell) const;
    const std::vector<std::string>& spell_ids() const { return _spells; }  // in the order learnt
    void set_brewed(const std::vector<std::string>& spells);
    void mark_brewed(const std::string& spell);
    bool is_brewed(std::string_view spell) const { return _brewed.contains(spell); }
    Signal<> spells_changed;

    using AllFills = std::map<std::string, SpellFills, std::less<>>;
    void set_all_spell_fills(const std::map<std::string, SpellFills>& fills);
    void set_spell_fills(const std::string& spell, const SpellFills& fills);
    const SpellFills& fills_of(std::string_view spell) const;
    bool request_spell_fill(const std::string& spell, int at, int kw);  // false for what can't be, or is so already
    Signal<const std::string&> spell_fills_changed;                     // "" for all spells
    Signal<const std::string&, int, int> spell_fill_requested;          // spell, place, element

    // --- The spell bar ---

    using Bar = SpellBarRules::Bar;
    static constexpr int NO_ROOM = -1, NOT_TOLD = -2;  // in place of a new spell's slot
    void set_spell_bar(const Bar& bar, bool touched);
    void learn_spell(const std::string& spell, int slot);
    void request_spell_bar(const Bar& bar, bool touched = true);  // not before the realm's has come
    const Bar& spell_bar() const { return _bar; }
    bool bar_touched() const { return _bar_touched; }  // the player has arranged it once
    Signal<> spell_bar_changed;
    Signal<const Bar&, bool> spell_bar_requested;

    // --- Casting ---

    void set_free_casting(bool on);  // on one's own land nothing is spent
    bool free_casting() const { return _free_casting; }
    bool can_cast(std::string_view spell) const;
    static bool own_land_only(std::string_view spell);
    std::string catalyst_line(std::string_view spell) const;  // what must be held for it, and isn't

    // --- Quests ---

    void set_quests(const std::vector<HeldQuest>& quests);
    bool set_quest(const std::string& id, const std::string& state);  // false when it is so already
    const std::vector<HeldQuest>& quests() const { return _quests; }
    std::string_view quest_state(std::string_view id) const;  // "" for one that the player doesn't have
    Signal<> quests_changed;

    // --- What the player may use already ---

    void unlock(std::string_view key) { set_unlocked(key, true); }
    void set_unlocked(std::string_view key, bool on);
    void set_account_unlocks(const Value& keys);  // all that the account has; other unlocks stay
    bool is_unlocked(std::string_view key) const { return _unlocked.contains(key); }
    Signal<> unlocks_changed;

    // --- Body ---

    void set_health(int current, int most);
    int health() const { return _health; }
    int health_max() const { return _health_max; }
    void set_stamina(double fraction);
    double stamina() const { return _stamina; }
    Signal<int, int> health_changed;
    Signal<double> stamina_changed;

    void mark_played();
    bool has_played() const { return _has_played; }  // on this device

private:
    void _keep(const Pile& pile);

    std::map<int, int> _inventory;
    std::set<int> _owned;  // once held, always owned
    std::vector<std::string> _spells;
    std::set<std::string, std::less<>> _brewed;
    AllFills _fills;  // none of them empty
    Bar _bar;
    bool _bar_touched = false;
    bool _bar_known = false;
    std::vector<HeldQuest> _quests;
    std::set<std::string, std::less<>> _unlocked;
    bool _free_casting = false;
    int _health = 20, _health_max = 20;
    double _stamina = 1;
    bool _has_played = false;
};
