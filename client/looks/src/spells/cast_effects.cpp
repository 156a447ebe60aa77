#include "client/spells/cast_effects.h"

#include <algorithm>

#include "client/bodies/entity_node.h"
#include "client/bodies/held_thing.h"
#include "client/effects/ground_light.h"
#include "client/ground/area_view.h"
#include "client/spells/shot_flight.h"
#include "client/spells/shot_model.h"
#include "client/spells/spell_pieces.h"
#include "client/spells/splashes.h"
#include "client/units.h"
#include "rules/spells/side_effect_rules.h"
#include "rules/spells/spells.h"
#include "scene/tween.h"

namespace {

constexpr glm::vec3 CHEST{0, ShotFlight::FLY_HEIGHT, 0};

// On the ground. What is thrown doesn't shine.
std::unique_ptr<MeshNode> light_of(const SpellLook& look) {
    constexpr float REACH = 0.9f;
    return GroundLight::make(look.glow, look.arcs() ? 0 : REACH);
}

}  // namespace

// One shot in the air. When it has landed it tells so, and is gone.
class FlyingShot final : public Node3D {
public:
    using Target = std::function<std::optional<glm::vec3>()>;

    FlyingShot(ShotFlight::Plan plan, const SpellLook& look, const std::string& spell, Target target)
        : Node3D("FlyingShot"),
          _flight(std::move(plan)),
          _target(std::move(target)),
          _model(make<ShotModel>(look, spell, _target != nullptr)),
          _light(add(light_of(look))) {
        _model.set_position(_flight.at());
        _light.set_position(_flight.at() - CHEST);
        set_stepping(true);
    }
    void land(const glm::vec3& at, std::function<void()> then) {
        _flight.land(at);
        _then = std::move(then);
    }

private:
    void on_step(double seconds) override {
        _flight.step(static_cast<float>(seconds), _target ? _target() : std::nullopt);
        _model.fly_to(_flight.drawn_at());
        _light.set_position(_flight.at() - CHEST);
        if (!_flight.landed() && !_flight.lost()) return;
        _model.leave_trail(*parent());
        free_later();
        if (_flight.landed()) _then();
    }

    ShotFlight _flight;
    const Target _target;
    ShotModel& _model;
    MeshNode& _light;
    std::function<void()> _then;
};

namespace {

constexpr std::size_t CASTS_KEPT = 32;
constexpr float SHIELD_REACH = 0.62f, STUB = 0.4f;
constexpr float BURST_WORD_UP = 2.3f;

Cell cell_of(const Value& row, int layer = 0) { return {int_of<int>(row, "x"), int_of<int>(row, "y"), layer}; }

glm::vec3 way_of(const std::string& facing) {
    const Way way = way_named(facing);
    const Step step = step_of(way == Way::NONE ? Way::SOUTH : way);
    return {step.dx, 0, step.dy};
}

}  // namespace

EntityId CastEffects::_caster_of(const std::string& cast) const {
    if (_seen_in != _air.view()) return {};
    const auto known =
        std::find_if(_casters.begin(), _casters.end(), [&](const auto& entry) { return entry.first == cast; });
    return known == _casters.end() ? EntityId() : known->second;
}

// --- Casts ---

void CastEffects::cast(const Value& payload) {
    if (_seen_in != _air.view()) _casters.clear();
    _seen_in = _air.view();
    const std::string& spell = text_of(payload, "spellId");
    const EntityId& caster = text_of(payload, "casterId");
    EntityNode* const body = _air.body(caster);
    if (!text_of(payload, "makes").empty()) return _arrive(body);
    const Cast made{payload, SpellLooks::look_of(spell), body,
                    body ? body->position() : _air.ground(cell_of(payload, int_of<int>(payload, "layer")))};
    if (SideEffectRules::is_disguise(spell)) return _cast_disguise(made);
    _casters.emplace_back(text_of(payload, "castId"), caster);
    if (_casters.size() > CASTS_KEPT) _casters.pop_front();
    _set_out(made);
}

