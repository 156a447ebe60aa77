#include "server/rounds/game_round.h"

#include <algorithm>

#include "core/clock.h"
#include "core/log.h"
#include "core/text.h"
#include "rules/rounds/mini_game.h"
#include "rules/things/kinds.h"
#include "rules/things/thing_ids.h"
#include "rules/wire/row_writer.h"
#include "rules/world/free_cells.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/bodies/arrivals.h"
#include "server/bodies/resting.h"
#include "server/creatures/kind_targets.h"
#include "server/realm/game_results.h"
#include "server/realm/snapshots.h"
#include "server/rounds/combat.h"
#include "server/rounds/dens.h"
#include "server/rounds/hollow.h"
#include "server/rounds/reward.h"
#include "server/things/bag_spills.h"
#include "server/things/ground_items.h"
#include "server/things/growing.h"
#include "server/things/placements.h"
#include "server/view/broadcaster.h"

namespace {

constexpr double LOST_SEC = 8, TAKEN_SEC = 4;

bool is_wild(const ComplexItem& thing) { return thing.account_id.empty() && thing.owner_account_id.empty(); }

bool is_wild_creature(const ComplexItem& thing) {
    return is_wild(thing) && Kinds::row(thing.kind).family == Family::CREATURE;
}

}  // namespace

bool GameRound::has_goal() const { return _area.config.mini_game && _boss_kind.empty(); }

int GameRound::budget_of_a_den() const {
    const Hollow hollow = _hollow();
    return MiniGame::den_budget(hollow.goal, hollow.dens);
}

Hollow GameRound::_hollow() const { return _boss_kind.empty() ? Hollow::of(_area) : Hollow(); }

void GameRound::take_boss(ComplexItem& boss, const std::vector<int>& loot) {
    if (!_area.config.mini_game || !_boss_kind.empty()) return;
    _boss = boss.id;
    _boss_kind = boss.kind;
    _boss_home = boss.grid_position;
    boss.loot = loot.empty() ? _area.reward->roll(Kinds::row(boss.kind).spills) : loot;
}

void GameRound::saw_fall(const ComplexItem& gone, std::string_view cause) {
    if (!_area.config.mini_game || is_decided()) return;
    if (!_boss_kind.empty()) {
        if (gone.id == _boss) _win_against_boss(gone);
        return;
    }
    if (is_wild_creature(gone)) {
        if (cause == "dried") return _area.dens->give_back(gone);
        ++_stopped;
    }
    const Hollow hollow = _hollow();
    if (hollow.goal > 0 && _stopped >= hollow.goal) return _win(hollow);
    if (is_wild(gone) && gone.kind == hollow.guard) _lose(hollow);
}

void GameRound::_decide(State state, std::string_view result, double rests_sec) {
    _state = state;
    _rests_until_ms = Clock::now_ms() + Clock::ms_of(rests_sec);
    GameResults::tell_round(_area, result);
    _area.snapshots->take_soon();
}

template <class IsFoe>
void GameRound::_let_vanish(IsFoe&& is_foe) {
    for (const auto& [id, thing] : _area.entities) {
        if (!is_wild_creature(thing) || !is_foe(Kinds::row(thing.kind))) continue;
        _area.broadcaster->placed.note_killed(thing);
        _area.remove(id);
    }
}

void GameRound::_win(const Hollow& hollow) {
    _let_vanish([](const KindRow& kind) { return !kind.targets.empty(); });
    const std::size_t laid = _lay_reward(hollow);
    _decide(laid > 0 ? WON : RESTING, "won", TAKEN_SEC);

    const std::string guard(Kinds::name_of(hollow.guard));
    const Cell& cell = _area.reward->cell();
    const std::string message =
        hollow.bursts()
            ? Text::format("This place is safe — the %s has burst out %d dyes for you. Take them!", guard, laid)
            : Text::format("This place is safe — the %s has dropped a %s for you. Take it.", guard,
                           hollow.reward_name());
    _area.outbox.to_all("mini_game_won", Value::object({{"golemsStopped", _stopped},
                                                        {"stopToWin", hollow.goal},
                                                        {"rewardKw", hollow.reward_kw()},
                                                        {"rewardX", cell.x},
                                                        {"rewardY", cell.y},
                                                        {"message", message},
                                                        {"brood", hollow.brood_words()},
                                                        {"guard", guard}}));
    Log::line("[world %s] WON — %d %s stopped; the %s dropped %d at %d,%d", _area.settings.area_id, _stopped,
              hollow.brood_words(), guard, hollow.reward_kw(), cell.x, cell.y);
}

