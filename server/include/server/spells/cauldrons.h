// Cauldrons: players put one up before them and pay for what they toss in, villagers brew in those that stand.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/world/cell.h"
#include "server/entity_table.h"
#include "server/feature.h"
#include "server/spells/brew.h"
#include "server/spells/refusal.h"

class AreaServer;

class Cauldrons final : public Feature {
public:
    static constexpr std::string_view KIND = "cauldron";
    static constexpr std::int64_t SETTLE_MS = 700;

    explicit Cauldrons(AreaServer& area);

    bool is_put_up(const EntityId& cauldron) const;  // by a player, who puts it away again
    bool takes_more(const EntityId& cauldron) const;
    void toss(const ComplexItem& brewer, const EntityId& cauldron, int kw);
    void close_for(const EntityId& owner, std::string_view reason);
    void tick();
    std::vector<Value> receipts() const;  // for all that lies in them

    void entity_gone(const ComplexItem& thing) override;
    void peer_gone(const Peer& peer) override;

private:
    void _handle_open(Peer& peer);
    void _handle_drop(Peer& peer, const Value& payload);
    void _handle_close(Peer& peer);
    std::optional<Refusal> _refusal(const Peer& peer, const ComplexItem& body) const;
    bool _has_room(const Cell& cell, const AccountId& brewer) const;
    void _refuse_toss(const EntityId& brewer, int kw, const Refusal& refusal);
    EntityId _own_of(const EntityId& owner) const;  // empty when none is out
    bool _is_left_alone(const EntityId& cauldron, const EntityId& owner) const;
    void _tell_opened(Peer& peer, const EntityId& cauldron);
    void _tell_closed(const Brew& brew, std::string_view reason);
    void _settle(const EntityId& cauldron);

    AreaServer& _area;
    EntityTable<Brew> _brews{_area};
};