void CastEffects::_set_out(const Cast& cast) {
    switch (delivery_named(text_of(cast.told, "delivery"))) {
        case Delivery::SELF:
            if (cast.look.attacks)
                _air.show(SpellPieces::pop(cast.look, 0.9f), cast.feet + CHEST);
            else
                _air.show(SpellPieces::flare(cast.look, cast.caster ? cast.caster->body_top() : 1.8f), cast.feet);
            break;
        case Delivery::AREA: {
            const float reach = static_cast<float>(std::max(1, int_of<int>(cast.told, "radius"))) + 0.5f;
            _air.show(SpellPieces::ring(cast.look, reach * Units::CELL_3D), cast.feet + glm::vec3(0, 0.08f, 0));
            break;
        }
        case Delivery::AHEAD:
        case Delivery::HOMING:
        case Delivery::NEAR:
        case Delivery::FAR:
        case Delivery::BURST:
        case Delivery::NONE:  // a way that only a newer server knows
            _air.show(SpellPieces::pop(cast.look, 0.55f), cast.feet + CHEST);
            std::erase_if(_shots, [](const auto& entry) { return !entry.second; });
            for (const Value& shot : cast.told["shots"].items()) _send(cast, shot);
            break;
    }
}

void CastEffects::_send(const Cast& cast, const Value& shot) {
    const std::string& spell = text_of(cast.told, "spellId");
    const EntityId target = text_of(shot, "targetId");
    ShotFlight::Plan plan;
    plan.points = {cast.feet + CHEST};
    for (const Value& cell : shot["path"].items())
        plan.points.push_back(_air.ground(cell_of(cell, int_of<int>(cast.told, "layer"))) + CHEST);
    // One without a way leaves its caster all the same.
    if (plan.points.size() == 1 && target.empty())
        plan.points.push_back(plan.points[0] + way_of(text_of(cast.told, "facing")) * STUB);
    plan.pace = static_cast<float>(std::max(1.0, real_of(cast.told, "speed", 10)));
    plan.homes = !target.empty();
    plan.reach = 2 * Spells::spell_of(spell).effect.range.value_or(0);
    plan.arcs = cast.look.arcs();
    FlyingShot::Target aim;
    if (plan.homes)
        aim = [this, target]() -> std::optional<glm::vec3> {
            const EntityNode* const body = _air.body(target);
            return body ? std::optional(SpellAir::chest(*body)) : std::nullopt;
        };
    _shots[{text_of(cast.told, "castId"), int_of<int>(shot, "shot")}] =
        _air.view()->make<FlyingShot>(std::move(plan), cast.look, spell, std::move(aim));
}

// A thing that was conjured up comes into its caster's arms.
void CastEffects::_arrive(EntityNode* caster) {
    if (!caster) return;
    HeldThing::note_arrival(*caster);
    _air.show(SpellPieces::arrival(), caster->to_world({0, 0.6f * caster->body_top(), 0.35f}));
}

// --- Landings ---

void CastEffects::land(const Value& payload) {
    if (!_air.view()) return;
    const std::string& spell = text_of(payload, "spellId");
    const std::string& cast = text_of(payload, "castId");
    const glm::vec3 ground = _air.ground(cell_of(payload, int_of<int>(payload, "layer")));
    Landing landing{SpellLooks::look_of(spell), spell, _caster_of(cast), ground + CHEST, payload["hits"]};
    const auto shot = _shots.find({cast, int_of<int>(payload, "shot")});
    if (shot != _shots.end() && shot->second) {
        landing.flew = true;
        shot->second->land(landing.at, _air.if_still_here([this, landing] { _show(landing); }));
        _shots.erase(shot);
    } else if (SideEffectRules::is_disguise(spell)) {
        _land_disguise(landing.hits, ground);
    } else {
        _show(landing);
    }
}

