/*
 * Remembers, per account, the one carryable that account holds, by id and kind. Entries change
 * through fill, which takes news from the director and the grant a player joins with, and through
 * empty, which hands the thing to its caller. Readers ask held_by for the thing itself, or
 * kind_in, which also counts a held creature.
 */
#include "server/things/arms.h"

#include <algorithm>
#include <utility>

#include "server/area_server.h"
#include "server/door/join_desk.h"
#include "server/things/carry_requests.h"
#include "server/things/carry_result.h"
#include "server/things/carryables.h"
#include "server/things/floats.h"
#include "server/things/held_creatures.h"

std::optional<Carried> Carried::read(const Value& value) {
    const std::string& id = text_of(value, "id");
    // Without an id there is nothing to hold; fill takes the nullopt as empty hands.
    if (id.empty()) return std::nullopt;
    return Carried{id, text_of(value, "kind")};
}

Arms::Arms(AreaServer& area) : _area(area) {
    area.from_director.on("carry_update", [this](const Value& payload) { hear(payload); });
}

void Arms::hear(const Value& news) {
    fill(text_of(news, "accountId"), news["carrying"]);
    // Only a gift is told to the driver; emptied hands change the map silently.
    if (news["carrying"].is_object())
        CarryResult::tell(_area, text_of(news, "entityId"), "given", text_of(news["carrying"], "kind"));
}

const Carried* Arms::held_by(const AccountId& account) const {
    const auto held = _held.find(account);
    return held == _held.end() ? nullptr : &held->second;
}

std::optional<std::string_view> Arms::kind_in(const ComplexItem& body) const {
    if (const Carried* thing = held_by(body.account_id)) return thing->kind;
    if (const ComplexItem* creature = _area.held_creatures->held_by(body.account_id)) return creature->kind;
    return std::nullopt;
}

void Arms::fill(const AccountId& account, const Value& record) {
    if (account.empty()) return;
    std::optional<Carried> thing = Carried::read(record);
    if (!thing) return void(_held.erase(account));
    // Carried keeps just id and kind, so maker, label and colour must go to Carryables here or
    // they are lost.
    _area.carryables->note(record);
    _held[account] = std::move(*thing);
}

std::optional<Carried> Arms::empty(const AccountId& account) {
    auto held = _held.extract(account);
    if (!held) return std::nullopt;
    return std::move(held.mapped());
}

// An older grant can name what was put down, lost or given to somebody else since.
void Arms::came_in(const Peer& /*peer*/, ComplexItem& body, const JoinGrant* grant) {
    if (!grant) return;
    const std::string& carried = text_of(grant->carrying, "id");
    // A thing counts as elsewhere when it stands, floats, is being put down or burned, or is held
    // by another account present here. A waiting pick-up doesn't count.
    const bool is_elsewhere = _area.carryables->standing(Carryables::thing_of(carried)) ||
                              !_area.floats->float_of(carried).empty() || _area.carry_requests->puts_away(carried) ||
                              std::ranges::any_of(_held, [&](const auto& held) {
                                  // An account whose body has left keeps no claim on the thing.
                                  const bool is_another = held.first != body.account_id && _area.body_of(held.first);
                                  return is_another && held.second.id == carried;
                              });
    fill(body.account_id, is_elsewhere ? Value() : grant->carrying);
}
