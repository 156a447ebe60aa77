#include "rules/spells/brew_rules.h"

#include <algorithm>

#include "core/lists.h"
#include "core/numbers.h"
#include "rules/world/ground_types.h"

namespace {

const SpellTable& book() { return ContentTable<SpellTable>::get(); }

// As far as both go.
bool agrees(const BrewPath& path, const BrewRules::Tosses& tosses) {
    const std::size_t both = std::min(path.recipe.size(), tosses.size());
    for (std::size_t i = 0; i < both; ++i)
        if (path.recipe[i] != 0 && path.recipe[i] != tosses[i]) return false;
    return true;
}

WildFills fills_of(const SpellRow& spell, const BrewRules::Tosses& tosses) {
    WildFills fills;
    for (const SpellWild& place : spell.wild)
        if (place.at >= 1 && static_cast<std::size_t>(place.at) <= tosses.size())
            fills[place.at] = tosses[static_cast<std::size_t>(place.at) - 1];
    return fills;
}

template <class T>
T named(const ByWord<T>& words, std::string_view word, T otherwise) {
    const auto entry = words.find(word);
    return entry == words.end() ? otherwise : entry->second;
}

}  // namespace

BrewRules::Reading BrewRules::read(const Tosses& tosses) {
    Reading reading;
    if (tosses.empty()) return reading;

    for (const BrewPath& path : book().brew_paths) {
        if (!agrees(path, tosses)) continue;
        const SpellRow& spell = book().spells[path.spell];
        if (path.recipe.size() <= tosses.size()) {
            Reading done;
            done.state = State::COMPLETE;
            done.spell_id = spell.id;
            done.fills = fills_of(spell, tosses);
            return done;
        }
        const int need = static_cast<int>(path.recipe.size() - tosses.size());
        reading.need = reading.state == State::BREWING ? std::min(reading.need, need) : need;
        reading.state = State::BREWING;
    }
    if (reading.state == State::BREWING) return reading;

    const int left = accident_length() - static_cast<int>(tosses.size());
    if (left > 0) {
        reading.state = State::OFF;
        reading.need = left;
        return reading;
    }
    reading.state = State::ACCIDENT;
    reading.blast_kw = reading.look_kw = tosses.back();
    reading.who = who_of(tosses);
    return reading;
}

Delivery BrewRules::who_of(const Tosses& tosses) {
    const SpellAccident& accident = book().accident;
    std::size_t widest = 0;
    for (const int kw : tosses) {
        const auto who = accident.who_by_kw.find(kw);
        if (who == accident.who_by_kw.end()) continue;
        const auto place = std::find(accident.who_order.begin(), accident.who_order.end(), who->second);
        if (place != accident.who_order.end())
            widest = std::max(widest, static_cast<std::size_t>(place - accident.who_order.begin()));
    }
    return accident.who_order.empty() ? Delivery::SELF : accident.who_order[widest];
}

std::string BrewRules::colour_of(int kw) {
    const Element* element = GroundTypes::element_of(kw);
    return element && !element->colour.empty() ? element->colour : "#808080";
}

std::string_view BrewRules::opener_category(int kw) {
    for (const BrewPath& path : book().brew_paths)
        if (kw > 0 && path.recipe.front() == kw) return book().spells[path.spell].category;
    return {};
}

int BrewRules::accident_length() { return book().accident.length; }

BrewRules::Accident BrewRules::accident_of(int blast_kw, int look_kw) {
    static const Element NONE;
    const SpellAccident& rules = book().accident;
    const Element* known = GroundTypes::element_of(blast_kw);
    const Element& blast = known ? *known : NONE;
    const Element* seen = GroundTypes::element_of(look_kw);
    const Element& look = seen ? *seen : NONE;

    Accident accident;
    accident.reach = named(rules.reach_by_rarity, blast.rarity, 1);
    accident.hurts = known && (holds(rules.hurts_with, blast.upper) || holds(rules.hurts_with, blast.lower)) &&
                     !holds(rules.harmless_rarities, blast.rarity);
    if (accident.hurts)
        accident.damage =
            Numbers::to_whole<int>(Numbers::round_half_away(rules.damage_per_reach * accident.reach)).value_or(0);
    accident.colour = colour_of(look_kw);
    const auto shape = rules.shape_by_upper.find(look.upper);
    accident.shape = shape == rules.shape_by_upper.end() ? "cloud" : shape->second;
    accident.tint = look_kw;
    accident.pattern = Spells::pattern_of(look_kw);
    accident.seconds = Spells::round_stat("seconds", rules.tint_seconds * Spells::rarity_times(look.rarity));
    return accident;
}

std::optional<BrewRules::Puff> BrewRules::puff_of(const Tosses& tosses) {
    if (tosses.size() < PUFF_AT) return std::nullopt;
    const Tosses first(tosses.begin(), tosses.begin() + PUFF_AT);
    for (const BrewPath& path : book().brew_paths) {
        if (path.recipe.size() < PUFF_AT || !agrees(path, first)) continue;
        const std::string& category = book().spells[path.spell].category;
        return Puff{category, std::string(Spells::puff_of_category(category)), first[1], first[2]};
    }
    return std::nullopt;
}
