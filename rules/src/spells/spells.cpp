#include "rules/spells/spells.h"

#include <algorithm>
#include <cmath>

#include "core/lists.h"
#include "core/numbers.h"
#include "core/text.h"
#include "rules/world/ground_types.h"

namespace {

const SpellTable& table() { return ContentTable<SpellTable>::get(); }

template <class T>
const T* find(const ByWord<T>& words, std::string_view word) {
    const auto entry = words.find(word);
    return entry == words.end() ? nullptr : &entry->second;
}

const SpellCategory& category_of(std::string_view cast_key) {
    static const SpellCategory NONE;
    for (const SpellCategory& category : table().categories)
        if (category.id == cast_key) return category;
    return NONE;
}

const SpellSlot& slot_of(std::string_view slot) {
    static const SpellSlot NONE;
    const SpellSlot* known = find(table().slots, slot);
    return known ? *known : NONE;
}

std::string_view rarity_of(int kw) {
    const Element* element = GroundTypes::element_of(kw);
    return element ? std::string_view(element->rarity) : std::string_view();
}

// "deep-water" to "Deep Water"
std::string as_title(std::string_view id) {
    std::vector<std::string> words = Text::split(Text::replace(Text::replace(id, "-", " "), "_", " "), " ");
    for (std::string& word : words) word = Text::upper(Text::part(word, 0, 1)) + Text::part(word, 1);
    return Text::join(words, " ");
}

template <class Block>
void scale(Block& block, const SpellRow& spell, const WildFills& fills) {
    for (const SpellWild& place : spell.wild) {
        const int given = spell.given_at(place.at);
        if (given == 0) continue;
        const auto fill = fills.find(place.at);
        const int filled = fill == fills.end() ? given : fill->second;
        const SpellSlot& slot = slot_of(place.slot);
        if (slot.reads == SpellSlot::Reads::CELLS) {
            if (const int* cells = find(slot.cells, rarity_of(filled))) block.set_number(place.scales, *cells);
        } else if (slot.reads == SpellSlot::Reads::TIMES) {
            const double* was = find(table().rarity_times, rarity_of(given));
            const double* now = find(table().rarity_times, rarity_of(filled));
            const std::optional<double> value = block.number(place.scales);
            if (value && was && now && *was > 0 && *now > 0)
                block.set_number(place.scales, Spells::round_stat(place.scales, *value * *now / *was));
        }
    }
}

}  // namespace

const std::vector<SpellRow>& Spells::all() { return table().spells; }

const SpellRow& Spells::spell_of(std::string_view spell) {
    static const SpellRow NONE;
    const std::size_t* at = find(table().by_id, spell);
    return at ? table().spells[*at] : NONE;
}

bool Spells::has_spell(std::string_view spell) { return find(table().by_id, spell) != nullptr; }

std::string_view Spells::name_of(std::string_view spell) {
    const std::string& name = spell_of(spell).name;
    return name.empty() ? spell : std::string_view(name);
}

std::map<int, int> Spells::counted(const std::vector<int>& ingredients) {
    std::map<int, int> counts;
    for (const int kw : ingredients) ++counts[kw];
    return counts;
}

std::map<int, int> Spells::needs_of(std::string_view spell) { return counted(spell_of(spell).ingredients); }

int Spells::stage() { return table().stage; }
int Spells::figured_at() { return table().figured_at; }

std::string Spells::slot_name(std::string_view slot) {
    const std::string& name = slot_of(slot).name;
    return name.empty() ? as_title(slot) : name;
}

std::string Spells::slot_says(std::string_view slot) {
    const std::string& says = slot_of(slot).says;
    return says.empty() ? slot_name(slot) : says;
}

std::vector<std::string> Spells::cast_keys() {
    std::vector<std::string> keys;
    for (const SpellCategory& category : table().categories) keys.push_back(category.id);
    return keys;
}

std::string_view Spells::cast_key_name(std::string_view cast_key) {
    const std::string& name = category_of(cast_key).name;
    return name.empty() ? cast_key : std::string_view(name);
}

std::string_view Spells::cast_key_blurb(std::string_view cast_key) { return category_of(cast_key).blurb; }
std::string_view Spells::cast_key_where(std::string_view cast_key) { return category_of(cast_key).where; }
std::string_view Spells::puff_of_category(std::string_view cast_key) { return category_of(cast_key).puff; }

bool Spells::in_grouping(std::string_view cast_key, std::string_view grouping) {
    const std::vector<std::string>& groupings = category_of(cast_key).groupings;
    return holds(groupings, grouping);
}

double Spells::cast_every_sec_of(std::string_view spell) {
    return category_of(spell_of(spell).category).cast_every_sec;
}

const std::vector<std::string>& Spells::circle() { return table().natures.circle; }

bool Spells::on_circle(std::string_view nature) { return !nature.empty() && holds(circle(), nature); }

std::string Spells::nature_name(std::string_view nature) {
    const std::string* name = find(table().natures.names, nature);
    return name ? *name : as_title(nature);
}

