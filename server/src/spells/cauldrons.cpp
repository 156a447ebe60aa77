#include "server/spells/cauldrons.h"

#include <utility>
#include <vector>

#include "core/clock.h"
#include "core/log.h"
#include "rules/homes/house_rules.h"
#include "rules/things/carry_rules.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/homes/land_casts.h"
#include "server/spells/brew_results.h"
#include "server/spells/making_room.h"
#include "server/spells/payments.h"
#include "server/things/floats.h"

namespace {

Value refused(const Refusal& refusal) {
    return Value::object({{"ok", false}, {"reason", refusal.reason}, {"message", refusal.message}});
}

// What must be at hand for the spell that this toss completes.
std::vector<int> catalysts_of(BrewRules::Tosses tosses, int kw) {
    tosses.push_back(kw);
    return Spells::spell_of(BrewRules::read(tosses).spell_id).catalysts;
}

}  // namespace

Cauldrons::Cauldrons(AreaServer& area) : _area(area) {
    area.from_players.on("cauldron_open", [this](Peer& peer, const Value&) { _handle_open(peer); });
    area.from_players.on("cauldron_drop", [this](Peer& peer, const Value& payload) { _handle_drop(peer, payload); });
    area.from_players.on("cauldron_close", [this](Peer& peer, const Value&) { _handle_close(peer); });
}

std::optional<Refusal> Cauldrons::_refusal(const Peer& peer, const ComplexItem& body) const {
    if (HouseRules::is_visitor(_area.config.home_of, body.account_id))
        return Refusal{"VISITOR", std::string(HouseRules::VISITOR_MESSAGE)};
    if (_area.floats->swims(body)) return Refusal::swimming();
    if (!peer.account.may("cauldron")) return Refusal{"NO_CAULDRON", "You don't have a cauldron yet"};
    if (!body.is_alive()) return Refusal{"DEAD", "Not now"};
    if (is_frozen(_area.doing(body.id).statuses, Clock::now_ms()))
        return Refusal{"FROZEN", "You're frozen — you can't brew"};
    return std::nullopt;
}

void Cauldrons::_handle_open(Peer& peer) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    const auto refuse = [&](const Refusal& refusal) {
        _area.outbox.to_peer(peer, "cauldron_opened", refused(refusal));
    };
    if (const auto refusal = _refusal(peer, *body)) return refuse(*refusal);
    if (const EntityId own = _own_of(body->id); !own.empty()) return _tell_opened(peer, own);
    const Cell cell = CarryRules::block_in_front(body->grid_position, _area.doing(body->id).facing, {1, 1});
    if (!_has_room(cell, body->account_id)) return refuse({"NO_ROOM", "No room for the cauldron here"});

    ComplexItem cauldron = ComplexItem::thing(_area.free_id(KIND), cell, std::string(KIND));
    cauldron.owner_account_id = body->account_id;
    const EntityId id = _area.add(std::move(cauldron)).id;
    _brews.set(id, {.tosses = {}, .brewer = {}, .owner = body->id, .opener = peer.id});
    Log::line("[world %s] %s put a cauldron down at %d,%d", _area.settings.area_id, body->id, cell.x, cell.y);
    _tell_opened(peer, id);
}

bool Cauldrons::_has_room(const Cell& cell, const AccountId& brewer) const {
    const MakingRules::Place place = MakingRoom::around(_area, cell.layer, brewer);
    return MakingRules::will_do(place, "", cell) &&
           !CarryRules::blocks_a_way(_area.grid, cell, place.ways_in, place.portals) &&
           !MakingRules::bars_a_door(place, {cell});
}

void Cauldrons::_tell_opened(Peer& peer, const EntityId& cauldron) {
    const Cell& cell = _area.find(cauldron)->grid_position;
    _area.outbox.to_peer(peer, "cauldron_opened",
                         Value::object({{"ok", true},
                                        {"entityId", cauldron},
                                        {"x", cell.x},
                                        {"y", cell.y},
                                        {"layer", cell.layer},
                                        {"n", _brews[cauldron].tosses.size()}}));
}

void Cauldrons::_handle_drop(Peer& peer, const Value& payload) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    const int kw = int_of<int>(payload, "kw");
    if (!GroundTypes::is_kw(kw))
        return _area.outbox.refuse(peer, "BAD_PAYLOAD", "cauldron_drop needs a kw from 1 to 64");
    const auto refuse = [&](const Refusal& refusal) { _refuse_toss(body->id, kw, refusal); };

    const EntityId own = _own_of(body->id);
    if (own.empty()) return refuse({"NOT_OPEN", "Your cauldron isn't out"});
    if (_area.floats->swims(*body)) return refuse(Refusal::swimming());
    if (_area.payments->is_waiting(body->account_id) || !takes_more(own)) return refuse({"BUSY", "Just a moment"});
    if (_area.settings.standalone()) return refuse({"NOT_HERE", "Nobody to spend the ingredients with"});

    Price price{.elements = {kw}, .reason = KIND, .too_dear = "You don't have that"};
    if (!LandCasts::are_free(_area, *body)) price.catalysts = catalysts_of(_brews[own].tosses, kw);
    _area.payments->ask(
        *body, price,
        [this, who = body->id, own, kw](const Payments::Receipt& receipt, const std::optional<Refusal>& why) {
            if (why) return _refuse_toss(who, kw, *why);
            const ComplexItem* brewer = _area.find(who);
            if (!brewer || _own_of(who) != own) return;
            _brews[own].receipts.push_back(receipt);
            toss(*brewer, own, kw);
        });
}

