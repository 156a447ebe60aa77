// Kinds that this build has no model for.
#include "client/models/stand_in.h"

#include <gtest/gtest.h>

#include "client/bodies/entity_models.h"
#include "client/bodies/thing_node.h"
#include "client/models/item_jitter.h"
#include "core/json.h"
#include "rules/things/kinds.h"
#include "scene/visual.h"

namespace {

TEST(StandIn, HasTheSizeOfWhatItStandsFor) {
    const struct {
        const char* row;
        glm::vec3 size;
    } cases[] = {
        {R"({"standIn": "ball"})", {0.5f, 0.5f, 0.5f}},
        {R"({"standIn": "box"})", {0.6f, 0.6f, 0.6f}},
        {R"({"standIn": "sphere"})", {0.6f, 0.6f, 0.6f}},  // a word that nobody knows
        {R"({"standIn": "pillar"})", {0.5f, 1.8f, 0.5f}},
        {R"({"standIn": "pillar", "height": 1.5})", {0.5f, 2.7f, 0.5f}},
        {R"({"standIn": "pillar", "height": 9})", {0.5f, 2.7f, 0.5f}},
        {R"({"standIn": "ball", "height": 1.5})", {0.9f, 0.9f, 0.9f}},
        {R"({"standIn": "pyramid", "footprint": [3, 2]})", {2.7f, 0.9f, 1.8f}},
        {R"({"standIn": "slab", "height": 2})", {0.9f, 0.05f, 0.9f}},
    };
    for (const auto& c : cases) {
        Kinds::Instead none(*Json::read(R"({"kinds": {}})"));
        Value rows;
        rows.set("newcomer", *Json::read(c.row));
        rows.entries().set("newcomer", [&] {
            Value row = rows["newcomer"];
            row.set("family", "object");
            return row;
        }());
        Kinds::learn(rows);
        const glm::vec3 size = StandIn::size_of("newcomer");
        EXPECT_NEAR(glm::distance(size, c.size), 0, 1e-5) << c.row << ' ' << size.x << ' ' << size.y << ' ' << size.z;
        const auto shape = StandIn::build("newcomer");
        EXPECT_NEAR(shape->bounds().low.y, 0, 1e-5) << c.row;
        EXPECT_NEAR(shape->bounds().size().y, c.size.y, 1e-4) << c.row;
    }
}

TEST(StandIn, IsSharedAndHasTheKindsColour) {
    Kinds::Instead none(*Json::read(R"({"kinds": {}})"));
    Kinds::learn(*Json::read(R"({"red": {"standIn": "ball", "colour": "#c03030", "family": "object"},
                                 "plain": {"standIn": "ball", "colour": "reddish", "family": "object"}})"));
    const auto a = StandIn::build("red"), b = StandIn::build("red");
    EXPECT_EQ(a->first<MeshNode>()->mesh(), b->first<MeshNode>()->mesh());
    EXPECT_EQ(a->first<MeshNode>()->material(), b->first<MeshNode>()->material());
    EXPECT_EQ(StandIn::colour_of("red").to_hex(), Colour::from_hex("c03030")->to_hex());
    EXPECT_EQ(StandIn::colour_of("plain"), (Colour{0.62f, 0.62f, 0.6f}));
}

TEST(Items, LieEachItsOwnWayUnlessTheyAreMarked) {
    Random chance(1);
    Node3D item, marked;
    marked.marks.set(ItemJitter::HOLDS_STILL, true);
    float smallest = 2, largest = 0;
    for (int i = 0; i < 200; ++i) {
        ItemJitter::lay(item, chance);
        smallest = std::min(smallest, item.scale().y);
        largest = std::max(largest, item.scale().y);
    }
    EXPECT_NEAR(smallest, 0.925, 0.005);
    EXPECT_NEAR(largest, 1.075, 0.005);
    ItemJitter::lay(marked, chance);
    EXPECT_EQ(marked.transform(), glm::mat4(1));
}

TEST(EntityModels, FindTheNodeForEachKind) {
    Kinds::Instead table(*Json::read(R"({"kinds": {
        "lost": {"family": "object", "model": "objects/nobody_drew_it"}, "tower": {"family": "creature"}},
        "standIns": {"lost": {"standIn": "box"}}})"));
    Kinds::learn(*Json::read(R"({"newcomer": {"standIn": "pyramid", "family": "object"},
                                 "stranger": {"standIn": "person", "family": "object"}})"));
    const auto is_thing = [](const char* kind) {
        EntityLook look;
        look.kind = kind;
        return dynamic_cast<ThingNode*>(EntityModels::make(look).get()) != nullptr;
    };
    for (const char* kind : {"lost", "tower", "blocking-tower", "newcomer"}) EXPECT_TRUE(is_thing(kind)) << kind;
    for (const char* kind : {"player", "creature", "stranger", "never-heard-of"}) EXPECT_FALSE(is_thing(kind)) << kind;
}

}  // namespace
