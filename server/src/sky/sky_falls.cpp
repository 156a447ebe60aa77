/*
 * Chooses what falls from the sky, tells the players, and lays it on the ground when its time has
 * come. Stars, crystals, hail and lightning all put a Landing into _landings, and land takes out
 * those that are due. What is on its way counts towards the caps like what already lies there. The
 * clocks for hail, lightning and each crystal place are kept between calls, so the methods expect
 * now_ms from the same clock each time.
 */
#include "server/sky/sky_falls.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/clock.h"
#include "core/lists.h"
#include "core/log.h"
#include "core/value.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/homes/houses.h"
#include "server/spells/cast_places.h"
#include "server/things/covered_cells.h"
#include "server/things/ground_items.h"

namespace {

// Distances in cells along each axis: of a burst's centre from a player, of a stone from that
// centre, and of a lightning strike from a player. Hail aimed at somebody can thus land up to 6 +
// 4 = 10 cells away from him.
constexpr int HAIL_NEAR = 6, HAIL_AROUND = 4, LIGHTNING_NEAR = 9;
constexpr std::string_view SHAPING = "terraforming";

}  // namespace

void SkyFalls::land(std::int64_t now_ms) {
    std::vector<Landing> due;
    // Due landings are taken out before any is laid. One that is refused below is gone, and isn't
    // tried again.
    std::erase_if(_landings, [&](const Landing& landing) {
        if (landing.at_ms > now_ms) return false;
        due.push_back(landing);
        return true;
    });
    if (due.empty()) return;
    const SpotSet covered = CoveredCells::big(_area, 0);  // nobody would find it there
    for (const Landing& landing : due)
        if (_area.ground_items->may_appear(landing.kw) && _may_lie(landing.cell) && !covered.contains(landing.cell))
            _area.ground_items->lay(landing.cell, landing.kw, {.thrown_from = {}, .fell = landing.fell});
}

void SkyFalls::let_star_fall(bool watched, std::int64_t now_ms) {
    const SkyThings::Fall& star = SkyRules::table().star;
    // The count includes stars that are still falling, so that several in the air can't slip past
    // the limit.
    if (!SkyRules::star_falls(_random, watched, _count(star.kw))) return;
    const std::optional<Cell> cell = _anywhere();
    if (!cell) return;
    const double in_sec = SkyRules::roll(_random, star.land_sec);
    _landings.push_back({now_ms + Clock::ms_of(in_sec), *cell, star.kw, false});
    _tell("star", *cell, star.kw, in_sec);
    Log::line("[world %s] sky: a star falls at %d,%d", _area.settings.area_id, cell->x, cell->y);
}

std::vector<SkyFalls::Place> SkyFalls::_crystal_places() const {
    // When the whole area allows shaping, it is one place with an empty id, and an empty rectangle
    // stands for everywhere. The regions are then left out, or their cells would be served by two
    // clocks.
    if (_area.config.cast && holds(*_area.config.cast, SHAPING)) return {{"", {}}};
    std::vector<Place> places;
    for (const Region& region : _area.regions)
        if (holds(region.cast, SHAPING)) places.push_back({region.id, region.rect});
    return places;
}

void SkyFalls::turn_up_crystals(std::int64_t now_ms) {
    const std::vector<Place> places = _crystal_places();
    // Without a place or a player all clocks are dropped, so time spent empty doesn't bring
    // crystals later.
    if (places.empty() || _players().empty()) return _crystal_due_ms.clear();  // nothing is stored up
    const SkyThings::Fall& crystal = SkyRules::table().change_crystal;
    for (const Place& place : places) {
        std::int64_t& due_ms = _crystal_due_ms[place.id];
        const SkyRules::Due due = SkyRules::clock_due(_random, crystal.every_sec, due_ms, now_ms);
        // Kept even if no crystal comes of it: a turn without room or without a fitting cell is
        // used up.
        due_ms = due.next_ms;
        if (!due.now || !SkyRules::has_room(crystal, _count(crystal.kw, place.rect))) continue;

        // Found only after the clock and the cap have agreed, since most of the work for a place
        // begins here.
        const SpotSet covered = CoveredCells::all(_area, 0);
        // Stricter than for a star: the cell must also allow shaping, be no ramp, hold no other
        // thing and lie under nothing at all.
        const auto cell = SkyRules::pick_fall_cell(_area.grid, _random, place.rect, [&](const Cell& free) {
            return _may_lie(free) && CastPlaces::may_shape_at(_area, free) &&
                   !GroundTypes::is_ramp(_area.grid.ground_at(free)) && _area.ground_items->at(free).empty() &&
                   !covered.contains(free);
        });
        if (!cell) continue;
        // Due at once, but it is laid at the next call of land, which RealmSky makes before this
        // one in a tick. There is no _tell, so players get no "sky_fall" for a crystal.
        _landings.push_back({now_ms, *cell, crystal.kw, false});
        Log::line("[world %s] a Change Crystal turns up at %d,%d", _area.settings.area_id, cell->x, cell->y);
    }
}

void SkyFalls::storm(std::int64_t now_ms) {
    const SkyThings& table = SkyRules::table();
    // Moves the given clock on whether or not something is due. Hail and lightning each have their
    // own, so both can come in one call.
    const auto is_due = [&](const SkyThings::Fall& fall, std::int64_t& due_ms) {
        const SkyRules::Due due = SkyRules::clock_due(_random, fall.every_sec, due_ms, now_ms);
        due_ms = due.next_ms;
        return due.now;
    };
    if (is_due(table.hail, _hail_due_ms)) _hail(now_ms);
    if (is_due(table.lightning, _lightning_due_ms)) _strike(now_ms);
}