// What was left of it when the area fell asleep, or all of it.
std::size_t GameRound::_lay_reward(const Hollow& hollow, const std::vector<int>& left) {
    if (!hollow.guarded) return 0;
    if (!hollow.bursts()) return _area.reward->lay_beside(*hollow.guarded, hollow.reward_kw());
    const Value& spills = Kinds::row(hollow.guard).spills;
    return _area.reward->burst_from(*hollow.guarded, left.empty() ? _area.reward->roll(spills) : left);
}

void GameRound::_win_against_boss(const ComplexItem& boss) {
    const KindRow& kind = Kinds::row(boss.kind);
    const double loot_sec = kind.boss ? kind.boss->loot_sec : 0;
    _let_vanish([](const KindRow& foe) { return foe.is_hostile(); });
    const std::size_t laid = _area.reward->lay_loot(boss, _boss_home);
    _decide(RESTING, "won", loot_sec);
    _area.outbox.to_all("mini_game_won", Value::object({{"golemsStopped", 0},
                                                        {"stopToWin", 0},
                                                        {"rewardKw", 0},
                                                        {"rewardX", _area.reward->cell().x},
                                                        {"rewardY", _area.reward->cell().y},
                                                        {"message", Text::format("The %s is dead.", kind.name)},
                                                        {"brood", ""},
                                                        {"guard", ""},
                                                        {"boss", true},
                                                        {"name", kind.name},
                                                        {"resetInSec", _rests_sec()}}));
    Log::line("[world %s] WON — the %s is dead; %d thing(s) burst out; the place resets in %.0fs",
              _area.settings.area_id, kind.name, laid, loot_sec);
}

void GameRound::_lose(const Hollow& hollow) {
    const std::string guard(Kinds::name_of(hollow.guard)), brood = hollow.brood_words();
    _decide(LOST, "lost", LOST_SEC);
    _area.outbox.to_all("mini_game_over", Value::object({{"reason", "tree_fell"},
                                                         {"golemsStopped", _stopped},
                                                         {"resetInSec", LOST_SEC},
                                                         {"brood", brood},
                                                         {"guard", guard}}));
    Log::line("[world %s] the %s fell — %d %s stopped; the place resets in %.0fs", _area.settings.area_id, guard,
              _stopped, brood, LOST_SEC);
}

// Any item of the reward's element claims it, wherever it lay; of what has burst out, the last one does.
void GameRound::saw_lifted(const std::vector<GroundItem>& items, const EntityId& by) {
    const bool took_last = _area.reward->takes_last(items);
    if (_state != WON) return;
    const Hollow hollow = _hollow();
    const bool claims = !hollow.bursts() && std::ranges::count(items, hollow.reward_kw(), &GroundItem::kw) > 0;
    if (!took_last && !claims) return;

    _state = RESTING;
    _rests_until_ms = Clock::now_ms() + Clock::ms_of(TAKEN_SEC);
    _area.snapshots->take_soon();
    const std::string taken =
        hollow.bursts() ? "The dyes are all taken" : Text::format("The %s is taken", hollow.reward_name());
    _area.outbox.to_all("mini_game_claimed", Value::object({{"by", by},
                                                            {"message", taken + " — a new round begins in a moment"},
                                                            {"restartInSec", TAKEN_SEC}}));
}

void GameRound::tick(std::int64_t now_ms) {
    if (rests() && now_ms >= _rests_until_ms) _begin_anew(_state == LOST ? Lying::STAYS : Lying::GOES);
}

int GameRound::_rests_sec() const {
    const std::int64_t left_ms = std::max<std::int64_t>(0, _rests_until_ms - Clock::now_ms());
    return static_cast<int>((left_ms + 999) / 1000);
}

bool GameRound::outlives(const ComplexItem& thing) const {
    return !thing.account_id.empty() || ThingIds::is_brought(thing.id);
}