// On the near side of the shield that has taken it.
glm::vec3 CastEffects::_impact(const Landing& landing, const EntityNode* caster) const {
    const Value& first = landing.hits[0];
    const EntityNode* const shielded =
        SpellLooks::hit_mark(first).kind == HitMark::SOAKED ? _air.body(text_of(first, "entityId")) : nullptr;
    if (!shielded) return landing.at;
    const glm::vec3 middle = SpellAir::chest(*shielded);
    glm::vec3 side = (caster ? SpellAir::chest(*caster) : landing.at) - middle;
    side.y = 0;
    return glm::length(side) > 0.01f ? middle + glm::normalize(side) * SHIELD_REACH : middle;
}

void CastEffects::_light_up(const glm::vec3& ground, const SpellLook& look) {
    constexpr double SECONDS = 0.4;
    MeshNode& light = _air.view()->add(light_of(look));
    light.set_position(ground);
    light.tween()->to(Drive::alpha(light), 0.0f, SECONDS).at_end([&light] { light.free_later(); });
}

void CastEffects::_show(const Landing& landing) {
    const EntityNode* const caster = _air.body(landing.caster);
    if (landing.flew) {
        _air.show(SpellPieces::impact(landing.look, landing.look.attacks ? 0.75f : 0.55f), _impact(landing, caster));
        _light_up(landing.at - CHEST, landing.look);
    }
    const EntityNode* bouncer = nullptr;
    for (const Value& hit : landing.hits.items()) {
        const EntityId& id = text_of(hit, "entityId");
        EntityNode* const body = _air.body(id);
        if (!body) continue;
        if (bouncer && id == landing.caster) {
            _fly_back(landing, *std::exchange(bouncer, nullptr), *body, hit);
            continue;
        }
        const HitMark::Kind kind = SpellLooks::hit_mark(hit).kind;
        if (kind == HitMark::BOUNCED) bouncer = body;
        const bool is_shown = kind == HitMark::SOAKED || landing.flew;
        _air.touch(*body, hit, landing.look, is_shown ? 0 : kind == HitMark::HURT ? 0.7f : 0.55f);
    }
}

void CastEffects::_fly_back(const Landing& landing, const EntityNode& from, EntityNode& to, const Value& hit) {
    const glm::vec3 start = SpellAir::chest(from), end = SpellAir::chest(to);
    const float seconds = std::clamp(glm::distance(start, end) / 20, 0.12f, 0.5f);
    _air.send({landing.look, landing.spell, start, end, seconds},
              [this, &look = landing.look, body = Handle<EntityNode>(to), hit] {
                  if (body) _air.touch(*body, hit, look, 0.7f);
              });
}

// --- Disguises ---

void CastEffects::_cast_disguise(const Cast& cast) {
    const Delivery delivery = delivery_named(text_of(cast.told, "delivery"));
    const int radius = int_of<int>(cast.told, "radius", Spells::side_reach(Delivery::BURST));
    if (delivery == Delivery::BURST)
        _air.show(SpellPieces::ring(cast.look, static_cast<float>(std::max(1, radius)) + 0.5f, hex("8ed36e")),
                  cast.feet + glm::vec3(0, 0.08f, 0));
    else if (delivery != Delivery::SELF)
        _air.show(SpellPieces::puff(SpellPieces::leafy(), 0.45f, Piece::LEAF), cast.feet + CHEST);
}

void CastEffects::_land_disguise(const Value& hits, const glm::vec3& centre) {
    const bool is_one = hits.size() <= 1;
    for (const Value& hit : hits.items()) {
        EntityNode* const body = _air.body(text_of(hit, "entityId"));
        if (!body) continue;
        if (text_of(hit, "status") == Statuses::TINTED)
            Splashes::splash(_air, *body, int_of<int>(hit["data"], "kw"), is_one);
        else
            Splashes::poof(_air, *body, hit, is_one);
    }
    // Once for them all, not once for each.
    if (is_one) return;
    const HitMark mark = SpellLooks::hit_mark(hits[0]);
    _air.say_at(centre + glm::vec3(0, BURST_WORD_UP, 0), mark.text,
                SpellLooks::mark_colour(mark, SpellLooks::look_named({})));
}
