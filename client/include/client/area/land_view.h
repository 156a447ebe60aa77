// A land of one's own, as its owner meets it: what a tap on a thing there offers, and how the map tells lands apart.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/value.h"
#include "rules/wire/ids.h"

class Node3D;
struct Entity;

namespace LandView {

inline constexpr const char *GO_THROUGH_LABEL = "Go through", *REMOVE_LABEL = "Remove";
inline constexpr float REMOVE_RING_LIFT = 0.04f;  // above the thing's feet

// Who taps, and in whose land.
struct Visit {
    AccountId account;  // empty while nobody is signed in
    AccountId land_of;
};

struct TapChoices {
    bool walk_on = false;  // nothing to choose: the player goes there
    bool go_through = false;
    bool pick_up = false;
    bool open = false;
    bool remove = false;
    std::string rest;  // "sit", "sleep", or empty

    bool offers_any() const { return go_through || pick_up || open || remove || !rest.empty(); }
    friend bool operator==(const TapChoices&, const TapChoices&) = default;
};
TapChoices tap_choices(const Entity& thing, const Visit& visit, std::string rest = {});

bool portal_is_mine(const Entity& thing, const AccountId& account);
bool removable(const Entity& thing, const Visit& visit);
std::string remove_label(const Entity& thing);
std::unique_ptr<Node3D> remove_ring();  // around what would go

// Where a standing land portal leads, as the doors of an area tell it.
Value door_meta(const Entity& portal);

// Areas, as the world map lists them.
bool is_land(const Value& area);
bool is_yours(const Value& area);
std::string map_id_of(const std::string& area_id);

}  // namespace LandView
