/*
 * Turns a spell's row in the rules into what is read and seen of it: a sentence on its effect, a
 * line on a variant, and the model for its picture. effect_sentence joins two halves, what the
 * spell does and where it goes, and both write their amounts through number and how_many, which
 * share the in_words switch between words and digits. An empty string means that there is nothing
 * to say, and the sentence then leaves that half out. Nothing is kept between calls.
 */
#include "client/spells/spell_words.h"

#include <array>
#include <cmath>

#include "client/spells/spell_bar_rules.h"
#include "client/spells/spell_looks.h"
#include "core/json.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"

namespace {

constexpr std::string_view TOWER_MODEL = "objects/tower";

constexpr std::array<std::string_view, 21> NUMBER_WORDS = {
    "nothing",  "one",     "two",     "three",     "four",     "five",     "six",
    "seven",    "eight",   "nine",    "ten",       "eleven",   "twelve",   "thirteen",
    "fourteen", "fifteen", "sixteen", "seventeen", "eighteen", "nineteen", "twenty"};

// A missing value counts as the expected one, so a slowing effect without an amount still reads as
// half speed.
bool is(const std::optional<double>& value, double expected) {
    return std::abs(value.value_or(expected) - expected) < 1e-6;
}

// Some amounts have words of their own.
std::string what_it_gives(const SpellEffect& effect, bool in_words) {
    const StatusLook* const status = SpellLooks::status_look(effect.status);
    // A status without a look gives no words, and effect_sentence then tells only where the spell
    // goes.
    if (!status) return "";
    const std::string time = SpellWords::how_many(effect.seconds.value_or(0), "second", in_words);
    if (status->id == Statuses::SLOWED && is(effect.amount, 0.5)) return "Half speed for " + time;
    if (status->id == "vigour" && is(effect.amount, 2)) return "Twice the stamina for " + time;
    return status->says(SpellWords::number(effect.amount.value_or(0), in_words), time);
}

std::string what_it_does(const SpellEffect& effect, bool in_words) {
    const auto number = [in_words](const std::optional<double>& value) {
        return SpellWords::number(value.value_or(0), in_words);
    };
    // The order decides what is told: damage comes before healing, and both come before a status.
    // In words, a count of 3 with damage 2 and the creature "bee" gives "three bees, two damage
    // each", and without a creature "three of them, two damage each".
    if (effect.damage && effect.count) {
        const std::string thrown = effect.creature.empty()
                                       ? Text::format("%s of them", SpellWords::number(*effect.count, in_words))
                                       : SpellWords::how_many(*effect.count, effect.creature, in_words);
        return Text::format("%s, %s damage each", thrown, number(effect.damage));
    }
    if (effect.damage) return Text::format("%s damage", number(effect.damage));
    if (effect.heal) return Text::format("%s health back", number(effect.heal));
    return what_it_gives(effect, in_words);
}

std::string where_it_goes(const SpellRow& spell, bool in_words) {
    const auto squares = [in_words](const std::optional<int>& count) {
        return SpellWords::how_many(count.value_or(0), "square", in_words);
    };
    const bool attacks = spell.category == "attack";
    switch (spell.delivery) {
        case Delivery::AHEAD:
            return Text::format("flies %s the way you face", squares(spell.effect.range));
        case Delivery::SELF:
            return "on yourself";
        case Delivery::HOMING:
            return attacks ? "homes in on the nearest foe" : "homes in on the nearest friend";
        case Delivery::AREA:
            return Text::format(attacks ? "everyone within %s of you" : "you and friends within %s",
                                squares(spell.effect.radius));
        // These have no wording, so the sentence ends after the effect. Naming them instead of
        // using a default lets a compiler warn when a delivery is added and not handled here.
        case Delivery::NONE:
        case Delivery::NEAR:
        case Delivery::FAR:
        case Delivery::BURST:
            break;
    }
    return "";
}

}  // namespace

