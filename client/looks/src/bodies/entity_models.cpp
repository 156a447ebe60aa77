/*
 * Picks the node that draws an entity: a fixed table of sorts is tried from the top, and the first
 * one whose test accepts the look also makes the node. The test and the maker of the rigged sort
 * both take the set's name from rigged_set_for, so with bones off, or with no such set at hand,
 * the look falls through to the simpler bodies. The rest answers questions about a kind, such as
 * which cells it blocks.
 */
#include "client/bodies/entity_models.h"

#include <algorithm>

#include "client/bodies/thing_node.h"
#include "client/ground/area_view.h"
#include "client/models/stand_in.h"
#include "client/models/tower_looks.h"
#include "client/rigged/rigged_creature.h"
#include "client/rigged/rigged_person.h"
#include "client/rigged/worn_body.h"
#include "creature_node.h"
#include "humanoid_node.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"

namespace {

// Read whenever a node is made, so a change counts for later nodes and leaves the standing ones as
// they are.
bool uses_bones = true;

template <class T>
std::unique_ptr<EntityNode> make_a(const EntityLook& look) {
    return std::make_unique<T>(look);
}

// Whoever has a body that can't be read is drawn without bones.
bool has_bones(const EntityLook& look) { return BodySets::get(EntityModels::rigged_set_for(look)) != nullptr; }

std::unique_ptr<EntityNode> make_with_bones(const EntityLook& look) {
    // The name is worked out again as in has_bones, so both must go through rigged_set_for to
    // agree on the set.
    auto set = BodySets::get(EntityModels::rigged_set_for(look));
    if (EntityModels::is_person(look.kind))
        return std::make_unique<RiggedPerson>(look, std::move(set),
                                              WornBody::of(look.kind, look.appearance, look.seed).size);
    return std::make_unique<RiggedCreature>(look, std::move(set));
}

bool is_creature(const EntityLook& look) { return Kinds::row(look.kind).family == Family::CREATURE; }

}  // namespace

const std::vector<EntityModels::Sort>& EntityModels::sorts() {
    // The order decides. "creature" is also a person's kind, so persons come before creatures, and
    // the last row takes whatever is left, so that make always finds a sort.
    static const std::vector<Sort> all = {
        {"rigged", has_bones, make_with_bones},
        {"tower", [](const EntityLook& look) { return is_tower(look.kind); }, make_a<ThingNode>},
        {"person", [](const EntityLook& look) { return is_person(look.kind); }, make_a<HumanoidNode>},
        {"creature", is_creature, make_a<CreatureNode>},
        {"thing", [](const EntityLook&) { return true; }, make_a<ThingNode>},
    };
    return all;
}

std::unique_ptr<EntityNode> EntityModels::make(const EntityLook& look) {
    const auto sort = std::find_if(sorts().begin(), sorts().end(), [&](const Sort& one) { return one.draws(look); });
    return sort->make(look);
}

bool EntityModels::is_tower(std::string_view kind) { return TowerLooks::is_tower_kind(kind); }

bool EntityModels::is_person(std::string_view kind) {
    return kind == "player" || kind == "creature" ||
           (!StandIn::has_model(kind) && Kinds::stand_in_of(kind) == "person");
}

void EntityModels::use_bones(bool yes) { uses_bones = yes; }

std::string EntityModels::rigged_set_for(const EntityLook& look) {
    if (!uses_bones) return {};
    std::string set = WornBody::of(look.kind, look.appearance, look.seed).set;
    return BodySets::available(set) ? set : std::string();
}

std::function<bool()> EntityModels::prepare_body_set(const std::string& set, AreaView& view) {
    return BodySets::prepare(set, view);
}

std::vector<Cell> EntityModels::blocked_cells(std::string_view kind, const Cell& anchor, Way facing) {
    // A kind that doesn't block gives an empty list, whatever its anchor and facing.
    if (!Kinds::row(kind).blocks) return {};
    return PlacementRules::cells_facing(kind, anchor, facing);
}
