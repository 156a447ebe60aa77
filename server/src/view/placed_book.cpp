#include "server/view/placed_book.h"

#include "core/clock.h"
#include "core/json.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/view/entity_rows.h"

bool PlacedBook::holds(const ComplexItem& thing) {
    if (!thing.account_id.empty()) return false;
    const Family family = Kinds::row(thing.kind).family;
    return family == Family::OBJECT || family == Family::TOWER;
}

Value PlacedBook::for_hello() {
    if (!_kept) _write_anew();
    _kept = true;
    Value rows = Value::array();
    const std::int64_t now_unix_ms = Clock::wall_ms();
    for (const auto& [id, page] : _pages) {
        std::string row = page.row;
        const ComplexItem* thing = page.counts_down ? _area.find(id) : nullptr;
        if (thing) {
            row.clear();
            EntityRows::write(_area, *thing, now_unix_ms, row);
        }
        if (auto value = Json::read(row)) rows.push(std::move(*value));
    }
    return rows;
}

void PlacedBook::_write_anew() {
    put_away();
    const std::int64_t now_unix_ms = Clock::wall_ms();
    for (const auto& [id, thing] : _area.entities) {
        if (!holds(thing)) continue;
        std::string row;
        const bool counts_down = EntityRows::write(_area, thing, now_unix_ms, row).counts_down;
        _pages.set(id, {std::move(row), counts_down, _broadcast});
    }
}

void PlacedBook::put_away() {
    _kept = false;
    _pages.clear();
    _killed.clear();
    _changed.clear();
}

void PlacedBook::see(const EntityId& id, std::string_view row, bool counts_down) {
    Page* page = _pages.find(id);
    const bool is_new = !page;
    if (is_new) page = &_pages[id];
    page->seen = _broadcast;
    page->counts_down = counts_down;
    if (!is_new && page->row == row) return;
    page->row = row;
    if (!is_new && counts_down) return;
    if (!_changed.empty()) _changed += ',';
    _changed += row;
}

void PlacedBook::tell_changes(const std::vector<Peer*>& readers) {
    _kept = true;
    Value gone = Value::array(), died = Value::array();
    for (const auto& [id, page] : _pages) {
        if (page.seen == _broadcast) continue;
        gone.push(id);
        if (_killed.contains(id)) died.push(id);
        _pages.erase(id);
    }
    if (gone.size() > 0)
        _send(readers, "placed_removed", Json::write(Value::object({{"entityIds", gone}, {"died", died}})));
    if (!_changed.empty()) _send(readers, "placed_spawned", "{\"entities\":[" + _changed + "]}");
    _killed.clear();
    _changed.clear();
    ++_broadcast;
}

void PlacedBook::_send(const std::vector<Peer*>& readers, std::string_view type, std::string_view payload) {
    const SharedText frame = _area.outbox.frame(type, payload);
    for (Peer* reader : readers) _area.outbox.send(*reader, frame);
}

void PlacedBook::note_killed(const ComplexItem& thing) {
    if (holds(thing)) {
        if (_kept) _killed.insert(thing.id);
        return;
    }
    for (auto& [id, peer] : _area.channel->peers)
        if (peer.is_bound() && peer.takes_placed_apart)
            _area.outbox.to_peer(peer, "entity_died", Value::object({{"entityId", thing.id}}));
}
