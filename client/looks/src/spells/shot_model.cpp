#include "client/spells/shot_model.h"

#include <cmath>

#include "client/stage/model_still.h"
#include "rules/world/ground_types.h"
#include "scene/particles.h"
#include "scene/sign.h"

namespace {

constexpr int STILL_PX = 84;
constexpr float STILL_WIDE = 0.5f;

}  // namespace

ShotModel::ShotModel(const SpellLook& look, std::string spell, bool homes) : Node3D("Shot"), _spell(std::move(spell)) {
    PieceList head = look.head(look, *this);
    if (homes)
        for (const float side : {-1.0f, 1.0f}) {
            Piece seeks(Piece::SPARK, look.core, {side * 0.75f, 0, 0}, 0.34f);
            seeks.circles = 1.7f;
            head.push_back(seeks);
        }
    if (!head.empty()) make<Pieces>(std::move(head));
    _trail = add(look.trail(look));
}

// The element that stands for a spell, in its bubble.
void ShotModel::on_build() {
    const Element* const element = SpellLooks::mote_of(_spell);
    if (!element) return;
    SignLook look;
    look.pixel = STILL_WIDE / STILL_PX;
    look.priority = 1;
    make<WorldPicture>(
        ModelStill::request(*this, element->model, Colour::from_hex(element->colour).value_or(Colour()), STILL_PX),
        look);
}

void ShotModel::fly_to(const glm::vec3& place) {
    const glm::vec3 way = place - position();
    set_position(place);
    if (glm::dot(way, way) < 1e-6f) return;
    const float flat = std::hypot(way.x, way.z);
    set_turn({-std::atan2(way.y, flat) * 0.8f, flat > 0.01f ? yaw_toward(way.x, way.z) : turn().y, 0});
}

void ShotModel::leave_trail(Node& in) {
    if (!_trail) return;
    Particles& trail = *_trail;
    trail.move_under(in, false);
    trail.stop();
    trail.after(trail.life, [gone = &trail] { gone->free_later(); });
}
