// Things that float on deep water: the cells on which they carry bodies, and how they go under.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "client/client_feature.h"
#include "core/signal.h"
#include "rules/bodies/swim_rules.h"
#include "scene/node.h"
#include "scene/space.h"

class ClientMain;
class ThingNode;
struct Entity;

class Rafts final : public ClientFeature {
public:
    explicit Rafts(ClientMain& client);

    const SwimRules::Decks& decks() const { return _decks; }
    int version() const { return _version; }  // another one whenever a deck came or went

    void take_row(Entity& entity, const Value& row);  // of a thing that floats
    void show(Entity& entity) const;                  // once it has a node
    void sink(Entity& entity);                        // its row is gone: it goes under, and frees itself

    std::optional<float> sinking_deck_at(const Cell& cell) const;  // how high it is still

    Signal<const std::vector<Cell>&> gone_under;  // who stood there drops into the water
    Signal<const glm::vec3&, float, bool>
        ringing;  // a ripple on the water: where, how large, and whether it is the last

    void frame();
    void area_forgotten() override;

private:
    void _refill();
    void _lift(const EntityId& id);

    struct Sinking {
        Handle<Node> thing;
        std::vector<Cell> cells;
        std::int64_t since_ms = 0;
    };

    ClientMain& _client;
    SwimRules::Decks _decks;
    std::vector<Sinking> _sinking;
    int _version = 0;
};
