// Spells that find something and put it into the caster's arms. The director makes it, since all such things are his.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/ordered_map.h"
#include "server/feature.h"
#include "server/spells/cast.h"

class AreaServer;
struct Question;

class ArmsCasts final : public Feature {
public:
    explicit ArmsCasts(AreaServer& area);

    Judged judge(const CastWish& wish);
    void carry_out(const PaidSpell& paid, const ArmsCast& cast);

    bool is_waiting(const AccountId& account) const;  // for what fills the arms
    void sweep();
    std::vector<Value> receipts() const;  // for what is not found yet

    void came_in(const Peer& peer, ComplexItem& body, const JoinGrant* grant) override;

private:
    struct Find {
        PaidSpell paid;
        std::string cast_id;
        std::int64_t asked_ms = 0;
        int tries = 1;
        bool is_awaited = true;                    // else the caster waits no longer
        std::vector<std::string> brought_in = {};  // what the caster's grants have named since
    };
    std::optional<Refusal> _refusal(const ComplexItem& body) const;
    void _finish(const Question* question, const Value& answer);
    void _announce(const Find& find, const std::string& kind);

    AreaServer& _area;
    OrderedMap<std::string, Find> _finds;  // by question
};