std::string SpellWords::number(double value, bool in_words) {
    const double whole = std::round(value);
    // Only a value within a millionth of a whole number is treated as whole: 2.5 is written with
    // its fraction, while 2.9999999 becomes three.
    if (std::abs(value - whole) > 1e-6) return Json::write(value);
    const auto count = static_cast<std::int64_t>(whole);
    if (in_words && count >= 0 && count < static_cast<std::int64_t>(NUMBER_WORDS.size()))
        return std::string(NUMBER_WORDS[static_cast<std::size_t>(count)]);
    constexpr std::array<std::string_view, 4> TENS = {"thirty", "forty", "fifty", "sixty"};
    // 40 gives place 40 / 10 - 3 = 1, "forty". Numbers such as 35 or 70 have no word and fall
    // through to digits.
    if (in_words && count % 10 == 0 && count >= 30 && count <= 60)
        return std::string(TENS[static_cast<std::size_t>(count / 10 - 3)]);
    return std::to_string(count);
}

std::string SpellWords::how_many(double count, std::string_view what, bool in_words) {
    return Text::format("%s %s%s", number(count, in_words), what, std::abs(count - 1) < 1e-6 ? "" : "s");
}

Delivery SpellWords::delivery_mark(std::string_view spell) {
    const SpellRow& row = Spells::spell_of(spell);
    // A base spell and a tower count as having no delivery of their own, whatever their row holds.
    // delivery_kw and variant_blurb lean on this to leave them out.
    return row.base == row.id || row.category == "tower" ? Delivery::NONE : row.delivery;
}

int SpellWords::delivery_kw(std::string_view spell) {
    const SpellRow& row = Spells::spell_of(spell);
    if (delivery_mark(spell) == Delivery::NONE || row.ingredients.empty()) return -1;
    constexpr std::size_t THIRD = 2;
    // A disguise with more than two ingredients is told by its third: {5, 8, 2, 9} gives 2, where
    // another category would give 9. A shorter disguise falls back on its last.
    return row.category == "disguise" && row.ingredients.size() > THIRD ? row.ingredients[THIRD]
                                                                        : row.ingredients.back();
}

std::string SpellWords::variant_blurb(std::string_view spell) {
    const SpellRow& row = Spells::spell_of(spell);
    if (delivery_mark(spell) == Delivery::NONE || row.category == "disguise") return "";
    const std::string way = row.effect.empty() ? "" : where_it_goes(row, true);
    return Text::format(way.empty() ? "The %s spell, sent another way." : "The %s spell, sent another way: %s.",
                        Spells::name_of(row.base), way);
}

std::string SpellWords::kind_word(std::string_view spell) {
    const std::string& kind = Spells::spell_of(spell).category;
    return kind == "attack" || kind == "defence" ? Text::first_upper(kind) : "";
}

std::string SpellWords::effect_sentence(std::string_view spell, bool in_words) {
    const SpellRow& row = Spells::spell_of(spell);
    if (row.effect.empty()) return "";
    const std::string does = what_it_does(row.effect, in_words), goes = where_it_goes(row, in_words);
    // With no words for the effect, the place opens the sentence and so needs the capital.
    if (does.empty()) return Text::first_upper(goes);
    return goes.empty() ? does : Text::format("%s, %s", does, goes);
}

std::string SpellWords::picture_model(std::string_view spell) {
    const std::string kind = Spells::makes_kind_of(spell);
    const std::string& model = Kinds::row(kind).model;
    // Towers share one model, except those that make a "tower" or a "blocking-tower" whose kind
    // has a model itself. The lightning tower skips this branch and is pictured by the rules
    // below.
    if (Spells::spell_of(spell).category == "tower" && spell != "lightning-tower")
        return (kind == "tower" || kind == "blocking-tower") && !model.empty() ? model : std::string(TOWER_MODEL);
    if (!kind.empty()) return model;
    // A spell that makes no kind is pictured by the element that sets it apart, and without such
    // an element the result is empty.
    const Element* const element = GroundTypes::element_of(SpellBarRules::distinguishing_kw(spell));
    return element ? element->model : "";
}
