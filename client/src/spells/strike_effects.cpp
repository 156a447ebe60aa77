#include "client/spells/strike_effects.h"

#include <algorithm>

#include "client/bodies/entity_node.h"
#include "client/spells/spell_pieces.h"

namespace {

constexpr Colour PALE{0.85f, 0.92f, 1};
constexpr glm::vec3 HEART{0, 0.8f, 0}, WORD_UP{0, 0.6f, 0};
constexpr float THROWN = 0.7f, WIDTH = 0.2f;

}  // namespace

float StrikeEffects::size_of(const Value& bolt) {
    return static_cast<float>(std::clamp(real_of(bolt, "scale", 1), 1.0, 4.0));
}

HitMark StrikeEffects::mark_of(const Value& bolt) {
    Value hit = bolt;
    hit.erase("rebound");
    if (text_of(hit, "matchup").empty()) hit.erase("damage");
    const HitMark mark = SpellLooks::hit_mark(hit);
    return mark.kind == HitMark::SOAKED ? HitMark() : mark;
}

void StrikeEffects::show(const Battle::Bolt& bolt) {
    if (!_air.view()) return;
    const std::string type(bolt.type);
    const SpellLook& look = SpellLooks::look_of(type);
    const float size = size_of(bolt.told);
    const bool is_lightning = bolt.type == Battle::LIGHTNING, breathes = size > 1 && !is_lightning;
    if (is_lightning || (look.attacks && !look.is_thrown() && !breathes)) {
        _draw_lightning(bolt.from, bolt.target.position() + HEART, is_lightning ? PALE : look.glow);
        _air.show(SpellPieces::pop(look, 0.35f), bolt.from);
        return _land(&bolt.target, {}, look, bolt.told);
    }
    if (breathes) _air.show(SpellPieces::pop(look, 0.35f * size), bolt.from);
    const glm::vec3 to = SpellAir::chest(bolt.target);
    const float seconds = std::clamp(glm::distance(bolt.from, to) / 14, 0.15f, 0.45f);
    _air.send({look, type, bolt.from, to, seconds, Curve::QUAD_IN, THROWN * size},
              [this, &look, to, target = Handle<EntityNode>(bolt.target), told = bolt.told] {
                  _land(target.get(), to, look, told);
              });
}

void StrikeEffects::_draw_lightning(const glm::vec3& from, const glm::vec3& to, const Colour& colour) {
    constexpr int SEGMENTS = 6;
    constexpr glm::vec3 JAG(0.18f);
    const auto points = SpellPieces::jagged(from, to, SEGMENTS, JAG, _chance);
    _air.show({SpellPieces::bolt(points, colour, WIDTH)}, {});
}

// Whom it has killed may be gone already: its end is shorter than a long way through the air.
void StrikeEffects::_land(EntityNode* on, const glm::vec3& at, const SpellLook& look, const Value& bolt) {
    _air.show(SpellPieces::impact(look, 0.55f * size_of(bolt)), on ? SpellAir::chest(*on) : at);
    const HitMark mark = mark_of(bolt);
    const Colour colour = SpellLooks::mark_colour(mark, look);
    if (!on) return _air.say_at(at + WORD_UP, mark.text, colour);
    if (int_of(bolt, "damage") > 0) on->flash();
    _air.say(*on, mark, colour);
}
