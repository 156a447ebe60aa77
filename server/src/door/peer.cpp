#include "server/door/peer.h"

#include <algorithm>

namespace {

bool holds(const Value& list, std::string_view text) {
    return std::ranges::any_of(list.items(), [&](const Value& item) { return item.as_text() == text; });
}

}  // namespace

bool PeerAccount::may(std::string_view unlock) const { return holds(unlocks, unlock); }

bool PeerAccount::knows(std::string_view spell) const { return holds(spells, spell); }

void PeerAccount::learn(const std::string& spell) {
    if (!knows(spell)) spells.push(spell);
}

void PeerAccount::keep_fills(const std::string& spell, const Value& fills) {
    if (fills.is_object() && fills.size() > 0)
        spell_fills.set(spell, fills);
    else
        spell_fills.erase(spell);
}
