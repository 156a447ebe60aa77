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

    Value for_hello();  // all its rows; from now on the book is kept

    // A broadcast shows it every placed thing's row, and then has it tell the readers what is new.
    void see(const EntityId& id, std::string_view row, bool counts_down);
    void tell_changes(const std::vector<Peer*>& readers);
    void put_away();  // nobody reads it

    // Told by whoever kills it, before it leaves.
    void note_killed(const ComplexItem& thing);

private:
    struct Page {
        std::string row;
        bool counts_down = false;
        std::int64_t seen = 0;  // in which broadcast
    };
    void _write_anew();
    void _send(const std::vector<Peer*>& readers, std::string_view type, std::string_view payload);

    AreaServer& _area;
    OrderedMap<EntityId, Page> _pages;
    bool _kept = false;
    std::int64_t _broadcast = 1;
    std::string _changed;  // rows joined by commas
    std::unordered_set<EntityId> _killed;
};