void GameRound::_begin_anew(Lying lying) {
    _state = PLAYING;
    _stopped = 0;
    _boss.clear();
    _boss_kind.clear();
    _area.reward->forget();
    for (const auto& [id, thing] : _area.entities)
        if (!outlives(thing)) _area.remove(id);
    _area.combat->begin_anew();
    _area.dens->begin_anew();
    if (lying == Lying::GOES) _area.bag_spills->give_back(_area.ground_items->clear());
    _area.growing->begin_anew();
    _area.placements->apply(Placements::WITH_ELEMENTS);
    _make_room();
    KindTargets::keep(_area);
    _area.outbox.to_all("mini_game_reset",
                        Value::object({{"groundItems", _area.ground_items->wire()}, {"miniGame", wire()}}));
    Log::line("[world %s] the hollow reset to its placements", _area.settings.area_id);
}

// For whoever stands where a thing has come back. The dead go home anyway, and whoever sits on it goes on sitting.
void GameRound::_make_room() {
    for (auto& [id, body] : _area.entities) {
        if (body.account_id.empty() || _area.grid.is_walkable(body.grid_position)) continue;
        const Doing& doing = _area.doing(id);
        if (doing.flight_level || doing.dying || _area.grid.is_hole(body.grid_position)) continue;
        if (_area.resting->sat_down_from(id)) continue;
        const auto beside = FreeCells::free_cell_near(_area.grid, body.grid_position, _area.occupied_cells());
        if (beside) _area.arrivals->put(body, *beside, Rise::NO);
    }
}

void GameRound::save(Value& state) const {
    if (!_area.config.mini_game) return;
    const bool is_won = _state == WON || _state == RESTING;
    state.set("miniGameWon", is_won);
    // A lost round is kept as the next one finds the place.
    state.set("golemsStopped", is_lost() ? 0 : _stopped);
    state.set("spawnedInRound", is_lost() ? Value::object() : _area.dens->tallies());
    // Once it is claimed, whatever still lies there is nobody's reward.
    if (is_won) state.set("spillLeft", Value::array(_state == WON ? _area.reward->left() : std::vector<int>()));
}

void GameRound::hydrate(const Value& saved) {
    if (!_area.config.mini_game) return;
    _stopped = std::max(0, int_of<int>(saved, "golemsStopped"));
    _area.dens->hydrate(saved["spawnedInRound"]);
    const Value& left = saved["spillLeft"];
    if (flag_of(saved, "miniGameWon")) {
        if (!_boss_kind.empty() || (left.is_array() && left.size() == 0)) return _begin_anew(Lying::GOES);
        std::vector<int> kws;
        for (const Value& kw : left.items())
            if (GroundTypes::is_kw(kw.as_int())) kws.push_back(kw.as_int<int>());
        _state = _lay_reward(_hollow(), kws) > 0 ? WON : RESTING;
    } else if (flag_of(saved, "freshRound") && _boss_kind.empty()) {
        Log::line("[world %s] asleep past its hold — a fresh round, the ground kept", _area.settings.area_id);
        _begin_anew(Lying::STAYS);
    }
    _make_room();  // a lost round was kept without what has come back by now
}

void GameRound::add_to_area(RowWriter& area) const { area.add("miniGame", wire()); }

Value GameRound::wire() const {
    if (!_area.config.mini_game) return {};
    const bool is_won = _state == WON || _state == RESTING;
    const Hollow hollow = _hollow();
    const ComplexItem* guarded = hollow.guarded;
    Value told = Value::object({{"golemsStopped", _boss_kind.empty() ? _stopped : 0},
                                {"stopToWin", hollow.goal},
                                {"treeHp", guarded ? guarded->hp : 0},
                                {"treeHpMax", guarded ? guarded->hp_max : Kinds::row(hollow.guard).hp_max},
                                {"resetting", is_lost()},
                                {"won", is_won},
                                {"brood", hollow.brood_words()},
                                {"guard", Kinds::name_of(hollow.guard)}});
    if (!_boss_kind.empty()) {
        const ComplexItem* boss = std::as_const(_area).find(_boss);
        const KindRow& kind = Kinds::row(_boss_kind);
        told.set("boss", Value::object({{"id", _boss},
                                        {"kind", _boss_kind},
                                        {"name", kind.name},
                                        {"hp", boss ? boss->hp : 0},
                                        {"hpMax", boss ? boss->hp_max : kind.hp_max}}));
        if (is_won) told.set("resetInSec", _rests_sec());
    } else if (is_won) {
        told.set("rewardKw", hollow.reward_kw());
        told.set("rewardName", hollow.reward_name());
        told.set("rewardX", _area.reward->cell().x);
        told.set("rewardY", _area.reward->cell().y);
    }
    return told;
}
