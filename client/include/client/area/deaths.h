// Who dies, who rises again, and how the player feels it.
#pragma once

#include <cstdint>
#include <string>

#include "client/client_feature.h"
#include "core/signal.h"
#include "core/task.h"
#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"
#include "scene/handle.h"
#include "scene/space.h"

class ClientMain;
class HurtFx;
class PersonNode;

class Deaths final : public ClientFeature {
public:
    explicit Deaths(ClientMain& client);

    Signal<bool> local_died;  // whether it was in lava
    // While the line was silent: where, whether in lava, and whether things still lie there.
    Signal<const std::string&, bool, bool> fell_unheard;
    Signal<bool> local_revived;  // whether the body gets up
    Signal<bool> local_hurt;     // whether one hit has followed another

    void arrive();                                                         // nobody comes in dead
    void find_dead(PersonNode& body, const Cell& cell, Way facing) const;  // who died before anybody here saw it
    void area_forgotten() override;

private:
    void _handle_died(const Value& payload);
    void _handle_revived(const Value& payload);
    void _hear_of_fall(const Value& payload);
    void _fall(PersonNode& body, const Cell& cell, bool in_lava) const;
    void _put(const EntityId& id, const Cell& cell, int slot, bool rises) const;
    float _lie_lift(const Cell& cell) const;
    glm::vec3 _fallen_middle(const PersonNode& body, const Cell& cell) const;
    void _feel(int hp, int hp_max);
    Task<> _wake();
    Task<> _brighten();

    ClientMain& _client;
    std::int64_t _died_unix_ms = 0;  // the last time that the player knows of; other clocks stand while a laptop sleeps
    Handle<HurtFx> _hurt_fx;
    TaskOwner _tasks;
};
