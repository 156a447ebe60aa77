// Placed things, told apart from the rest: a player gets them once as a book, and from then on only their changes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "core/ordered_map.h"
#include "core/value.h"
#include "server/names.h"

class AreaServer;
struct ComplexItem;
struct Peer;

class PlacedBook {
public:
    explicit PlacedBook(AreaServer& area) : _area(area) {}

    static bool holds(const ComplexItem& thing);

    std::string for_hello(Peer& reader);  // all its rows, as a JSON array; from now on the book is kept

    // A broadcast shows it every placed thing's row, and then has it tell the readers what is new. Steady is what stays
    // of a row while nothing happens.
    void see(const EntityId& id, std::string_view row, std::string_view steady);
    void tell_changes(const std::vector<Peer*>& readers);
    void put_away();  // nobody reads it

    // Told by whoever kills it, before it leaves.
    void note_killed(const ComplexItem& thing);

private:
    struct Page {
        std::string row;
        std::string steady;
        std::int64_t seen = 0;  // in which broadcast
    };
    void _write_anew();
    std::string _rows() const;
    // None of either leaves its message out.
    std::vector<SharedText> _changes(const Value& gone, const Value& died, std::string_view rows);
    bool _tell(Peer& reader, const std::vector<SharedText>& changes);

    AreaServer& _area;
    OrderedMap<EntityId, Page> _pages;
    bool _kept = false;
    std::int64_t _broadcast = 1;
    std::string _changed;  // rows joined by commas
    std::unordered_set<EntityId> _killed;
    Value _missed = Value::array();  // ids of what has gone since some reader missed a change
};
