// The 3D node of one entity. The area drives every node alike; what only some can do is a small interface, found by
// `node.offers<Swims>()`.
#pragma once

#include <optional>
#include <string>

#include "client/swim_look.h"
#include "core/colour.h"
#include "core/value.h"
#include "rules/things/complex_item.h"
#include "scene/node_3d.h"

// What is known of an entity when its node is made. Each sort of node shows what it can.
struct EntityLook {
    EntityId id;
    std::string kind = "player";
    bool show_health_bar = true;

    // Of people.
    bool is_local = false;  // the player's own body
    std::string seed;
    std::string display_name;
    Appearance appearance;
    enum Part : unsigned char { WHOLE, BUST, HEAD } part = WHOLE;  // of a portrait

    // Of creatures.
    bool familiar = false;  // somebody made it
    bool ridden = false;    // it is the shape that a player wears

    // Of things.
    Way facing = Way::NONE;
    int sheds = 0;  // an element
    Value tower;    // its spec, with the time that it has left
    std::string label;
    std::string colour;  // its owner's
};

class EntityNode : public Node3D {
public:
    EntityNode(EntityId id, std::string kind_id) : entity_id(std::move(id)), kind(std::move(kind_id)) {}

    const EntityId entity_id;
    const std::string kind;

    // Where it is to be, with its feet at that height. Bodies go there over the next frames.
    virtual void set_target_cell(const Cell& cell, float y = 0, int slot = 0) = 0;
    virtual void snap_to_cell(const Cell& cell, float y = 0, int slot = 0) = 0;

    virtual void set_height(float y) { set_position({position().x, y, position().z}); }  // the ground has moved

    virtual void set_health(int hp, int hp_max) = 0;
    virtual void set_fade(float /*fade*/) {}  // from 0, solid, to 1, gone
    virtual void set_outlined(bool on) = 0;   // as what the player has chosen
    virtual void flash() = 0;                 // of a blow

    // Over its feet: the top of its head, and where nothing hangs over it any more, neither its name nor its health.
    virtual float body_top() const = 0;
    virtual float room_above() const = 0;
    virtual float aloft() const { return 0; }       // how high its feet are in the air
    virtual glm::vec2 body_half() const = 0;        // half its size across and from its back to its front
    virtual float body_ahead() const { return 0; }  // how far before its feet the middle of that lies

    virtual void die() { free_later(); }  // plays its end and frees itself
};

// --- What some offer ---

class Swims {
public:
    virtual void set_swimming(bool on, float surface = SwimLook::SURFACE, SwimLook::Way way = SwimLook::GO_IN) = 0;

protected:
    ~Swims() = default;
};

class Strikes {
public:
    virtual void attack(const glm::vec3& toward = glm::vec3(0)) = 0;

protected:
    ~Strikes() = default;
};

// Has a place of its own where its strikes and spells begin.
class Shoots {
public:
    virtual glm::vec3 bolt_origin() const = 0;

protected:
    ~Shoots() = default;
};

class Falls {
public:
    virtual void fall(const glm::vec3& toward) = 0;  // over the edge of the world, in place of `die`

protected:
    ~Falls() = default;
};

class Emerges {
public:
    virtual void emerge_from(const glm::vec3& place) = 0;  // out of the ground there, and to its own cell

protected:
    ~Emerges() = default;
};

class Flops {
public:
    virtual void set_flopping(bool on) = 0;  // a water creature on dry ground
    virtual bool flopping() const = 0;

protected:
    ~Flops() = default;
};

class Flies {
public:
    virtual void set_on_wing(bool on) = 0;  // as the shape that a player wears

protected:
    ~Flies() = default;
};

// A colour that a spell lays over a body.
struct TintLook {
    Colour colour;
    Colour tone;      // of the pattern's marks
    int pattern = 0;  // plain, spots, stripes, checks
    float size = 1;   // of the body that wears it
    friend bool operator==(const TintLook&, const TintLook&) = default;
};

class Tinted {
public:
    virtual void set_tint(const std::optional<TintLook>& look) = 0;
    virtual const std::optional<TintLook>& tint() const = 0;

protected:
    ~Tinted() = default;
};

// Whose pace a status can change.
class Paced {
public:
    virtual void set_status_pace(float factor) = 0;
    virtual void set_held_still(bool on) = 0;  // as it is, once it has come to its cell

protected:
    ~Paced() = default;
};
