/*
 * Keeps the last row of placed objects and towers, so that a newcomer gets the list from memory
 * and the others hear just the differences. In a broadcast, see is called for what stands, and
 * then tell_changes takes the pages that were not seen as gone. A reader whose send failed is
 * caught up later with the full list and the collected removals.
 */
#include "server/view/placed_book.h"

#include <algorithm>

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

std::string PlacedBook::for_hello(Peer& reader) {
    // The first reader has the pages written, and they serve until put_away. The full list also
    // settles whatever this reader had missed.
    if (!_kept) _write_anew();
    _kept = true;
    reader.missed_changes = false;
    return "[" + _rows() + "]";
}

void PlacedBook::_write_anew() {
    put_away();
    const std::int64_t now_unix_ms = Clock::wall_ms();
    for (const auto& [id, thing] : _area.entities) {
        if (!holds(thing)) continue;
        std::string row;
        const EntityRows::Written written = EntityRows::write(_area, thing, now_unix_ms, row);
        _pages.set(id, {row, written.steady.value_or(row), _broadcast});
    }
}

// Joined by commas. What runs down by itself is told as it stands now.
std::string PlacedBook::_rows() const {
    std::string rows;
    const std::int64_t now_unix_ms = Clock::wall_ms();
    for (const auto& [id, page] : _pages) {
        if (!rows.empty()) rows += ',';
        const ComplexItem* thing = page.row == page.steady ? nullptr : _area.find(id);
        if (thing)
            EntityRows::write(_area, *thing, now_unix_ms, rows);
        else
            rows += page.row;
    }
    return rows;
}

void PlacedBook::put_away() {
    _kept = false;
    _pages.clear();
    _killed.clear();
    _changed.clear();
    _missed = Value::array();
}

void PlacedBook::see(const EntityId& id, std::string_view row, std::string_view steady) {
    Page* page = _pages.find(id);
    const bool is_new = !page;
    if (is_new) page = &_pages[id];
    // Marked before the early return: an unchanged row must still count as standing, or
    // tell_changes would take it as gone.
    page->seen = _broadcast;
    // A row in which nothing but a countdown moved is equal here, so it is not sent again.
    if (!is_new && page->steady == steady) return;
    page->row = row;
    page->steady = steady;
    if (!_changed.empty()) _changed += ',';
    _changed += row;
}

void PlacedBook::tell_changes(const std::vector<Peer*>& readers) {
    _kept = true;
    Value gone = Value::array(), died = Value::array();
    for (const auto& [id, page] : _pages) {
        if (page.seen == _broadcast) continue;
        gone.push(id);
        // Kept beyond this broadcast until all readers are up to date, because one that is behind
        // needs the earlier removals too.
        _missed.push(id);
        if (_killed.contains(id)) died.push(id);
        _pages.erase(id);
    }
    const std::vector<SharedText> changes = _changes(gone, died, _changed);
    std::vector<SharedText> everything;
    bool all_know = true;
    for (Peer* reader : readers) {
        // Built when the first reader that is behind needs it, then shared. Deaths are left out,
        // so it hears of old removals without them.
        if (reader->missed_changes && everything.empty()) everything = _changes(_missed, Value::array(), _rows());
        reader->missed_changes = !_tell(*reader, reader->missed_changes ? everything : changes);
        all_know = all_know && !reader->missed_changes;
    }
    if (all_know) _missed = Value::array();
    _killed.clear();
    _changed.clear();
    // With the new number all pages count as unseen until see marks them again.
    ++_broadcast;
}

std::vector<SharedText> PlacedBook::_changes(const Value& gone, const Value& died, std::string_view rows) {
    std::vector<SharedText> changes;
    if (gone.size() > 0)
        changes.push_back(
            _area.outbox.frame("placed_removed", Json::write(Value::object({{"entityIds", gone}, {"died", died}}))));
    if (!rows.empty())
        changes.push_back(_area.outbox.frame("placed_spawned", "{\"entities\":[" + std::string(rows) + "]}"));
    return changes;
}

bool PlacedBook::_tell(Peer& reader, const std::vector<SharedText>& changes) {
    // Stops at the first send that fails, which leaves the reader marked as behind. An empty list
    // counts as told.
    return std::ranges::all_of(changes, [&](const SharedText& change) { return _area.outbox.send(reader, change); });
}

void PlacedBook::note_killed(const ComplexItem& thing) {
    if (holds(thing)) {
        // The death goes out with the removal in the next tell_changes, which then forgets the
        // note.
        if (_kept) _killed.insert(thing.id);
        return;
    }
    for (auto& [id, peer] : _area.channel->peers)
        if (peer.is_bound() && peer.takes_placed_apart)
            _area.outbox.to_peer(peer, "entity_died", Value::object({{"entityId", thing.id}}));
}
