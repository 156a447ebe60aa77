#include "client/spells/spell_fill_rules.h"

#include <cmath>

#include "client/spells/spell_looks.h"
#include "client/spells/spell_words.h"
#include "core/lists.h"
#include "core/text.h"

namespace {

std::string strength_words(std::string_view key, double value, const SpellEffect& effect) {
    const double tenth = std::round(value * 10) / 10;
    const std::string number = SpellWords::number(tenth), seconds = SpellWords::how_many(tenth, "second");
    if (key == "reach") return Text::format("Reaches %s", SpellWords::how_many(tenth, "cell"));
    if (key == "damage") return Text::format(effect.count ? "%s damage each" : "%s damage", number);
    if (key == "heal") return Text::format("%s health back", number);
    const StatusLook* const status = SpellLooks::status_look(effect.status);
    if (key == "amount") return status && status->is_used_up() ? status->says(number, seconds) : number + " more";
    if (key != "seconds") return "";
    return status && status->bad ? status->says(number, seconds) : "Lasts " + seconds;
}

}  // namespace

bool SpellFillRules::changeable(std::string_view spell, const SpellFills& fills, int at) {
    return Spells::spell_of(spell).is_wild(at) &&
           (SpellRecipes::known_at(spell, fills, at).size() > 1 || SpellRecipes::is_figured(spell, fills, at));
}

std::vector<int> SpellFillRules::changeable_places(std::string_view spell, const SpellFills& fills) {
    std::vector<int> places;
    for (const SpellWild& wild : Spells::spell_of(spell).wild)
        if (changeable(spell, fills, wild.at)) places.push_back(wild.at);
    return places;
}

std::vector<int> SpellFillRules::options(std::string_view spell, const SpellFills& fills, int at,
                                         const SpellBarRules::Bag& bag) {
    if (!Spells::spell_of(spell).is_wild(at)) return {};
    std::vector<int> all = SpellRecipes::known_at(spell, fills, at);
    add_once(all, SpellRecipes::use_at(spell, fills, at));
    if (SpellRecipes::is_figured(spell, fills, at))
        for (const auto& [kw, count] : bag)
            if (count > 0 && SpellRecipes::may_use(spell, fills, at, kw)) add_once(all, kw);
    return all;
}

std::string SpellFillRules::strength_line(std::string_view spell, const SpellFills& fills) {
    const SpellRow& row = Spells::spell_of(spell);
    if (row.wild.empty()) return "";
    if (const auto ground = Spells::ground_of(spell, SpellRecipes::recipe(spell, fills)))
        return size_words(ground->side);
    const ScaledSpell scaled = SpellRecipes::effect(spell, fills);
    const std::string& key = row.wild.front().scales;
    const std::optional<double> value = scaled.number(key);
    return value ? strength_words(key, *value, scaled.effect) : "";
}

std::string SpellFillRules::size_words(int side) {
    return side == 3 ? "Changes 5 cells" : side == 5 ? "Changes 21 cells" : "Changes 1 cell";
}

SpellFillRules::Notice SpellFillRules::notice(std::string_view spell, const Value& recipe) {
    const std::string name = Text::replace(Spells::name_of(spell), " ", "\u00a0");  // it never breaks
    std::vector<std::string> figured;
    for (const Value& slot : recipe["figured"].items()) figured.push_back(Spells::slot_says(slot.as_text()));
    if (!figured.empty())
        return {Text::format("You have figured out the formula for %s.", name),
                Text::format("Now you can make this spell with any ingredient to specify its %s",
                             Text::join(figured, " and "))};
    if (recipe["added"].as_bool())
        return {Text::format("You now have a new recipe for %s.", name),
                "In your spell book you can choose which recipe to use"};
    return {};
}
