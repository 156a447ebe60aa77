#include "client/spells/brew_effects.h"

#include <algorithm>
#include <cmath>

#include "client/bodies/entity_node.h"
#include "client/ground/area_view.h"
#include "client/models/models.h"
#include "client/spells/brew_pieces.h"
#include "client/spells/spell_signs.h"
#include "client/spells/splashes.h"
#include "client/spells/tint_looks.h"
#include "rules/spells/brew_rules.h"
#include "scene/tween.h"

namespace {

constexpr float HAND_UP = 0.35f, HAND_AHEAD = 0.34f;  // of the body's height: whoever throws leans forward
constexpr float INTO = 0.14f, ARC = 0.4f, TOSSED = 1.1f;
constexpr double LETS_GO = 0.14, FLIES = 0.5, SPLASHES_AFTER = 0.35;
constexpr float DROP_PUFF = 2, SPELL_PUFF = 1.4f;
constexpr float SPARK_SECONDS = 0.25f;
constexpr glm::vec3 RIM{0, BrewPieces::RIM_Y, 0};

Colour colour_of(int kw) { return Colour::from_hex(BrewRules::colour_of(kw)).value_or(hex("808080")); }

PieceList puff_of(const Value& told) {
    return BrewPieces::puff(text_of(told, "puff"), BrewPieces::puff_colour(int_of<int>(told, "a")),
                            BrewPieces::puff_colour(int_of<int>(told, "b")));
}

}  // namespace

// --- Tosses ---

glm::vec3 BrewEffects::toss_point(const glm::vec3& hand, const glm::vec3& into, float share) {
    return glm::mix(hand, into, share) + glm::vec3(0, 4 * share * (1 - share) * ARC, 0);
}

void BrewEffects::toss(const Value& payload) {
    if (!_air.view()) return;
    const EntityId& id = text_of(payload, "cauldronId");
    EntityNode* const thrower = _air.body(text_of(payload, "by"));
    const EntityNode* const cauldron = _air.body(id);
    if (!thrower && !cauldron) return;
    const glm::vec3 pot = cauldron ? cauldron->position() : thrower->to_world({0, 0, 1});
    glm::vec3 hand = pot + glm::vec3(0, 1.65f, 0);
    if (thrower) {
        const glm::vec3 way = (pot - thrower->position()) * glm::vec3(1, 0, 1);
        if (auto* const arm = thrower->offers<Strikes>()) arm->attack(way);
        const float away = glm::length(way), tall = thrower->body_top();
        hand = thrower->position() + glm::vec3(0, HAND_UP * tall, 0);
        if (away > 0.01f) hand += way * (HAND_AHEAD * tall / away);
    }

    const int kw = int_of<int>(payload, "kw");
    const glm::vec3 into = pot + RIM - glm::vec3(0, INTO, 0);
    Node3D& tossed = _air.view()->make<Node3D>("Toss");
    if (auto model = Models::of_element(kw))
        tossed.add(std::move(model));
    else
        tossed.make<Pieces>(PieceList{Piece(Piece::BALL, colour_of(kw), {}, 0.14f)});
    tossed.set_position(hand);
    tossed.set_visible(false);
    const float spin = kw % 2 ? -5.0f : 5.0f;
    const Value& puff = payload["puff"];
    if (puff.size() > 0) _puffed.insert(id);
    tossed.tween()
        ->call([&tossed] { tossed.set_visible(true); }, LETS_GO)
        .run(
            [&tossed, hand, into, spin](float share) {
                tossed.set_position(toss_point(hand, into, share));
                tossed.set_turn({share * spin, share * 2, 0});
                tossed.set_scale(TOSSED * (1 - 0.45f * share * share));
            },
            FLIES, Curve::LINEAR, LETS_GO)
        .at_end([&tossed, then = _air.if_still_here([this, rim = pot + RIM, kw, puff] {
            _air.show(BrewPieces::plop(colour_of(kw)), rim + glm::vec3(0, 0.03f, 0));
            if (puff.size() > 0) _air.show(puff_of(puff), rim + glm::vec3(0, 0.05f, 0), DROP_PUFF);
        })] {
            tossed.free_later();
            then();
        });
}