// At the cap a burst is seen all the same, and leaves nothing.
void SkyFalls::_hail(std::int64_t now_ms) {
    const SkyThings::Fall& hail = SkyRules::table().hail;
    const std::optional<Cell> centre = _near_someone(HAIL_NEAR);
    if (!centre) return;
    std::vector<Cell> taken;
    Value stones = Value::array();
    // Each stone has up to TRIES_NEAR tries for a cell of its own, and is left out if none fits.
    for (int left = SkyRules::hail_count(_random, _count(hail.kw)); left > 0; --left)
        for (int i = 0; i < SkyRules::TRIES_NEAR; ++i) {
            const Cell cell = *centre + Step{static_cast<int>(_random.whole(-HAIL_AROUND, HAIL_AROUND)),
                                             static_cast<int>(_random.whole(-HAIL_AROUND, HAIL_AROUND))};
            // The order matters: add_once notes the cell as taken, so it may only see cells where
            // a stone may lie.
            if (!_may_lie(cell) || !add_once(taken, cell)) continue;
            const double in_sec = SkyRules::roll(_random, hail.land_sec);
            _landings.push_back({now_ms + Clock::ms_of(in_sec), cell, hail.kw, true});
            // Rounded for the message alone, as 1.2345 to 1.23. The landing keeps the exact time.
            stones.push(Value::object({{"x", cell.x}, {"y", cell.y}, {"inSec", std::round(in_sec * 100) / 100}}));
            break;
        }
    // The burst as a whole is given the longest time that a stone may take, while each stone
    // carries its own.
    _tell("hail", *centre, hail.kw, hail.land_sec.high, &stones);
}

void SkyFalls::_strike(std::int64_t now_ms) {
    const SkyThings::Fall& lightning = SkyRules::table().lightning;
    const std::optional<Cell> cell = _near_someone(LIGHTNING_NEAR);
    if (!cell) return;
    const double in_sec = SkyRules::roll(_random, lightning.land_sec);
    // The cap decides only whether something is left on the ground. The strike is told either way.
    if (SkyRules::has_room(lightning, _count(lightning.kw)))
        _landings.push_back({now_ms + Clock::ms_of(in_sec), *cell, lightning.kw, false});
    _tell("lightning", *cell, lightning.kw, in_sec);
}

std::vector<Cell> SkyFalls::_players() const {
    std::vector<Cell> cells;
    for (const auto& [id, peer] : _area.channel->peers) {
        // _area is a reference, which stays non-const within a const method. as_const makes this a
        // lookup on a const area.
        const ComplexItem* body = peer.is_bound() ? std::as_const(_area).find(peer.body) : nullptr;
        if (body && AreaServer::is_present(*body) && !_area.doing(body->id).dying) cells.push_back(body->grid_position);
    }
    return cells;
}

// Counts what is on its way and what lies: 2 landings and 3 on the ground make 5. A rectangle
// without width means everywhere.
int SkyFalls::_count(int kw, const CellRect& within) const {
    const bool anywhere = within.width <= 0;
    auto count = static_cast<int>(std::ranges::count_if(_landings, [&](const Landing& landing) {
        return landing.kw == kw && (anywhere || within.holds(landing.cell));
    }));
    // The total is enough when the place is everywhere or nothing lies anywhere. Only otherwise
    // are the piles gone through.
    if (const int lying = _area.ground_items->count_of(kw); anywhere || lying == 0) return count + lying;
    for (const auto& [cell, pile] : _area.ground_items->piles())
        if (within.holds(cell)) count += _area.ground_items->count_at(cell, kw);
    return count;
}

bool SkyFalls::_may_lie(const Cell& cell) const {
    return SkyRules::fall_cell_ok(_area.grid, cell) && !_area.houses->is_reserved(cell);
}

std::optional<Cell> SkyFalls::_anywhere() {
    return SkyRules::pick_fall_cell(_area.grid, _random, {}, [&](const Cell& cell) { return _may_lie(cell); });
}

std::optional<Cell> SkyFalls::_near_someone(int radius) {
    std::vector<Cell> players = _players();
    // Falls are told and laid on layer 0, so players on other layers are no aim.
    std::erase_if(players, [](const Cell& cell) { return cell.layer != 0; });
    for (int i = 0; i < SkyRules::TRIES_NEAR && !players.empty(); ++i) {
        const Cell player = _random.pick(players);
        const Cell cell = player + Step{static_cast<int>(_random.whole(-radius, radius)),
                                        static_cast<int>(_random.whole(-radius, radius))};
        // A player's own cell is passed over, so nothing is aimed straight at the one who was
        // picked.
        if (cell != player && _may_lie(cell)) return cell;
    }
    // Reached when nobody is on layer 0 or all tries failed. The result can still be empty, and
    // callers have to test for it.
    return _anywhere();
}

void SkyFalls::_tell(std::string_view kind, const Cell& cell, int kw, double in_sec, const Value* stones) {
    Value told =
        Value::object({{"kind", kind}, {"x", cell.x}, {"y", cell.y}, {"layer", 0}, {"kw", kw}, {"inSec", in_sec}});
    if (stones) told.set("stones", *stones);
    _area.outbox.to_all("sky_fall", told);
}