Spells::Matchup Spells::matchup(std::string_view by, std::string_view on) {
    if (!on_circle(by) || !on_circle(on)) return Matchup::NONE;
    if (by == on) return Matchup::WEAK;
    const auto next = std::find(circle().begin(), circle().end(), by) + 1;
    return (next == circle().end() ? circle().front() : *next) == on ? Matchup::STRONG : Matchup::NONE;
}

int Spells::nature_damage(int damage, std::string_view by, std::string_view on) {
    if (damage <= 0) return damage;
    const Matchup match = matchup(by, on);
    if (match == Matchup::NONE) return damage;
    const double changed = match == Matchup::STRONG ? Numbers::round_half_away(damage * table().natures.strong)
                                                    : std::max(1.0, std::floor(damage * table().natures.weak));
    return Numbers::to_whole<int>(changed).value_or(damage);
}

std::string_view Spells::strike_nature(std::string_view by, std::string_view form_by, std::string_view on) {
    return matchup(form_by, on) == Matchup::STRONG && matchup(by, on) != Matchup::STRONG ? form_by : by;
}

ScaledSpell Spells::scaled_effect(std::string_view id, const WildFills& fills) {
    const SpellRow& spell = spell_of(id);
    ScaledSpell scaled{spell.tower ? SpellEffect() : spell.effect, spell.tower};
    if (scaled.tower)
        scale(*scaled.tower, spell, fills);
    else if (!scaled.effect.empty())
        scale(scaled.effect, spell, fills);
    return scaled;
}

double Spells::rarity_times(std::string_view rarity) {
    const double* times = find(table().rarity_times, rarity);
    return times ? *times : 1.0;
}

double Spells::round_stat(std::string_view key, double value) {
    if (key == "seconds" || key == "lifeSec") return std::max(0.1, std::floor(value * 10 + 0.5) / 10);
    return std::max(1.0, Numbers::round_half_away(value));
}

std::optional<SpellGround> Spells::ground_of(std::string_view id, const std::vector<int>& ingredients) {
    const SpellRow& spell = spell_of(id);
    std::optional<SpellGround> ground = spell.ground;
    if (!ground) return ground;
    for (const SpellWild& place : spell.wild) {
        if (place.scales != "side" || place.at < 1) continue;
        const auto at = static_cast<std::size_t>(place.at) - 1;
        const int kw = at < ingredients.size() ? ingredients[at] : spell.given_at(place.at);
        if (const int* side = find(slot_of(place.slot).cells, rarity_of(kw))) ground->side = *side;
    }
    return ground;
}

const std::vector<int>& Spells::ladder_of(std::string_view ladder) {
    static const std::vector<int> NONE;
    const std::vector<int>* rungs = find(table().ground_ladders, ladder);
    return rungs ? *rungs : NONE;
}

int Spells::ground_reach() { return table().ground_reach_cells; }

std::vector<std::string> Spells::transform_kinds() {
    std::vector<std::string> kinds;
    for (const SpellRow& spell : all()) {
        const bool own_shape = spell.becomes.empty() || spell.becomes == "player";
        if (!own_shape && !holds(kinds, spell.becomes)) kinds.push_back(spell.becomes);
    }
    return kinds;
}

std::vector<std::string> Spells::makes_kinds_of(std::string_view spell) {
    const std::optional<SpellMakes>& makes = spell_of(spell).makes;
    if (!makes) return {};
    if (!makes->any_of.empty()) return makes->any_of;
    return makes->kind.empty() ? std::vector<std::string>() : std::vector{makes->kind};
}

std::string Spells::makes_kind_of(std::string_view spell) {
    const std::optional<SpellMakes>& makes = spell_of(spell).makes;
    if (!makes) return {};
    return makes->kind.empty() && !makes->any_of.empty() ? makes->any_of.front() : makes->kind;
}

const std::string& Spells::on_of(std::string_view id) {
    const SpellRow& spell = spell_of(id);
    return spell.on.empty() && spell.makes ? spell.makes->on : spell.on;
}

std::string Spells::need_line(int kw) {
    const Element* element = GroundTypes::element_of(kw);
    const std::string name = element ? Text::trim(element->name) : std::string();
    if (name.empty()) return "You need something you do not have";
    const bool vowel = std::string_view("aeiou").find(Text::lower(Text::part(name, 0, 1))) != std::string_view::npos;
    return Text::format("You need %s %s", vowel ? "an" : "a", name);
}

int Spells::side_reach(Delivery delivery) {
    switch (delivery) {
        case Delivery::NEAR:
            return table().near_cells;
        case Delivery::FAR:
            return table().sight_cells;
        case Delivery::BURST:
            return table().burst_cells;
        case Delivery::NONE:
        case Delivery::AHEAD:
        case Delivery::SELF:
        case Delivery::AREA:
        case Delivery::HOMING:
            break;
    }
    return 0;
}

std::string_view Spells::pattern_of(int kw) {
    const Element* element = GroundTypes::element_of(kw);
    const auto pattern = table().pattern_by_upper.find(element ? element->upper : Trigram::NONE);
    return pattern == table().pattern_by_upper.end() ? "plain" : std::string_view(pattern->second);
}
