/*
 * Lays out the slots of the spell bar, ties keys to them and works out from a bag how often a
 * spell can be cast and what it still lacks. It keeps no state: each answer comes from the
 * arguments and the spell tables. Casts and missing things are both counted from
 * SpellRecipes::needs, so they agree only when they are asked with the same fills.
 */
#include "client/spells/spell_bar_rules.h"

#include <algorithm>
#include <limits>

#include "core/lists.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "rules/world/ground_types.h"

namespace {

// The place in this list is the slot number that key_slot returns.
constexpr std::array<Key, SpellBarRules::SLOTS> KEYS = {Key::DIGIT_1, Key::DIGIT_2, Key::DIGIT_3, Key::DIGIT_4,
                                                        Key::DIGIT_5, Key::DIGIT_6, Key::DIGIT_7, Key::DIGIT_8,
                                                        Key::DIGIT_9, Key::DIGIT_0, Key::MINUS,   Key::EQUALS};

}  // namespace

Rect SpellBarRules::slot_rect(int slot, const glm::vec2& view) {
    slot = std::clamp(slot, 0, static_cast<int>(SLOTS) - 1);
    // Whole division fills a column from top to bottom; the next column then stands one step
    // further to the left.
    const float column = static_cast<float>(slot / SLOTS_PER_COLUMN), row = static_cast<float>(slot % SLOTS_PER_COLUMN);
    const float step = SLOT + SLOT_GAP;
    return {{view.x - BAR_RIGHT - SLOT - column * step, BAR_TOP + row * step}, {SLOT, SLOT}};
}

int SpellBarRules::key_slot(Key key) {
    const auto slot = std::find(KEYS.begin(), KEYS.end(), key);
    return slot == KEYS.end() ? -1 : static_cast<int>(slot - KEYS.begin());
}

int SpellBarRules::held(const Bag& bag, int kw) {
    const auto pile = bag.find(kw);
    return pile == bag.end() ? 0 : pile->second;
}

int SpellBarRules::casts_affordable(std::string_view spell, const Bag& bag, const SpellFills& fills) {
    const std::map<int, int> needs = SpellRecipes::needs(spell, fills);
    // Without this, a spell that needs nothing would come out with the largest int as its number
    // of casts.
    if (needs.empty()) return 0;
    int casts = std::numeric_limits<int>::max();
    for (const auto& [kw, needed] : needs) {
        // One of a catalyst stays in the bag even when it is an ingredient too: with 6 held and 2
        // needed, (6 - 1) / 2 gives 2 casts, not 3.
        const int kept_back = holds(Spells::spell_of(spell).catalysts, kw) ? 1 : 0;
        casts = std::min(casts, std::max(0, held(bag, kw) - kept_back) / needed);
    }
    // Catalysts do not limit the number of casts, but with one of them absent there are none at
    // all.
    for (const int kw : Spells::spell_of(spell).catalysts)
        if (held(bag, kw) < 1) return 0;
    return casts;
}

std::string SpellBarRules::count_text(int casts) {
    if (casts <= 0) return "";
    return casts > 99 ? "99+" : std::to_string(casts);
}

std::vector<std::string> SpellBarRules::missing_for(std::string_view spell, const Bag& bag, const SpellFills& fills) {
    const std::map<int, int> needs = SpellRecipes::needs(spell, fills);
    std::vector<int> named;
    std::vector<std::string> missing;
    for (const int kw : SpellRecipes::recipe(spell, fills)) {
        // Each kw of the recipe must have an entry in needs, or at throws.
        const int lacking = needs.at(kw) - held(bag, kw);
        // A recipe can name a kw repeatedly, while lacking already covers its whole need, so it is
        // reported once.
        if (lacking <= 0 || !add_once(named, kw)) continue;
        const Element* element = GroundTypes::element_of(kw);
        const std::string name = element ? element->name : "?";
        missing.push_back(lacking == 1 ? name : Text::format("%d %s", lacking, name));
    }
    return missing;
}

bool SpellBarRules::into_arms(std::string_view spell) {
    const auto& makes = Spells::spell_of(spell).makes;
    return makes && makes->into_arms;
}

bool SpellBarRules::on_self(std::string_view spell) { return !Spells::spell_of(spell).becomes.empty(); }

int SpellBarRules::distinguishing_kw(std::string_view spell) {
    const std::vector<int>& order = Spells::spell_of(spell).ingredients;
    // The kw that occurs most often wins, and among equals the one whose first place is earliest:
    // {4, 9, 9} gives 9, {5, 7} gives 5. No ingredients give -1.
    const auto most = std::max_element(order.begin(), order.end(), [&](int a, int b) {
        return std::count(order.begin(), order.end(), a) < std::count(order.begin(), order.end(), b);
    });
    return most == order.end() ? -1 : *most;
}
