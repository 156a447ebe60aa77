// At the doors of houses: owners walk in, others knock, and whom an owner lets in may enter once. The director asks the
// owner, in whatever area he is; behind the door it is a way like any other.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/value.h"
#include "rules/world/cell.h"
#include "server/entity_table.h"
#include "server/feature.h"
#include "server/names.h"

class AreaServer;
struct ComplexItem;
struct House;
struct Peer;

class HouseDoors final : public Feature {
public:
    static constexpr std::int64_t PASS_MS = 60'000;

    explicit HouseDoors(AreaServer& area);

    void watch();
    void welcomed(Peer& peer, ComplexItem& body) override;
    void peer_gone(const Peer& peer) override;
    void registered_again() override;

private:
    // Who stands before which door.
    struct Visit {
        ComplexItem& body;
        Cell at;
        const House* house = nullptr;  // nothing while nobody lives there

        bool is_own() const;
    };
    std::optional<Visit> _visit(Peer& peer, const Value& payload, std::string_view type);
    void _enter(const Visit& visit);
    void _knock(const Visit& visit);
    bool _spend_pass(const AccountId& account, const Cell& house);
    void _answer(const Peer& peer, const Value& payload);
    void _announce(const Value& knock);
    void _say_gone(const Value& knock);
    void _relay_result(const Value& payload);
    void _tell_knocker(const EntityId& body, const Cell& house, std::string_view result, const House* of);

    AreaServer& _area;
    struct Pass {
        Cell house;
        std::int64_t until_ms = 0;
    };
    std::unordered_map<AccountId, Pass> _passes;
    std::unordered_map<AccountId, Cell> _knocking;                 // at which house
    EntityTable<std::map<std::string, Value>> _unanswered{_area};  // what owners were asked, by the knock
};
