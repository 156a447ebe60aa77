/*
 * Takes in the house rows the director sends, opens and closes grid cells to match, and tells the
 * players. A "houses_changed" message runs through _take, which brings _houses and the grid up to
 * date, and its changes then go to _announce. A player who arrives later gets the houses from
 * _houses in the welcome instead.
 */
#include "server/homes/houses.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/log.h"
#include "core/text.h"
#include "rules/wire/row_writer.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/things/ground_items.h"

namespace {

std::string_view light_of(const House& house) { return flag_of(house.owner, "online") ? "online" : "offline"; }

}  // namespace

Houses::Houses(AreaServer& area) : _area(area) {
    // The handler captures this, so the object must stay where it is for as long as the message
    // can arrive.
    area.from_director.on("houses_changed", [this](const Value& payload) { _announce(_take(payload["houses"])); });
}

// A house that closes over players or things moves nothing but what lies there, which would be lost.
HouseRules::Changes Houses::_take(const Value& rows) {
    HouseRules::Changes changes = HouseRules::merge(_houses, rows);
    for (const House& house : changes.houses)
        for (const Cell& cell : HouseRules::reserved_cells(house.at)) _reserved.insert(cell);
    for (const Cell& house : changes.built) {
        // The cells are closed before the items make way, so make_way already meets the grid with
        // the new house on it.
        const std::vector<Cell> closed = HouseRules::closed_cells(_area.grid, house);
        _area.close_cells(closed);
        _area.ground_items->make_way(closed);
    }
    // Uses the same closed_cells rule as building does, so both work from one idea of a house's
    // footprint.
    for (const Cell& house : changes.gone) _area.open_cells(HouseRules::closed_cells(_area.grid, house));
    // A message that only alters standing houses logs nothing here. The first number counts what
    // this message built, not all of _houses.
    if (changes.built.size() + changes.gone.size() > 0)
        Log::line("[world %s] houses: %d now standing, %d gone", _area.settings.area_id, changes.built.size(),
                  changes.gone.size());
    return changes;
}

void Houses::_announce(const HouseRules::Changes& changes) {
    if (changes.houses.empty()) return;
    Value rows = Value::array();
    std::vector<std::string> told, bodies;
    for (const House& house : changes.houses) {
        rows.push(house.wire());
        told.push_back(house.is_owned() ? Text::format("%d,%d %s %s", house.at.x, house.at.y,
                                                       text_of(house.owner, "accountId").substr(0, 8), light_of(house))
                                        : Text::format("%d,%d unowned", house.at.x, house.at.y));
    }
    _area.outbox.to_all("houses", Value::object({{"houses", std::move(rows)}}));
    // The log names bound peers only, while to_all also reaches peers waiting on a transfer.
    for (const auto& [id, peer] : _area.channel->peers)
        if (peer.is_bound()) bodies.push_back(peer.body);
    Log::line("[world %s] houses: %s — told [%s]", _area.settings.area_id, Text::join(told, ", "),
              Text::join(bodies, " "));
}

void Houses::came_in(const Peer& /*peer*/, ComplexItem& body, const JoinGrant* /*grant*/) {
    for (const auto& [at, house] : _houses)
        if (text_of(house.owner, "accountId") == body.account_id)
            Log::line("[world %s] houses: %s arrives seeing their own house %d,%d %s", _area.settings.area_id, body.id,
                      at.x, at.y, light_of(house));
}

// Without houses the welcome has no "houses" field at all, rather than an empty array.
void Houses::add_to_welcome(const ComplexItem& /*body*/, RowWriter& welcome) const {
    if (_houses.empty()) return;
    Value rows = Value::array();
    for (const auto& [at, house] : _houses) rows.push(house.wire());
    welcome.add("houses", rows);
}
