#include "rules/spells/spell_bar.h"

#include <algorithm>
#include <utility>

#include "core/lists.h"

static std::string& at(SpellBarRules::Bar& bar, int slot) { return bar[static_cast<std::size_t>(slot)]; }

SpellBarRules::Bar SpellBarRules::normalised(const Value& slots) {
    Bar bar;
    for (std::size_t i = 0; i < std::min(slots.size(), SLOTS); ++i) bar[i] = slots[i].as_text();
    return bar;
}

Value SpellBarRules::wire_of(const Bar& bar) {
    Value slots = Value::array();
    for (const std::string& spell : bar) slots.push(spell.empty() ? Value() : Value(spell));
    return slots;
}

int SpellBarRules::slot_of(const Bar& bar, std::string_view spell) {
    const auto slot = spell.empty() ? bar.end() : std::find(bar.begin(), bar.end(), spell);
    return slot == bar.end() ? -1 : static_cast<int>(slot - bar.begin());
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
        if (!holds(bar, spell)) at(bar, slot) = spell;
    }
    return bar;
}

SpellBarRules::Bar SpellBarRules::place(Bar bar, const std::string& spell, int slot) {
    if (spell.empty() || slot < 0 || slot >= static_cast<int>(SLOTS)) return bar;
    const int was = slot_of(bar, spell);
    std::string occupant = std::exchange(at(bar, slot), spell);
    if (was >= 0 && was != slot) at(bar, was) = std::move(occupant);
    return bar;
}

SpellBarRules::Bar SpellBarRules::remove(Bar bar, std::string_view spell) {
    if (const int slot = slot_of(bar, spell); slot >= 0) at(bar, slot).clear();
    return bar;
}
