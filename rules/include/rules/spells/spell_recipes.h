// A player's own recipes: what they have learnt for the wild places of a spell, and what they use there.
#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/spells/spells.h"

// What a player has learnt for one spell. Nothing learnt: the spell keeps its given order.
struct SpellFills {
    struct Place {
        std::vector<int> known;  // in the order learnt, each once
        int use = 0;
        friend bool operator==(const Place&, const Place&) = default;
    };
    std::map<int, Place> places;  // from 1

    bool empty() const { return places.empty(); }
    static SpellFills read(const Value& value);  // nothing learnt when it is no record
    Value wire() const;
    friend bool operator==(const SpellFills&, const SpellFills&) = default;
};

namespace SpellRecipes {

std::vector<int> known_at(std::string_view spell, const SpellFills& fills, int at);
bool is_figured(std::string_view spell, const SpellFills& fills, int at);  // then any element may go there
bool may_use(std::string_view spell, const SpellFills& fills, int at, int kw);
int use_at(std::string_view spell, const SpellFills& fills, int at);
WildFills in_use(std::string_view spell, const SpellFills& fills);

std::vector<int> filled(std::string_view spell, const WildFills& fills);   // its order, with these in the wild places
std::vector<int> recipe(std::string_view spell, const SpellFills& fills);  // the order that the player spends
std::map<int, int> needs(std::string_view spell, const SpellFills& fills);
ScaledSpell effect(std::string_view spell, const SpellFills& fills);

// What a brew teaches: nothing when it took the given elements.
SpellFills first_fills(std::string_view spell, const WildFills& brewed);
WildFills read_brewed(const Value& value);  // as they stand in a message
Value wire_of(const WildFills& brewed);

}  // namespace SpellRecipes
