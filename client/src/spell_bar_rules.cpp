#include "client/spell_bar_rules.h"

#include <algorithm>

#include "core/lists.h"

SpellBarRules::Bar SpellBarRules::normalised(const Value& slots) {
    Bar bar;
    for (std::size_t i = 0; i < std::min(slots.size(), SLOTS); ++i) bar[i] = slots.items()[i].as_text();
    return bar;
}

Value SpellBarRules::wire_of(const Bar& bar) {
    Value slots = Value::array();
    for (const std::string& spell : bar) slots.push(spell.empty() ? Value() : Value(spell));
    return slots;
}

int SpellBarRules::first_free(const Bar& bar) {
    const auto free = std::find_if(FILL_ORDER.begin(), FILL_ORDER.end(),
                                   [&](int slot) { return bar[static_cast<std::size_t>(slot)].empty(); });
    return free == FILL_ORDER.end() ? -1 : *free;
}

SpellBarRules::Bar SpellBarRules::filled(const std::vector<std::string>& spells) {
    Bar bar;
    for (const std::string& spell : spells) {
        const int slot = first_free(bar);
        if (slot < 0) break;
        if (!holds(bar, spell)) bar[static_cast<std::size_t>(slot)] = spell;
    }
    return bar;
}
