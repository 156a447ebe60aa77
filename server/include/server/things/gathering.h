// Elements that players get into their bags by walking: from the ground, and from mud that they wade out of.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "core/random.h"
#include "core/value.h"
#include "rules/world/cell.h"
#include "server/names.h"

class AreaServer;
struct Question;
struct ComplexItem;

class Gathering {
public:
    explicit Gathering(AreaServer& area);

    // All that lies there at once, and what that was: what the bag can't hold comes back with the director's answer.
    std::vector<int> pick_up(const ComplexItem& body);
    // One, or all that lay there under these ids. What the bag can't hold falls to where the body stands, and belongs
    // to whom it did.
    void take(const ComplexItem& body, int kw, const Value& ids = {}, const AccountId& of = {});
    // Now and then some of the mud sticks.
    void wade_out(const ComplexItem& body, const Cell& from);

private:
    void _finish(const Question* question, const Value& payload);
    void _put_back(const Value& payload, const AccountId& of);

    AreaServer& _area;
    Random _random = Random::from_entropy();
    std::unordered_map<AccountId, std::int64_t> _mud_granted_ms;
};
