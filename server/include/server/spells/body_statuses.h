// What lies on bodies for a while, as time goes on: given, worn out, told to players, and taken through doors.
#pragma once

#include <cstdint>
#include <limits>
#include <string_view>

#include "core/value.h"
#include "rules/spells/statuses.h"
#include "server/feature.h"
#include "server/names.h"

class AreaServer;

class BodyStatuses final : public Feature {
public:
    static constexpr std::int64_t LONGEST_CARRIED_MS = 600'000;  // through a door

    explicit BodyStatuses(AreaServer& area) : _area(area) {}

    struct Gift {
        std::string_view id;
        std::int64_t ms = 0;
        double amount = 0;
        Value data = {};
    };
    void give(ComplexItem& body, const Gift& gift);  // in place of one with its id
    void end(ComplexItem& body, std::string_view id);
    void end_all(ComplexItem& body);
    void take_back(ComplexItem& body, Statuses held);  // that left the area with it
    int soak(ComplexItem& body, int damage);           // what its shield takes of it
    void expire(std::int64_t now_ms);

    void add_to_row(const ComplexItem& thing, WireRow& row) const override;
    void pack(const ComplexItem& thing, Value& record) override;
    void unpack(ComplexItem& thing, const Value& record) override;

private:
    static constexpr std::int64_t NEVER = std::numeric_limits<std::int64_t>::max();

    AreaServer& _area;
    std::int64_t _next_end_ms = NEVER;  // none ends before
};
