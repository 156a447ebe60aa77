#include "rules/spells/spell_recipes.h"

#include <algorithm>

#include "core/lists.h"
#include "core/text.h"
#include "rules/world/ground_types.h"

namespace {

// Of a key that names a place in an order: 0 for any other.
int place_of(std::string_view key) {
    const auto at = Text::to_int(key);
    return at && *at >= 1 && *at <= 64 ? static_cast<int>(*at) : 0;
}

int element_of(const Value& value) {
    const std::int64_t kw = value.as_int();
    return GroundTypes::is_kw(kw) ? static_cast<int>(kw) : 0;
}

}  // namespace

SpellFills SpellFills::read(const Value& value) {
    SpellFills fills;
    for (const auto& [key, entry] : value.entries()) {
        const int at = place_of(key);
        if (at == 0 || !entry.is_object()) continue;
        Place& place = fills.places[at];
        for (const Value& item : entry["known"].items())
            if (const int kw = element_of(item); kw > 0) add_once(place.known, kw);
        place.use = element_of(entry["use"]);
    }
    return fills;
}

Value SpellFills::wire() const {
    Value record = Value::object();
    for (const auto& [at, place] : places) {
        Value known = Value::array();
        for (const int kw : place.known) known.push(kw);
        record.set(std::to_string(at), Value::object({{"known", std::move(known)}, {"use", place.use}}));
    }
    return record;
}

std::vector<int> SpellRecipes::known_at(std::string_view id, const SpellFills& fills, int at) {
    const auto place = fills.places.find(at);
    if (place != fills.places.end() && !place->second.known.empty()) return place->second.known;
    const SpellRow& spell = Spells::spell_of(id);
    return spell.is_wild(at) ? std::vector{spell.given_at(at)} : std::vector<int>();
}

bool SpellRecipes::is_figured(std::string_view spell, const SpellFills& fills, int at) {
    return Spells::spell_of(spell).is_wild(at) &&
           known_at(spell, fills, at).size() >= static_cast<std::size_t>(std::max(0, Spells::figured_at()));
}

bool SpellRecipes::may_use(std::string_view spell, const SpellFills& fills, int at, int kw) {
    if (!Spells::spell_of(spell).is_wild(at)) return false;
    if (holds(known_at(spell, fills, at), kw)) return true;
    const Element* element = GroundTypes::element_of(kw);
    return element && !element->placeholder && is_figured(spell, fills, at);
}

int SpellRecipes::use_at(std::string_view spell, const SpellFills& fills, int at) {
    const auto place = fills.places.find(at);
    if (place != fills.places.end() && place->second.use > 0 && may_use(spell, fills, at, place->second.use))
        return place->second.use;
    const std::vector<int> known = known_at(spell, fills, at);
    return known.empty() ? Spells::spell_of(spell).given_at(at) : known.front();
}

WildFills SpellRecipes::in_use(std::string_view spell, const SpellFills& fills) {
    WildFills used;
    for (const SpellWild& place : Spells::spell_of(spell).wild) used[place.at] = use_at(spell, fills, place.at);
    return used;
}

std::vector<int> SpellRecipes::filled(std::string_view spell, const WildFills& fills) {
    std::vector<int> order = Spells::spell_of(spell).ingredients;
    for (const auto& [at, kw] : fills)
        if (at >= 1 && static_cast<std::size_t>(at) <= order.size()) order[static_cast<std::size_t>(at) - 1] = kw;
    return order;
}

std::vector<int> SpellRecipes::recipe(std::string_view spell, const SpellFills& fills) {
    return filled(spell, in_use(spell, fills));
}

std::map<int, int> SpellRecipes::needs(std::string_view spell, const SpellFills& fills) {
    return Spells::counted(recipe(spell, fills));
}

ScaledSpell SpellRecipes::effect(std::string_view spell, const SpellFills& fills) {
    return Spells::scaled_effect(spell, in_use(spell, fills));
}

SpellFills SpellRecipes::first_fills(std::string_view id, const WildFills& brewed) {
    const SpellRow& spell = Spells::spell_of(id);
    SpellFills fills;
    for (const SpellWild& place : spell.wild) {
        const auto fill = brewed.find(place.at);
        if (fill == brewed.end() || fill->second <= 0 || fill->second == spell.given_at(place.at)) continue;
        fills.places[place.at] = {{fill->second}, fill->second};
    }
    return fills;
}

WildFills SpellRecipes::read_brewed(const Value& value) {
    WildFills brewed;
    for (const auto& [key, entry] : value.entries())
        if (const int at = place_of(key), kw = element_of(entry); at > 0 && kw > 0) brewed[at] = kw;
    return brewed;
}

Value SpellRecipes::wire_of(const WildFills& brewed) {
    Value record = Value::object();
    for (const auto& [at, kw] : brewed) record.set(std::to_string(at), kw);
    return record;
}
