// Where players come in: join grants, hello, and the body that each is given.
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/random.h"
#include "core/value.h"
#include "server/cadence.h"
#include "server/feature.h"

class AreaServer;
class JsonWriter;

// The director's word that an account may come in. Good for one hello.
struct JoinGrant {
    AccountId account_id;
    std::string display_name;
    std::string character_seed;
    Value appearance;
    EntityId entity_id;  // the body's id in every area; empty when this one may choose
    double expires_at_ms = 0;
    Value spells;
    Value spell_fills;
    Value unlocks;
    Value hidden_portals;
    std::string form;
    Value carrying;
    bool first_visit = false;  // to this area

    static JoinGrant read(const Value& payload);
};

class JoinDesk final : public Feature {
public:
    explicit JoinDesk(AreaServer& area);

    void tick(std::int64_t elapsed_us);
    void take_back_grants(const AccountId& account);
    bool keeps_awake() const override { return !_grants.empty(); }

private:
    struct Waiting {
        PeerId peer;
        Value hello;
    };
    void _register_grant(const Value& payload);
    void _sweep_grants();
    void _handle_hello(Peer& peer, const Value& hello);
    bool _has_time() const;  // for one more in this tick
    void _let_in(Peer& peer, const Value& hello);
    void _bind(Peer& peer, const Value& hello);
    std::optional<JoinGrant> _admit(Peer& peer, const Value& hello);
    void _refuse(Peer& peer, std::string_view message);
    ComplexItem* _own_body(const JoinGrant& grant);
    ComplexItem& _new_body(const JoinGrant& grant);
    void _take_over(Peer& peer, const ComplexItem& body);
    void _welcome(Peer& peer, const ComplexItem& body, const Value& hello);
    void _write_welcome(Peer& peer, const ComplexItem& body, const Value& hello, JsonWriter& json);
    std::shared_ptr<std::string> _room_for_welcome();
    void _settle(ComplexItem& body, bool is_new);

    AreaServer& _area;
    std::unordered_map<std::string, JoinGrant> _grants;
    std::deque<Waiting> _waiting;                         // first come, first served
    int _let_in_now = 0;                                  // in this tick
    std::int64_t _spent_us = 0;                           // on them
    std::vector<std::shared_ptr<std::string>> _welcomes;  // once they have left, their room is written in again
    Cadence _sweep{5'000'000};
    Random _random = Random::from_entropy();
};
