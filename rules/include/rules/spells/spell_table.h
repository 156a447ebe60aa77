// The spell table: every spell, and what all spells share.
#pragma once

#include <cstddef>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/spells/delivery.h"
#include "rules/spells/spell_effect.h"
#include "rules/wire/content_table.h"
#include "rules/world/trigram.h"

template <class T>
using ByWord = std::map<std::string, T, std::less<>>;

using GroundLadders = ByWord<std::vector<int>>;  // grounds by the ladder's name, lowest rung first

// A place of the ingredient order that takes any element.
struct SpellWild {
    int at = 0;          // from 1
    std::string slot;    // what the place decides, such as "power"
    std::string scales;  // the number that it changes
};

struct SpellMakes {
    std::string kind;
    std::vector<std::string> any_of;  // one of these instead
    std::string on;
    bool into_arms = false;
};

// How a spell changes ground: all `to` one kind, or each cell some steps along a ladder.
struct SpellGround {
    std::optional<int> to;
    std::map<int, int> over;  // what some grounds become instead
    std::optional<int> step;
    std::string ladder = "height";
    int side = 1;  // of the patch
};

// Members have the names of their keys. A spell that nobody knows is an empty row.
struct SpellRow {
    std::string id, name;
    std::string type;
    std::string category;  // its cast key
    std::vector<int> ingredients;
    std::vector<std::vector<int>> also;  // other orders in which it may be brewed
    std::vector<SpellWild> wild;
    SpellEffect effect;  // empty for all but battle spells
    Delivery delivery = Delivery::NONE;
    std::string nature, nature_line;
    std::string blurb, material_line;
    std::optional<SpellMakes> makes;
    std::string on;
    bool own_land_only = false;
    std::string becomes;  // the shape that the caster takes
    std::string model = "items/spell_scroll";
    std::vector<int> catalysts;  // held, not spent
    std::optional<SpellGround> ground;
    std::optional<SpellTower> tower;
    std::string base;  // the spell that this one sends another way; itself when it is none
    std::string sign;
    std::string sign_material;

    bool is_wild(int at) const;
    int given_at(int at) const;  // 0 outside the order
};

struct SpellCategory {
    std::string id, name;
    std::string blurb;
    std::string where;  // a sentence on where it may be cast
    std::vector<std::string> groupings;
    std::string puff = "drift";
    double cast_every_sec = 0;  // its own and its groupings' longest wait
};

struct SpellSlot {
    enum class Reads { NOTHING, CELLS, TIMES };

    std::string name, says;
    Reads reads = Reads::NOTHING;
    ByWord<int> cells;  // by rarity
};

struct SpellNatures {
    std::vector<std::string> circle;  // each is strong against the next
    ByWord<std::string> names;
    double strong = 1, weak = 1;
};

// What a brew does when it goes astray.
struct SpellAccident {
    int length = 3;  // tosses off every path before it goes off
    std::map<int, Delivery> who_by_kw;
    std::vector<Delivery> who_order;  // narrowest first
    ByWord<int> reach_by_rarity;
    std::vector<Trigram> hurts_with;
    std::vector<std::string> harmless_rarities;
    double damage_per_reach = 0;
    std::map<Trigram, std::string> shape_by_upper;
    double tint_seconds = 30;
};

// One order of one spell, as a cauldron sees it: 0 in its wild places.
struct BrewPath {
    std::vector<int> recipe;
    std::size_t spell = 0;  // in the table's order
};

struct SpellTable {
    static constexpr std::string_view FILE = "ui/data/spells.json";
    static SpellTable read(const Value& file, std::string& fault);

    std::vector<SpellRow> spells;
    ByWord<std::size_t> by_id;
    std::vector<BrewPath> brew_paths;  // of all spells in their order; a spell's given order comes first
    std::vector<SpellCategory> categories;
    std::vector<std::string> types;
    ByWord<SpellSlot> slots;
    int stage = 1;

    int figured_at = 5;  // known elements that make out a wild place
    int near_cells = 5, sight_cells = 14, burst_cells = 3;
    int ground_reach_cells = 1;
    std::map<Trigram, std::string> pattern_by_upper;
    ByWord<double> rarity_times;
    SpellNatures natures;
    GroundLadders ground_ladders;
    SpellAccident accident;
};
