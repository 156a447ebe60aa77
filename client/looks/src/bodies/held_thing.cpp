/*
 * Works out how a thing looks and sits in the arms of whoever carries it. scene_of makes the
 * model, and hold measures it and gives the scale, place and turn that keep it small enough and in
 * front of the body. A mark on the body remembers when a load arrived, so that carry_grows can
 * tell once whether the thing should grow in. Kinds with a door also get their carried state and
 * the owner's colour.
 */
#include "client/bodies/held_thing.h"

#include <algorithm>

#include "client/models/door_colour.h"
#include "client/models/model_parts.h"
#include "client/models/models.h"
#include "client/models/stand_in.h"
#include "core/clock.h"
#include "rules/things/kinds.h"
#include "scene/tween.h"

namespace {

constexpr float HOLD_LONGEST = 1.3f, CREATURE_LONGEST = 0.75f;  // what is longer is shrunk
constexpr float DOOR_LONGEST = 1.2f, DOOR_RING_ACROSS = 1.8f;
constexpr float BODY_FRONT = 0.22f;  // no part of a thing comes nearer to the body's middle
constexpr float TALL = 0.8f;         // what is taller is held lower
constexpr float LOWEST = 0.3f;
constexpr double ROLL_UP_SEC = 0.45;

constexpr std::string_view ARRIVES = "carry_arrives";
constexpr std::int64_t ARRIVE_GROW_MS = 2500;
constexpr float GROW_FROM = 0.15f;
constexpr double GROW_SEC = 0.35;

float shrunk_to(float longest, const Box& box, float scale) {
    const glm::vec3 size = box.size() * scale;
    const float side = std::max({size.x, size.y, size.z});
    // Things are only shrunk: a longest side of 2 at scale 1 becomes 1.3 with scale 0.65, and one
    // of 1 keeps its scale.
    return side > longest ? scale * longest / side : scale;
}

}  // namespace

std::unique_ptr<Node3D> HeldThing::scene_of(std::string_view kind) {
    const KindRow& row = Kinds::row(kind);
    // A model made for carrying goes before the kind's usual one.
    auto model = Models::make(row.carried_model.empty() ? row.model : row.carried_model, StandIn::colour_of(kind));
    if (auto* const alive = model ? model->offers<ModelParts::Carried>() : nullptr) alive->lie_in_arms();
    return model;
}

HeldThing::Hold HeldThing::hold(const Node3D& thing, std::string_view kind, const glm::vec3& at, float body_scale) {
    const KindRow& row = Kinds::row(kind);
    if (!row.carried_model.empty()) return {body_scale, at, 0};  // it was made to be carried
    if (!row.door.empty()) {
        // A door is sized by its ring and not by its box. For a body scale of 1 the ring is 1.2
        // across, and hands at height 1 would put it at 0.28, which LOWEST raises to 0.3.
        const float scale = body_scale * DOOR_LONGEST / DOOR_RING_ACROSS, across = DOOR_RING_ACROSS * scale;
        return {scale, {at.x, std::max(LOWEST, at.y - across * 0.6f), std::max(at.z, BODY_FRONT + 0.06f)}, 0};
    }
    const Box box = thing.bounds();
    if (row.family == Family::CREATURE) {  // it lies across the arms
        const float scale = shrunk_to(CREATURE_LONGEST, box, body_scale);
        // The quarter turn lays the box's x along the body's z, so half its width decides how far
        // ahead it must be.
        return {scale, {at.x, at.y - 0.12f, std::max(at.z, BODY_FRONT + box.size().x * scale * 0.5f)}, PI / 2};
    }
    const float scale = shrunk_to(HOLD_LONGEST, box, body_scale);
    // This is the side nearest the holder. After a half turn the far side takes that place with
    // its sign changed.
    const float back = box.empty() ? 0 : row.faces_holder ? -box.high.z : box.low.z;
    // Half of what exceeds TALL is taken off: a height of 1.2 is held 0.2 lower.
    const float lowered = std::max(0.0f, box.size().y * scale - TALL) * 0.5f;
    return {scale,
            {at.x, std::max(LOWEST, at.y - lowered), std::max(at.z, BODY_FRONT - back * scale)},
            row.faces_holder ? PI : 0};
}

// The delay in seconds, which only flat kinds have.
double HeldThing::show_after(std::string_view kind) { return Kinds::row(kind).flat ? ROLL_UP_SEC : 0; }

void HeldThing::note_arrival(Node& body) { body.marks.set(ARRIVES, Clock::now_ms()); }

bool HeldThing::carry_grows(Node& body) {
    // The time must be read before the mark is erased. Erasing it even when it is too old keeps it
    // from counting for a later load.
    const std::int64_t since = int_of(body.marks, ARRIVES, -1);
    return body.marks.erase(ARRIVES) && Clock::now_ms() - since <= ARRIVE_GROW_MS;
}

void HeldThing::grow_in(Node3D& thing) {
    if (!thing.in_scene()) return;
    // The full scale is read before the thing is made small, as it is the tween's goal. Outside a
    // scene the thing simply keeps its full size.
    const glm::vec3 whole = thing.scale();
    thing.set_scale(whole * GROW_FROM);
    thing.tween("grow")->to(Drive::scale(thing), whole, GROW_SEC, Curve::BACK_OUT);
}

void HeldThing::dress(Node& thing, std::string_view kind) {
    // Only kinds with a door in their row are asked for one, and a model that offers none is left
    // alone.
    auto* const door = Kinds::row(kind).door.empty() ? nullptr : thing.offers<ModelParts::OwnDoor>();
    if (door) door->set_carried();
}

void HeldThing::paint(Node& thing, std::string_view kind, const std::string& owner_colour) {
    auto* const door = Kinds::row(kind).door.empty() ? nullptr : thing.offers<ModelParts::OwnDoor>();
    if (door) door->set_owner_colour(DoorColour::of_wire(owner_colour));
}
