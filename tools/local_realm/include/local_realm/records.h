// What the realm keeps: people with all that is theirs, and the things that can be carried.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/ordered_map.h"
#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"

// Elements by the piece.
class Bag {
public:
    static constexpr int MOST = 999;  // of each

    static Bag read(const Value& rows);
    Value wire() const;  // rows of `kw` and `quantity`

    bool empty() const { return _counts.empty(); }
    int count_of(int kw) const;
    int put_in(int kw, int count);    // how many it took
    int take_out(int kw, int count);  // how many there were to take
    void take_out(const Bag& other);
    bool operator==(const Bag&) const = default;

private:
    std::map<int, int> _counts;
};

struct Place {
    std::string area_id = {};
    Cell at = {};
    friend bool operator==(const Place&, const Place&) = default;
};

struct Account {
    AccountId id;
    EntityId body_id;  // the same in every area
    std::string email;
    std::string password_hash;
    std::vector<std::string> session_digests;

    std::string display_name;
    std::string character_seed;
    Value appearance;
    std::string form;
    bool plays_tag = false;
    std::optional<bool> under_13;
    std::vector<std::string> seen;

    Bag bag;
    std::vector<int> collected;  // every element that was ever in the bag
    std::vector<std::string> spells;
    std::vector<std::string> brewed;
    Value spell_fills = Value::object();
    Value spell_bar;  // null until the player arranges it
    Value quests = Value::array();

    Place house;       // in which they live; its corner
    Place went_in_at;  // the doorstep from which they went into a house, while they are in there

    std::string area_id;  // where the body is
    Value body;           // as its area last told; null before the first visit anywhere
    std::vector<std::string> visited;
    std::vector<std::string> notices;  // that they have not read yet

    static Account read(const Value& row);
    Value wire() const;
};

// In somebody's arms, or standing somewhere.
struct Carryable {
    std::string id = {};
    std::string kind = {};
    AccountId holder = {};
    std::string area_id = {};
    Cell at = {};
    std::string facing = {};
    AccountId made_by = {};
    AccountId belongs_to = {};  // who has carried it since; nobody: its maker
    std::string label = {}, colour = {};
    Bag inside = {};                          // of a chest
    std::map<AccountId, Bag> of_others = {};  // what of that is not its maker's: each has put it in

    const AccountId& owner() const { return belongs_to.empty() ? made_by : belongs_to; }
    int put_in(const AccountId& by, int kw, int count);     // how many it took
    void take_out(const AccountId& by, int kw, int count);  // their own first, then the maker's, then the others'

    static Carryable read(const Value& row);
    Value wire() const;
};

// A creature that ranges over several areas.
struct Roamer {
    std::string id = {};
    std::string kind = {};
    std::string area_id = {};
    Cell at = {};

    static Roamer read(const Value& row);
    Value wire() const;
};

// What an area was told and has not saved yet: what is to be done about it if that area starts from an older state.
struct Change {
    std::int64_t number = 0;  // in the order of telling
    std::string area_id = {};
    AccountId account = {};
    Bag paid = {};              // by that account
    std::string paid_for = {};  // the spell that was cast, or "cauldron"
    std::string kept = {};      // the spell, cast or brewed, for whose price the realm itself holds something
    Bag returned = {};          // into its bag, but from nowhere on the ground
    Bag spilled = {};           // from its bag, onto the ground there
    Value lifted = {};          // from the ground: `kw`, `count`, `x`, `y`, `layer`, `ids`
    EntityId left = {};         // went elsewhere
    Value came = {};            // from elsewhere: an entity

    static Change read(const Value& row);
    Value wire() const;
};

struct Records {
    static constexpr std::string_view VILLAGER = "villager-";  // begins the ids of the realm's own people

    std::int64_t born_ms = 0;               // the realm's clock counts from here
    std::vector<AccountId> residents = {};  // who play on this machine without signing in
    OrderedMap<AccountId, Account> accounts = {};
    OrderedMap<std::string, Carryable> carryables = {};
    OrderedMap<std::string, Roamer> herd = {};
    std::vector<std::string> furnished = {};  // homes that have got their first furniture
    std::vector<std::string> abandoned = {};  // homes and lands of people who are no more, until they sleep
    std::int64_t told = 0;                    // the number of the last change
    std::vector<Change> unsaved = {};

    static Records read(const Value& file);
    Value wire() const;
};