// --- Results ---

void BrewEffects::settle(const Value& payload) {
    if (!_air.view()) return;
    const EntityId& id = text_of(payload, "cauldronId");
    const EntityNode* const cauldron = _air.body(id);
    const glm::vec3 feet =
        cauldron ? cauldron->position()
                 : _air.ground({int_of<int>(payload, "x"), int_of<int>(payload, "y"), int_of<int>(payload, "layer")});
    const bool was_told = _puffed.erase(id) > 0;
    const std::string& kind = text_of(payload, "kind");
    if (kind == "accident") return _go_off(payload, feet);
    if (kind == "fizzle") {
        _air.show(BrewPieces::fizzle(), feet + RIM);
        return;
    }
    const SpellRow& spell = Spells::spell_of(text_of(payload, "spellId"));
    const std::vector<int>& order = spell.ingredients;
    if (kind != "spell" || order.size() < BrewRules::PUFF_AT || (was_told && order.size() == BrewRules::PUFF_AT))
        return;
    _air.show(BrewPieces::puff(Spells::puff_of_category(spell.category), BrewPieces::puff_colour(order[1]),
                               BrewPieces::puff_colour(order[2])),
              feet + RIM + glm::vec3(0, 0.05f, 0), SPELL_PUFF);
}

void BrewEffects::_go_off(const Value& payload, const glm::vec3& feet) {
    const BrewRules::Accident accident =
        BrewRules::accident_of(int_of<int>(payload, "blastKw"), int_of<int>(payload, "lookKw"));
    const int reach = std::max(1, int_of<int>(payload, "reach", accident.reach));
    const Colour colour = Colour::from_hex(accident.colour).value_or(hex("808080"));
    _air.show(BrewPieces::burst(accident.shape, BrewPieces::vivid(colour), reach), feet);
    _air.later(0.4, [this, colour, reach, feet] { _air.show(BrewPieces::smoke(colour, reach), feet); });
    for (const Value& hit : payload["hits"].items())
        if (EntityNode* const body = _air.body(text_of(hit, "entityId")))
            _air.touch(*body, hit, SpellLooks::look_named({}), 0);
    _air.later(SPLASHES_AFTER, [this, payload, feet] { _colour_bodies(payload, feet); });
}

void BrewEffects::_colour_bodies(const Value& payload, const glm::vec3& feet) {
    const Value& ids = payload["tinted"];
    const int kw = int_of<int>(payload, "lookKw");
    if (kw <= 0) return;
    for (const Value& id : ids.items())
        if (EntityNode* const body = _air.body(id.as_text())) Splashes::splash(_air, *body, kw, ids.size() == 1);
    if (ids.size() > 1)
        _air.say_at(feet + RIM + glm::vec3(0, 1.4f, 0), std::string(SpellLooks::status_look(Statuses::TINTED)->mark),
                    TintLooks::colour_of(kw).mixed({1, 1, 1}, 0.25f));
}

// --- Ground ---

void BrewEffects::reshape(const Battle::Reshaping& cast) {
    const Colour earth = SpellSigns::key_colour("terraforming");
    const auto dust = [this, at = cast.at, reach = cast.reach, earth, ground = cast.ground.value_or(earth)] {
        _air.show(BrewPieces::dust(reach, earth, ground), at);
    };
    if (!cast.caster) return dust();
    const glm::vec3 from = SpellAir::chest(*cast.caster), to = cast.at + glm::vec3(0, 0.15f, 0);
    _air.show({Piece(Piece::GLOW, earth, from, 0.45f)
                   .moves(to, SPARK_SECONDS, Curve::QUAD_IN)
                   .fades_out(0.01f, SPARK_SECONDS),
               Piece(Piece::BALL, earth.mixed({1, 1, 1}, 0.3f), from, 0.16f)
                   .moves(to, SPARK_SECONDS, Curve::QUAD_IN)
                   .fades_out(0.01f, SPARK_SECONDS)},
              {});
    _air.later(SPARK_SECONDS, dust);
}
