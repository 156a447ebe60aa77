// Chests: who looks into which. The director owns what lies in them, and moves it.
#pragma once

#include <unordered_map>

#include "server/feature.h"

class AreaServer;

class Chests final : public Feature {
public:
    explicit Chests(AreaServer& area);

    void close_for(PeerId peer);

    void add_to_row(const ComplexItem& thing, WireRow& row) const override;
    void entity_gone(const ComplexItem& thing) override;
    void peer_gone(const Peer& peer) override;

private:
    void _handle_chest_open(Peer& peer, const EntityId& chest_id);
    void _relay_contents(const Value& payload);
    void _handle_chest_move(Peer& peer, const Value& payload);
    void _relay_move(const Value& payload);
    void _close(PeerId peer, const EntityId& chest);
    bool _looks_into(PeerId peer, const EntityId& chest) const;

    AreaServer& _area;
    std::unordered_map<EntityId, PeerSet> _viewers;  // of the open ones
};
