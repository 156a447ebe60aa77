// The rings where duels are fought: who waits for somebody, who fights whom, and who has won.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/ordered_map.h"
#include "rules/rounds/duel_rules.h"
#include "server/feature.h"
#include "server/spells/side.h"

class AreaServer;

class Arenas final : public Feature {
public:
    using State = DuelRules::State;

    struct Fighter {
        AccountId account;
        EntityId body = {};      // as it came in
        bool has_player = true;  // others are never away
        std::optional<std::int64_t> away_since_ms = {};
    };
    struct Ring {
        State state = State::WAITING;
        std::vector<Fighter> fighters = {};  // in the order in which they came
        AccountId winner = {};               // once it is over; empty when there is none
        bool is_tie = false;
        bool is_told = false;  // to the director
        struct Time {
            std::int64_t ms = 0, unix_ms = 0;
        };
        Time since = {};
        std::optional<Time> ends = {};
    };

    explicit Arenas(AreaServer& area);

    OrderedMap<std::string, Ring> rings;  // by region, as long as somebody is in one

    // Why it may not come in, or nothing: then it stands in that cell and waits, or the duel begins.
    struct Refusal {
        std::string_view reason;
        std::int64_t reopens_unix_ms = 0;
    };
    std::optional<Refusal> commit(ComplexItem& body, const std::string& region, const Cell& cell);

    void tick();
    void has_stepped(const ComplexItem& body);
    void has_died(const ComplexItem& body);

    State state_of(const std::string& region) const;
    bool admits(const std::string& region, const AccountId& account) const;  // it fights there, or has won
    bool holds_still(const ComplexItem& body) const;                         // until its duel begins
    struct Duel {
        std::string region;
        Side foe;
    };
    std::optional<Duel> duel_of(const Side& side) const;  // while they fight
    bool any_duel() const;
    Value wire(const std::string& region) const;

    void welcomed(Peer& peer, ComplexItem& body) override;
    void peer_gone(const Peer& peer) override;
    bool keeps_awake() const override { return !rings.empty(); }

private:
    void _handle_arena_enter(Peer& peer, const Value& payload);
    const Region* _ring_named(const std::string& region) const;
    bool _may_enter(const ComplexItem& body, const Region& region, const Cell& cell) const;
    bool _step_in(ComplexItem& body, const Cell& cell);
    void _admit(const std::string& region, const ComplexItem& body);
    void _tell_versus(const std::string& region, const Ring& ring);

    static void _turn(Ring& ring, State state, std::optional<std::int64_t> lasts_ms);
    bool _is_up(const AccountId& fighter) const;
    bool _is_away(const Fighter& fighter) const;
    const EntityId& _id_of(const Fighter& fighter) const;
    void _look_for_missing(const std::string& region, Ring& ring);
    void _end(const std::string& region, Ring& ring, const AccountId& loser);
    void _tell_result(const std::string& region, Ring& ring);
    void _reset(const std::string& region, Ring& ring);
    void _empty(const std::string& region);
    void _tell(const std::string& region);

    AreaServer& _area;
    OrderedMap<std::string, std::int64_t> _emptied_unix_ms;  // by region
};
