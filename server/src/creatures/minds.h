// The ways to live. Each stands in a file of its own.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "rules/things/kinds.h"
#include "server/creatures/creatures.h"

namespace Minds {

// Around its home, with rests in between.
std::unique_ptr<Mind> wandering(AreaServer& area, const Cell& home);
// At home, but for some small thing now and then.
std::unique_ptr<Mind> pottering(AreaServer& area, const ComplexItem& person);
// With a cauldron beside its home, and whatever grows around it.
std::unique_ptr<Mind> brewing(AreaServer& area, const ComplexItem& person);
// Made by somebody, and nobody's pet any more: straight on, and in the end over the edge.
std::unique_ptr<Mind> drifting(AreaServer& area);
// Along the ways to what its kind is sent after; without that, to players.
std::unique_ptr<Mind> walking(AreaServer& area, const ComplexItem& creature);

enum class Hunts : std::uint8_t { EVERYBODY, VISITORS, NOBODY };
std::unique_ptr<Mind> prowling(AreaServer& area, int aggro, Hunts whom = Hunts::EVERYBODY);
std::unique_ptr<Mind> guarding(AreaServer& area, const KindRow::Guards& guards, const Cell& home);

// A player's pet follows and fights beside its owner; a character's own only follows.
std::unique_ptr<Mind> pet_of(AreaServer& area, const AccountId& owner);
std::unique_ptr<Mind> companion_of(AreaServer& area, const EntityId& leader);

enum class Lives : bool { WILD, ON_A_LAND };
// Those that come through a door walk clear of it first.
std::unique_ptr<Mind> roaming(AreaServer& area, const ComplexItem& creature, Lives where = Lives::WILD,
                              std::optional<Cell> first_goal = {});

}  // namespace Minds
