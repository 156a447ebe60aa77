// The elements that lie on the ground. Nobody else lays or lifts one.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/ordered_map.h"
#include "core/value.h"
#include "rules/world/cell.h"
#include "server/feature.h"

class AreaServer;
class JsonWriter;

struct GroundItem {
    std::string id;
    int kw = 0;
    AccountId of = {};  // out of whose bag it fell
};

class GroundItems final : public Feature {
public:
    explicit GroundItems(AreaServer& area) : _area(area) {}

    // How it comes to lie there, as players see it.
    struct Way {
        std::optional<Cell> thrown_from;
        bool fell = false;
    };
    // Everybody hears of it; caps are the caller's.
    std::string lay(const Cell& cell, int kw, const Way& way, const AccountId& of = {});
    void place(const Cell& cell, int kw, int count);  // by the area's makers: nobody is there yet
    std::vector<GroundItem> clear();                  // gives all that lay there

    // The whole pile; everybody hears of it. Whoever took it may have claimed a reward; "" for nobody.
    std::vector<GroundItem> lift(const Cell& cell, const EntityId& by = {});
    // Only these elements, and so many at most.
    std::vector<GroundItem> lift_some(const Cell& cell, const EntityId& by, const std::vector<int>& kws,
                                      std::size_t most);

    // Something stands on these cells now: what lay there lies beside it.
    void make_way(const std::vector<Cell>& cells);

    const std::vector<GroundItem>& at(const Cell& cell) const;
    int total() const { return _total; }
    // There are caps on what may come by itself. What fell out of a bag doesn't count for them.
    int count_of(int kw) const;
    int count_at(const Cell& cell, int kw) const;
    bool is_full() const;
    bool may_appear(int kw) const;
    const OrderedMap<Cell, std::vector<GroundItem>>& piles() const { return _piles; }
    Value wire() const;  // one row for each item
    void write(JsonWriter& rows) const;

    void hydrate(const Value& saved);

    void add_to_area(RowWriter& area) const override;
    void save(Value& state) const override;

private:
    static Value _row(const Cell& cell, const GroundItem& item);
    void _add(const Cell& cell, GroundItem item);
    void _count(const Cell& cell, const GroundItem& item, int more);

    AreaServer& _area;
    OrderedMap<Cell, std::vector<GroundItem>> _piles;
    std::unordered_map<int, int> _by_kw;
    int _total = 0;
    int _out_of_bags = 0;
    std::int64_t _last_number = 0;  // used in an id
};