void Cauldrons::_refuse_toss(const EntityId& brewer, int kw, const Refusal& refusal) {
    Value result = refused(refusal);
    result.set("kw", kw);
    _area.outbox.to_driver_of(brewer, "cauldron_drop_result", result);
}

std::vector<Value> Cauldrons::receipts() const {
    std::vector<Value> receipts;
    for (const auto& [id, brew] : _brews) receipts.insert(receipts.end(), brew.receipts.begin(), brew.receipts.end());
    return receipts;
}

bool Cauldrons::is_put_up(const EntityId& cauldron) const {
    const Brew* brew = _brews.find(cauldron);
    return brew && !brew->owner.empty();
}

bool Cauldrons::takes_more(const EntityId& cauldron) const {
    const Brew* brew = _brews.find(cauldron);
    return !brew || brew->settles_ms == 0;
}

void Cauldrons::toss(const ComplexItem& brewer, const EntityId& cauldron, int kw) {
    Brew& brew = _brews[cauldron];
    brew.tosses.push_back(kw);
    brew.brewer = brewer.id;
    Value told = Value::object({{"cauldronId", cauldron}, {"by", brewer.id}, {"kw", kw}, {"n", brew.tosses.size()}});
    if (const auto puff = BrewRules::puff_of(brew.tosses); puff && brew.tosses.size() == BrewRules::PUFF_AT)
        told.set("puff",
                 Value::object({{"category", puff->category}, {"puff", puff->puff}, {"a", puff->a}, {"b", puff->b}}));
    _area.outbox.to_all("cauldron_dropped", told);
    if (BrewRules::read(brew.tosses).is_done()) brew.settles_ms = Clock::now_ms() + SETTLE_MS;
}

EntityId Cauldrons::_own_of(const EntityId& owner) const {
    for (const auto& [id, brew] : _brews)
        if (brew.owner == owner) return id;
    return {};
}

void Cauldrons::_handle_close(Peer& peer) {
    if (!_area.body_of(peer)) return;
    if (!_own_of(peer.body).empty()) return close_for(peer.body, "closed");
    _area.outbox.to_peer(peer, "cauldron_closed", Value::object({{"reason", "closed"}, {"lost", 0}}));
}

void Cauldrons::close_for(const EntityId& owner, std::string_view reason) {
    const EntityId own = _own_of(owner);
    if (own.empty() || _area.is_sealed()) return;  // whoever is sent away at the end has what lies in there back
    _tell_closed(_brews[own], reason);
    _brews.erase(own);
    _area.remove(own);
}

void Cauldrons::_tell_closed(const Brew& brew, std::string_view reason) {
    const std::size_t lost = brew.tosses.size();
    if (Peer* peer = _area.channel->peers.find(brew.opener))
        _area.outbox.to_peer(*peer, "cauldron_closed", Value::object({{"reason", reason}, {"lost", lost}}));
    Log::line("[world %s] %s's cauldron put away (%s, %d lost)", _area.settings.area_id, brew.owner, reason, lost);
}

void Cauldrons::entity_gone(const ComplexItem& thing) {
    if (!thing.account_id.empty()) return close_for(thing.id, "left");
    if (is_put_up(thing.id)) _tell_closed(_brews[thing.id], "away");
}

void Cauldrons::peer_gone(const Peer& peer) {
    for (const auto& [id, brew] : _brews)
        if (brew.opener == peer.id) close_for(brew.owner, "left");
}

void Cauldrons::tick() {
    for (const auto& [id, brew] : _brews)
        if (is_put_up(id) && _is_left_alone(id, brew.owner)) close_for(brew.owner, "away");
    for (const auto& [id, brew] : _brews)
        if (brew.settles_ms > 0 && Clock::now_ms() >= brew.settles_ms) _settle(id);
}

bool Cauldrons::_is_left_alone(const EntityId& cauldron, const EntityId& owner) const {
    const Cell& cell = _area.find(cauldron)->grid_position;
    const ComplexItem* body = _area.find(owner);
    return !body || body->grid_position.layer != cell.layer || chebyshev(body->grid_position, cell) > 1 ||
           _area.floats->swims(*body);
}

// A cauldron that stays takes more again.
void Cauldrons::_settle(const EntityId& cauldron) {
    const Cell cell = _area.find(cauldron)->grid_position;
    const Brew brew = std::exchange(_brews[cauldron], {});
    const bool is_own = !brew.owner.empty();
    if (is_own) _area.remove(cauldron);

    const BrewResults::Outcome outcome = _area.brew_results->of(brew, cauldron, cell);
    _area.outbox.to_all("brew_result", outcome.told);
    if (Peer* peer = is_own ? _area.channel->peers.find(brew.opener) : nullptr)
        _area.outbox.to_peer(*peer, "cauldron_closed", Value::object({{"reason", "done"}, {"lost", 0}}));
    outcome.effect();
}
