// Fireflies and wisps: they gather about a player who sees night, for him alone, until he catches them or walks away.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "core/ordered_map.h"
#include "core/random.h"
#include "core/value.h"
#include "rules/sky/sky_rules.h"
#include "server/feature.h"

class AreaServer;

class NightLights final : public Feature {
public:
    explicit NightLights(AreaServer& area);

    bool step(bool is_night, std::int64_t now_ms);  // whether anybody watches
    void catch_at(const ComplexItem& body);         // whatever hovers where it has arrived

    void add_to_welcome(const ComplexItem& body, RowWriter& welcome) const override;
    void peer_gone(const Peer& peer) override;

private:
    using Kind = SkyRules::LightKind;
    struct Light {
        std::string id;
        Kind kind = Kind::FIREFLY;
        Cell cell;
    };
    // Players' programs tell once that they see night: it holds as long as the connection.
    struct Watcher {
        std::vector<Light> lights;
        std::array<std::int64_t, 2> due_ms{};  // the next of each kind

        std::vector<Cell> taken(const Cell& player) const;  // where no light can go
    };

    void _hear_seen(const Peer& peer, bool sees_night);
    const ComplexItem* _present_body(const Peer& peer) const;
    bool _move(Watcher& watcher, const Cell& player);
    bool _gather(Watcher& watcher, const Cell& player, std::int64_t now_ms);
    void _tell(Peer& peer, const Watcher& watcher, const std::vector<std::string>& caught = {});

    AreaServer& _area;
    Random _random = Random::from_entropy();
    OrderedMap<PeerId, Watcher> _watchers;
    std::int64_t _last_number = 0;  // used in an id
};
