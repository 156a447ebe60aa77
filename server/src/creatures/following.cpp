#include <string>
#include <vector>

#include "core/clock.h"
#include "creatures/minds.h"
#include "rules/creatures/hunt_rules.h"
#include "rules/creatures/npc_rules.h"
#include "rules/homes/house_rules.h"
#include "rules/rounds/mini_game.h"
#include "server/area_server.h"
#include "server/bodies/bystanders.h"
#include "server/spells/sides.h"
#include "server/spells/targets.h"

namespace {

// Straight to somebody; where that doesn't work, such as below a cliff, along the way round until it is there. It never
// stands in a door, which a large one would bar.
class WayTo {
public:
    explicit WayTo(AreaServer& area) : _area(area) {}
    ~WayTo() { forget(); }
    WayTo(const WayTo&) = delete;
    WayTo& operator=(const WayTo&) = delete;

    void walk(ComplexItem& creature, const ComplexItem& goal) {
        const Way way = _round.empty() ? Way::NONE : _along(creature.grid_position);
        const bool is_free = way != Way::NONE && !_area.grid.is_portal(creature.grid_position + step_of(way));
        const bool walks = is_free ? _area.creatures->step(creature, way)
                                   : _area.creatures->step_toward(creature, goal.grid_position, false);
        if (!walks && _round.empty()) _round = Creatures::road_to(goal.id);
        _keep_up(goal);
    }
    // As long as nobody has looked, one does.
    bool leads_to(const ComplexItem& goal, const Cell& from) {
        if (_round != Creatures::road_to(goal.id)) forget();
        _keep_up(goal);
        return _round.empty() || !_area.flow_fields.is_known(_round) || _along(from) != Way::NONE;
    }
    void forget() {
        if (!_round.empty()) _area.flow_fields.remove_target(_round);
        _round.clear();
    }

private:
    Way _along(const Cell& at) const { return _area.flow_fields.direction_at(_round, at.x, at.y); }
    void _keep_up(const ComplexItem& goal) {
        if (!_round.empty()) _area.flow_fields.set_target(_round, goal.grid_position);
    }

    AreaServer& _area;
    std::string _round;  // a target of the flow fields
};

class Following : public Mind {
public:
    explicit Following(AreaServer& area) : _area(area) {}

    void act(ComplexItem& creature, std::int64_t /*now_ms*/) override {
        const ComplexItem* leader = _leader();
        if (!leader || leader->grid_position.layer != creature.grid_position.layer ||
            !NpcRules::should_follow(creature.grid_position, leader->grid_position,
                                     Kinds::made_row(creature.kind).follow_gap))
            return _to_leader.forget();
        _to_leader.walk(creature, *leader);
    }

protected:
    virtual const ComplexItem* _leader() const = 0;

    AreaServer& _area;

private:
    WayTo _to_leader{_area};
};

class Companion final : public Following {
public:
    Companion(AreaServer& area, EntityId leader) : Following(area), _leads(std::move(leader)) {}

private:
    const ComplexItem* _leader() const override { return _area.find(_leads); }

    const EntityId _leads;
};

class Pet final : public Following {
public:
    Pet(AreaServer& area, AccountId owner) : Following(area), _owner(std::move(owner)) {}

    // Whoever is hostile and near its owner.
    std::optional<ComplexItem*> quarry(const ComplexItem& creature) override {
        const std::int64_t now_ms = Clock::now_ms();
        const int leash = Kinds::made_row(creature.kind).fights;
        const ComplexItem* owner = leash > 0 ? _fighting_owner(creature) : nullptr;
        if (!owner) return _fights.clear(), nullptr;
        ComplexItem* kept = _area.find(_fights);
        if (!kept || !_is_foe(*kept, creature) || chebyshev(owner->grid_position, kept->grid_position) > leash)
            _fights.clear();
        if (now_ms < _next_look_ms) return _area.find(_fights);
        _next_look_ms = now_ms + PetRules::LOOK_EVERY_MS;
        std::vector<PetRules::Hostile> hostiles;
        for (const ComplexItem* body : _area.bystanders->around(owner->grid_position, leash))
            if (_is_foe(*body, creature) && !Kinds::is_kin(owner->form, body->kind))
                hostiles.push_back({body->id, body->grid_position});
        _fights = PetRules::pick_fight(owner->grid_position, leash, hostiles, _fights);
        return _area.find(_fights);
    }

    void act(ComplexItem& creature, std::int64_t now_ms) override {
        if (_area.creatures->chase_in_duel(creature)) return;
        const ComplexItem* foe = *quarry(creature);
        const bool strikes = foe && MiniGame::in_melee_reach(creature.grid_position, foe->grid_position);
        if (!foe || strikes) _to_foe.forget();
        if (strikes) return;
        if (!foe || !_to_foe.leads_to(*foe, creature.grid_position)) return Following::act(creature, now_ms);
        _to_foe.walk(creature, *foe);
    }

private:
    const ComplexItem* _leader() const override { return _area.body_of(_owner); }

    const ComplexItem* _fighting_owner(const ComplexItem& creature) const {
        const ComplexItem* owner = _leader();
        const bool can_fight = owner && owner->grid_position.layer == creature.grid_position.layer &&
                               owner->is_alive() && AreaServer::is_present(*owner) && !_area.doing(owner->id).dying &&
                               !HouseRules::is_visitor(_area.config.home_of, _owner) &&
                               Sides::harm_at(_area, owner->grid_position);
        return can_fight ? owner : nullptr;
    }

    bool _is_foe(const ComplexItem& body, const ComplexItem& creature) const {
        return body.account_id.empty() && body.owner_account_id.empty() &&
               body.grid_position.layer == creature.grid_position.layer && Sides::of(body).whose == Side::HOSTILE &&
               Targets::is_one(_area, body) && !_area.doing(body.id).statuses.holds(Statuses::INVISIBLE);
    }

    const AccountId _owner;
    WayTo _to_foe{_area};
    EntityId _fights;
    std::int64_t _next_look_ms = 0;
};

}  // namespace

std::unique_ptr<Mind> Minds::pet_of(AreaServer& area, const AccountId& owner) {
    return std::make_unique<Pet>(area, owner);
}

std::unique_ptr<Mind> Minds::companion_of(AreaServer& area, const EntityId& leader) {
    return std::make_unique<Companion>(area, leader);
}
