// What the spell table says of a spell, of its category, and of one nature against another.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "rules/spells/spell_table.h"

using WildFills = std::map<int, int>;  // which element stands in which wild place, from 1

// A spell as it is cast: what it does, or the tower that it makes.
struct ScaledSpell {
    SpellEffect effect;
    std::optional<SpellTower> tower;

    bool empty() const { return !tower && effect.empty(); }
    std::optional<double> number(std::string_view key) const { return tower ? tower->number(key) : effect.number(key); }
};

namespace Spells {

const std::vector<SpellRow>& all();  // in the table's order
// Never fails: a spell that nobody knows has an empty row.
const SpellRow& spell_of(std::string_view spell);
bool has_spell(std::string_view spell);
std::string_view name_of(std::string_view spell);                 // the spell itself when nobody knows it
std::map<int, int> needs_of(std::string_view spell);              // how many of each element its given order takes
std::map<int, int> counted(const std::vector<int>& ingredients);  // how many of each
int stage();
int figured_at();
std::string slot_name(std::string_view slot);
std::string slot_says(std::string_view slot);

// Categories, by their cast key.
std::vector<std::string> cast_keys();
std::string_view cast_key_name(std::string_view cast_key);
std::string_view cast_key_blurb(std::string_view cast_key);
std::string_view cast_key_where(std::string_view cast_key);
std::string_view puff_of_category(std::string_view cast_key);
bool in_grouping(std::string_view cast_key, std::string_view grouping);
double cast_every_sec_of(std::string_view spell);
inline bool is_attack(std::string_view spell) { return spell_of(spell).category == "attack"; }

// Natures on their circle: each is strong against the next and weak against itself.
enum class Matchup { NONE, STRONG, WEAK };
const std::vector<std::string>& circle();
bool on_circle(std::string_view nature);
std::string nature_name(std::string_view nature);
Matchup matchup(std::string_view by, std::string_view on);
int nature_damage(int damage, std::string_view by, std::string_view on);
// Of a strike by a body in another shape: the shape's nature where that alone is strong.
std::string_view strike_nature(std::string_view by, std::string_view form_by, std::string_view on);

// What the elements in the wild places make of a spell. A place without one holds its given element.
ScaledSpell scaled_effect(std::string_view spell, const WildFills& fills = {});
double rarity_times(std::string_view rarity);
double round_stat(std::string_view key, double value);
std::optional<SpellGround> ground_of(std::string_view spell, const std::vector<int>& ingredients = {});
const std::vector<int>& ladder_of(std::string_view ladder);
int ground_reach();  // how far from the caster ground may be shaped

std::vector<std::string> transform_kinds();  // every shape that a spell gives, but one's own
std::vector<std::string> makes_kinds_of(std::string_view spell);
std::string makes_kind_of(std::string_view spell);
const std::string& on_of(std::string_view spell);  // what the thing that it makes must stand on

std::string need_line(int kw);
int side_reach(Delivery delivery);
std::string_view pattern_of(int kw);

}  // namespace Spells
