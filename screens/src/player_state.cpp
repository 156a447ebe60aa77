#include "screens/player_state.h"

#include <algorithm>
#include <cmath>

#include "client/session/device_settings.h"
#include "client/spells/spell_book_rules.h"
#include "client/theme/element_db.h"
#include "core/lists.h"
#include "rules/spells/spells.h"

namespace {

constexpr std::string_view INGREDIENTS = "ingredients", SPELLS = "spells", QUESTS = "quests";
constexpr std::string_view ACCOUNT_UNLOCKS[] = {"cauldron"};

const DeviceSettings SETTINGS{"tev.cfg"};
constexpr std::string_view PLAYER = "player", HAS_PLAYED = "has_played";

}  // namespace

PlayerState::PlayerState() : _has_played(SETTINGS.get(PLAYER, HAS_PLAYED) == "true") {}

void PlayerState::clear() {
    _brewed.clear();
    set_inventory({}, EverHeld::NO);
    set_owned({});
    set_all_spell_fills({});
    set_spells({});
    set_spell_bar({}, false);
    _bar_known = false;
    set_quests({});
    set_account_unlocks({});
}

// --- The bag ---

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
        return !element->placeholder && knows(element->kw);
    }));
}

// --- Spells ---

void PlayerState::set_spells(const std::vector<std::string>& spells) {
    _spells.clear();
    for (const std::string& spell : spells) add_once(_spells, spell);
    set_unlocked(SPELLS, !_spells.empty());
    spells_changed();
}

void PlayerState::add_spell(const std::string& spell) {
    if (!add_once(_spells, spell)) return;
    unlock(SPELLS);
    spells_changed();
}

bool PlayerState::has_spell(std::string_view spell) const { return holds(_spells, spell); }

void PlayerState::set_brewed(const std::vector<std::string>& spells) {
    _brewed = {spells.begin(), spells.end()};
    spells_changed();
}

void PlayerState::mark_brewed(const std::string& spell) {
    if (_brewed.insert(spell).second) spells_changed();
}

void PlayerState::set_all_spell_fills(const std::map<std::string, SpellFills>& fills) {
    AllFills learnt;
    for (const auto& [spell, places] : fills)
        if (!places.empty()) learnt.emplace(spell, places);
    if (learnt == _fills) return;
    _fills = std::move(learnt);
    spell_fills_changed("");
}

void PlayerState::set_spell_fills(const std::string& spell, const SpellFills& fills) {
    if (fills == fills_of(spell)) return;
    if (fills.empty())
        _fills.erase(spell);
    else
        _fills[spell] = fills;
    spell_fills_changed(spell);
}

const SpellFills& PlayerState::fills_of(std::string_view spell) const {
    static const SpellFills NONE;
    const auto fills = _fills.find(spell);
    return fills == _fills.end() ? NONE : fills->second;
}

bool PlayerState::request_spell_fill(const std::string& spell, int at, int kw) {
    const SpellFills& fills = fills_of(spell);
    if (!has_spell(spell) || !SpellRecipes::may_use(spell, fills, at, kw)) return false;
    if (SpellRecipes::use_at(spell, fills, at) == kw) return false;
    spell_fill_requested(spell, at, kw);
    return true;
}

// --- The spell bar ---

void PlayerState::set_spell_bar(const Bar& bar, bool touched) {
    _bar_known = true;
    if (bar == _bar && touched == _bar_touched) return;
    _bar = bar;
    _bar_touched = touched;
    spell_bar_changed();
}

void PlayerState::learn_spell(const std::string& spell, int slot) {
    add_spell(spell);
    const int stands = SpellBarRules::slot_of(_bar, spell);
    if (slot == NOT_TOLD && stands < 0) slot = SpellBarRules::first_free(_bar);
    if (slot < 0 || slot >= static_cast<int>(SpellBarRules::SLOTS) || slot == stands) return;
    _bar = SpellBarRules::place(SpellBarRules::remove(_bar, spell), spell, slot);
    spell_bar_changed();
}

void PlayerState::request_spell_bar(const Bar& bar, bool touched) {
    if (!_bar_known) return;
    set_spell_bar(bar, touched);
    spell_bar_requested(_bar, touched);
}

// --- Casting ---

void PlayerState::set_free_casting(bool on) {
    if (on == _free_casting) return;
    _free_casting = on;
    inventory_changed();
}

bool PlayerState::own_land_only(std::string_view spell) { return Spells::spell_of(spell).own_land_only; }

bool PlayerState::can_cast(std::string_view spell) const {
    if (!has_spell(spell)) return false;
    if (_free_casting) return true;
    return !own_land_only(spell) && SpellBookRules::castable(spell, _inventory, fills_of(spell));
}

std::string PlayerState::catalyst_line(std::string_view spell) const {
    return _free_casting ? "" : SpellBookRules::catalyst_line(spell, _inventory, fills_of(spell));
}

// --- Quests ---

void PlayerState::set_quests(const std::vector<HeldQuest>& quests) {
    _quests = quests;
    set_unlocked(QUESTS, !_quests.empty());
    quests_changed();
}

std::string_view PlayerState::quest_state(std::string_view id) const {
    for (const HeldQuest& quest : _quests)
        if (quest.id == id) return quest.state;
    return {};
}

bool PlayerState::set_quest(const std::string& id, const std::string& state) {
    const auto quest =
        std::find_if(_quests.begin(), _quests.end(), [&](const HeldQuest& held) { return held.id == id; });
    if (quest == _quests.end()) {
        _quests.push_back({.id = id, .state = state});
        unlock(QUESTS);
    } else if (quest->state == state) {
        return false;
    } else {
        quest->state = state;
    }
    quests_changed();
    return true;
}

// --- Unlocks ---

void PlayerState::set_unlocked(std::string_view key, bool on) {
    if (on == is_unlocked(key)) return;
    if (on)
        _unlocked.emplace(key);
    else
        _unlocked.erase(_unlocked.find(key));
    unlocks_changed();
}

void PlayerState::set_account_unlocks(const Value& keys) {
    for (const std::string_view key : ACCOUNT_UNLOCKS) {
        const auto& all = keys.items();
        set_unlocked(key,
                     std::any_of(all.begin(), all.end(), [key](const Value& has) { return has.as_text() == key; }));
    }
}

// --- Body ---

void PlayerState::set_health(int current, int most) {
    most = std::max(1, most);
    if (current == _health && most == _health_max) return;
    _health = current;
    _health_max = most;
    health_changed(_health, _health_max);
}

void PlayerState::set_stamina(double fraction) {
    fraction = std::clamp(fraction, 0.0, 1.0);
    if (std::abs(fraction - _stamina) < 1e-5) return;
    _stamina = fraction;
    stamina_changed(_stamina);
}

void PlayerState::mark_played() {
    _has_played = true;
    SETTINGS.set_only(PLAYER, HAS_PLAYED, "true");
}
