#include "server/spells/scrolls.h"

#include <algorithm>

#include "rules/homes/house_rules.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/realm/control_link.h"

void Scrolls::hydrate(const Value& saved) {
    _scrolls.clear();
    for (const Value& placement : saved["placements"].items()) {
        const Cell cell{int_of<int>(placement, "x"), int_of<int>(placement, "y"), int_of<int>(placement, "layer")};
        if (text_of(placement, "kind") == "spell" && _area.grid.in_bounds(cell))
            _scrolls.push_back({cell, text_of(placement, "spellId")});
    }
}

void Scrolls::take(const ComplexItem& body) {
    if (_scrolls.empty() || HouseRules::is_visitor(_area.config.home_of, body.account_id)) return;
    const Cell& cell = body.grid_position;
    const auto scroll = std::ranges::find(_scrolls, cell, &Scroll::cell);
    Peer* peer = scroll == _scrolls.end() ? nullptr : _area.channel->driver_of(body.id);
    if (!peer || peer->account.knows(scroll->spell)) return;

    peer->account.learn(scroll->spell);
    _area.outbox.to_peer(*peer, "spell_taken",
                         Value::object({{"spellId", scroll->spell}, {"x", cell.x}, {"y", cell.y}}));
    if (_area.settings.standalone()) return;
    _area.director->ask(
        "spell_grant",
        Value::object({{"accountId", body.account_id}, {"entityId", body.id}, {"spellId", scroll->spell}}));
}

std::vector<Cell> Scrolls::cells() const {
    std::vector<Cell> cells;
    for (const Scroll& scroll : _scrolls) cells.push_back(scroll.cell);
    return cells;
}

Value Scrolls::seen_by(const Peer& peer) const {
    Value rows = Value::array();
    for (const auto& [cell, spell] : _scrolls)
        if (!peer.account.knows(spell))
            rows.push(Value::object({{"x", cell.x}, {"y", cell.y}, {"layer", cell.layer}, {"spellId", spell}}));
    return rows;
}
