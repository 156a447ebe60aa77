// Casts, their shots on the way, and what happens where they land.
#pragma once

#include <deque>
#include <map>
#include <string>
#include <utility>

#include "client/spells/spell_air.h"
#include "core/value.h"
#include "scene/handle.h"

class FlyingShot;

class CastEffects {
public:
    explicit CastEffects(SpellAir& air) : _air(air) {}

    // As the area tells it.
    void cast(const Value& payload);
    void land(const Value& payload);

private:
    using ShotKey = std::pair<std::string, int>;  // its cast, and its number

    struct Cast {
        const Value& told;
        const SpellLook& look;
        EntityNode* caster;
        glm::vec3 feet;
    };
    void _set_out(const Cast& cast);
    void _send(const Cast& cast, const Value& shot);

    struct Landing {
        const SpellLook& look;
        std::string spell;
        EntityId caster;
        glm::vec3 at;
        Value hits;
        bool flew = false;
    };
    void _show(const Landing& landing);
    void _light_up(const glm::vec3& ground, const SpellLook& look);
    glm::vec3 _impact(const Landing& landing, const EntityNode* caster) const;
    void _fly_back(const Landing& landing, const EntityNode& from, EntityNode& to, const Value& hit);

    // A disguise has looks of its own.
    void _cast_disguise(const Cast& cast);
    void _land_disguise(const Value& hits, const glm::vec3& centre);
    void _arrive(EntityNode* caster);

    EntityId _caster_of(const std::string& cast) const;

    SpellAir& _air;
    Handle<AreaView> _seen_in;                              // casts are counted anew in each area
    std::deque<std::pair<std::string, EntityId>> _casters;  // of the last casts
    std::map<ShotKey, Handle<FlyingShot>> _shots;
};
