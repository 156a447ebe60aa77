#include "screens/player_state.h"

#include <algorithm>

#include "client/theme/element_db.h"

namespace {
constexpr std::string_view INGREDIENTS = "ingredients";
}

void PlayerState::_keep(const Pile& pile) {
    _inventory[pile.kw] = std::clamp(pile.quantity, 0, INVENTORY_CAP);
    if (pile.quantity > 0) _owned.insert(pile.kw);
}

void PlayerState::set_inventory(const std::vector<Pile>& piles, EverHeld ever_held) {
    _inventory.clear();
    for (const Pile& pile : piles) _keep(pile);
    const bool holds = std::any_of(piles.begin(), piles.end(), [](const Pile& pile) { return pile.quantity > 0; });
    if (holds || ever_held != EverHeld::UNTOLD) set_unlocked(INGREDIENTS, holds || ever_held == EverHeld::YES);
    inventory_changed();
}

void PlayerState::set_inventory_one(int kw, int quantity) {
    _keep({kw, quantity});
    if (quantity > 0) unlock(INGREDIENTS);
    inventory_changed();
}

int PlayerState::inventory_count(int kw) const {
    const auto pile = _inventory.find(kw);
    return pile == _inventory.end() ? 0 : pile->second;
}

void PlayerState::set_owned(const std::vector<int>& elements) {
    _owned = {elements.begin(), elements.end()};
    collection_changed();
}

int PlayerState::known_count() const {
    const auto all = ElementDB::grid_elements();
    return static_cast<int>(std::count_if(all.begin(), all.end(), [this](const Element* element) {
        return !element->placeholder && (owns(element->kw) || inventory_count(element->kw) > 0);
    }));
}

void PlayerState::set_unlocked(std::string_view key, bool on) {
    if (on == is_unlocked(key)) return;
    if (on)
        _unlocked.emplace(key);
    else
        _unlocked.erase(_unlocked.find(key));
    unlocks_changed();
}
