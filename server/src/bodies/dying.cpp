/*
 * Takes a player's body through death: die() marks it and tells everyone, and advance() wakes it
 * when its time is up. Beside the death a fall is noted, which can outlive it, so that a player
 * who missed it hears of it on coming back. The fall goes once the player has been told or has
 * surely heard, and until then keep_news_of() and unpack() carry it through the saved record. The
 * answer about the spilled bag comes in through bag_is_spilled() and lets the body wake sooner.
 */
#include "server/bodies/dying.h"

#include "core/clock.h"
#include "core/log.h"
#include "rules/bodies/death_rules.h"
#include "server/area_server.h"
#include "server/bodies/health.h"
#include "server/bodies/resting.h"
#include "server/bodies/waking.h"
#include "server/door/player_channel.h"
#include "server/rounds/arenas.h"
#include "server/spells/body_statuses.h"
#include "server/spells/cauldrons.h"
#include "server/spells/sides.h"
#include "server/things/bag_spills.h"
#include "server/things/carry_requests.h"
#include "server/things/chests.h"
#include "server/things/putting_down.h"

void Dying::die(ComplexItem& body, std::string_view cause) {
    Doing& doing = _area.doings[body.id];
    // One death at a time: a second blow to a dying body changes nothing.
    if (doing.dying) return;
    // Getting up can move the body to another cell, so it comes before anything below that reads
    // the position.
    _area.resting->get_up(body);
    body.hp = 0;
    doing.dying = true;
    _area.statuses->end_all(body);
    doing.flight_level.reset();
    const std::string death = _area.outbox.next_id();
    // A standalone area asks nobody to spill the bag, so there the death counts as spilled from
    // the start.
    _deaths.set(body.id, {Clock::now_ms(), death, _area.settings.standalone()});
    _area.health->forget(body.id);
    _area.cauldrons->close_for(body.id, "died");
    const Peer* driver = _area.channel->driver_of(body.id);
    if (driver) _area.chests->close_for(driver->id);
    // Of a duel that was lost while nobody was there, the realm tells.
    if (driver || !_area.arenas->duel_of(Sides::of(body)))
        _falls.set(body.id,
                   {Clock::wall_ms(), text_of(_area.config.told, "name"), _area.grid.is_lava(body.grid_position)});

    _area.outbox.to_all("player_died", _notice(body, cause));
    Log::line("[world %s] %s died at %d,%d (%s%s)", _area.settings.area_id, body.id, body.grid_position.x,
              body.grid_position.y, cause, _area.grid.is_lava(body.grid_position) ? ", in lava" : "");
    _area.putting_down->drop_at_death(body);
    if (!_area.settings.standalone()) _area.bag_spills->ask(body, death);
    _area.arenas->has_died(body);
}

Value Dying::_notice(const ComplexItem& body, std::string_view cause) const {
    const Cell& cell = body.grid_position;
    return Value::object({{"entityId", body.id},
                          {"x", cell.x},
                          {"y", cell.y},
                          {"layer", cell.layer},
                          {"inLava", _area.grid.is_lava(cell)},
                          {"cause", cause}});
}

// Its player has come back in the middle of it, or only after he had woken.
void Dying::welcomed(Peer& peer, ComplexItem& body) {
    // Still dead: the notice is sent again, without a cause, since none is kept.
    if (_deaths.contains(body.id)) return void(_area.outbox.to_peer(peer, "player_died", _notice(body, "")));
    const Fall* fall = _falls.find(body.id);
    if (!fall) return;
    _area.outbox.to_peer(peer, "fell",
                         Value::object({{"place", fall->place},
                                        {"inLava", fall->in_lava},
                                        {"leftThings", fall->left_things},
                                        {"agoMs", Clock::wall_ms() - fall->at_unix_ms}}));
    _falls.erase(body.id);
}

// The peer has heard of the fall if its last sign of life came more than a second after it. With a
// fall at 10000, a peer last heard at 10900 may have missed it, while one heard at 11001 has not.
bool Dying::_has_heard(const Peer& peer, const Fall& fall) {
    constexpr std::int64_t UNDER_WAY_MS = 1000;  // what was said before can arrive so late
    const std::int64_t silent_ms = Clock::now_ms() - peer.heard_ms;
    return Clock::wall_ms() - silent_ms > fall.at_unix_ms + UNDER_WAY_MS;
}

// A player who leaves without surely having heard keeps the fall for the next welcome.
void Dying::peer_gone(const Peer& peer) {
    const ComplexItem* body = _area.body_of(peer.account.id);
    const Fall* fall = body ? _falls.find(body->id) : nullptr;
    if (fall && _has_heard(peer, *fall)) _falls.erase(body->id);
}

// Writes the fall only while it is still news: a player who is here and has heard of it needn't be
// told again after a reload.
void Dying::keep_news_of(const ComplexItem& body, RowWriter record) const {
    const Fall* fall = _falls.find(body.id);
    const Peer* driver = _area.channel->driver_of(body.id);
    if (!fall || (driver && _has_heard(*driver, *fall))) return;
    record.add("fell", Value::object({{"at", fall->at_unix_ms},
                                      {"place", fall->place},
                                      {"inLava", fall->in_lava},
                                      {"leftThings", fall->left_things}}));
}

void Dying::unpack(ComplexItem& thing, const Value& record) {
    const Value& fell = record["fell"];
    if (fell.is_object())
        _falls.set(thing.id,
                   {int_of(fell, "at"), text_of(fell, "place"), flag_of(fell, "inLava"), flag_of(fell, "leftThings")});
}

void Dying::bag_is_spilled(const EntityId& body, const std::string& death, bool left_things) {
    Death* known = _deaths.find(body);
    // The answer can come late, when the body has woken or even died again; the id of the death
    // tells them apart.
    if (!known || known->id != death) return;
    known->spilled = true;
    if (Fall* fall = _falls.find(body)) fall->left_things = left_things;
}

void Dying::advance() {
    const std::int64_t now_ms = Clock::now_ms();
    for (const auto& [id, death] : _deaths) {
        // Whoever is in _deaths must still be an entity of the area, as the result of find() is
        // used unchecked.
        ComplexItem& body = *_area.find(id);
        const std::int64_t waited_ms = now_ms - death.at_ms;
        // Waking waits for the bag and for a carry request under way, so that neither is cut off,
        // but no longer than HOME_WAIT_MAX_MS in case an answer never comes.
        const bool is_settled = death.spilled && !_area.carry_requests->is_waiting(body.account_id);
        if (waited_ms < (is_settled ? DeathRules::HOME_AFTER_MS : DeathRules::HOME_WAIT_MAX_MS)) continue;
        _deaths.erase(id);
        _area.doings[id].dying = false;
        _area.waking->wake(body);
    }
}
