// The look of doors: an area's own, and those that somebody sets up or carries.
#include <gmock/gmock.h>

#include "client/bodies/held_thing.h"
#include "client/models/portal_node.h"
#include "client/world_names.h"
#include "core/clock.h"
#include "scene/scene.h"
#include "text/world_text.h"

namespace {

// Neither cast is checked: the part must be a direct child with a mesh and a plain material. The
// colour is copied out, so the door may be a temporary.
Colour colour_of(const Node& door, const char* part) {
    return static_cast<PlainMaterial&>(*static_cast<const MeshNode*>(door.child(part))->material()).colour;
}

TEST(Door, ShowsWhereItLeads) {
    Scene scene;
    auto& door = scene.root().make<PortalNode>(PortalNode::Look{});
    EXPECT_FALSE(door.child("portal_sign"));
    door.set_dest_name("The Wilds");
    const auto* const sign = door.child<WorldText>("portal_sign");
    ASSERT_TRUE(sign);
    EXPECT_EQ(sign->layers, WorldNames::LAYER);  // it goes with all other names
    door.set_dest_name("The Pass");
    // Read through the pointer from before, so a new name has to change the sign that hangs there
    // and not replace it.
    EXPECT_EQ(sign->text(), "The Pass");
    door.set_dest_name("");
    EXPECT_FALSE(door.child("portal_sign"));
}

TEST(Door, WearsItsOwnersColourOnlyOnSomebodysLand) {
    // Taken from a door that was never told a colour, so the test doesn't depend on the shade
    // itself.
    const Colour gold = colour_of(PortalNode(PortalNode::Look{}), "portal_ring");
    PortalNode areas{PortalNode::Look{}}, lands{PortalNode::Look{.land = true}};
    // Only a # with its hex digits is read as a colour; without the #, as a word or empty it
    // becomes ROSE. Both doors are told the same, but the one without land keeps its gold.
    const struct {
        const char* told;
        Colour colour;
    } cases[] = {
        {"#2d6a4f", hex("2d6a4f")}, {"2d6a4f", DoorColour::ROSE}, {"pink", DoorColour::ROSE}, {"", DoorColour::ROSE}};
    for (const auto& c : cases) {
        areas.set_owner_colour(DoorColour::of_wire(c.told));
        lands.set_owner_colour(DoorColour::of_wire(c.told));
        EXPECT_EQ(colour_of(areas, "portal_ring"), gold) << c.told;
        EXPECT_EQ(colour_of(lands, "portal_ring"), c.colour) << c.told;
    }
}

TEST(Door, MovesOnlyWhileItIsOpenAndStands) {
    using State = PortalNode::State;
    const struct {
        State state;
        bool shown, moves;
    } cases[] = {{State::PASSABLE, true, true}, {State::BLOCKED, true, false}, {State::HIDDEN, false, false}};
    for (const auto& c : cases) {
        // Three cases tell the two apart: a blocked door is seen but stands still, and a hidden
        // one is neither seen nor moving.
        const PortalNode door{PortalNode::Look{.state = c.state}};
        EXPECT_EQ(door.visible(), c.shown);
        EXPECT_EQ(door.stepping(), c.moves);
    }
    PortalNode carried{PortalNode::Look{.dest_name = "Home", .land = true}};
    carried.set_carried();
    // The sign is gone altogether, while the motes are still there and only hidden. The pointer to
    // them is used unchecked, so they must stay a child.
    EXPECT_FALSE(carried.stepping() || carried.child("portal_sign") || carried.child("portal_motes")->visible());
    EXPECT_EQ(colour_of(carried, "portal_veil").a, 1);
}

TEST(HeldThing, ClearsTheBodyThatCarriesIt) {
    const glm::vec3 hands(0, 1, 0.42f);
    const struct {
        const char* kind;
        float longest;  // of what is seen
        bool turned;
    } cases[] = {{"chest", 1.3f, true}, {"bed", 1.3f, false}, {"land-portal", 1.2f, false}};
    for (const auto& c : cases) {
        const auto thing = HeldThing::scene_of(c.kind);
        ASSERT_TRUE(thing) << c.kind;
        // The sign would count in the bounds, and hold takes its measure from them, so it has to
        // go first.
        if (auto* const sign = thing->child("portal_sign")) sign->free_now();
        const HeldThing::Hold held = HeldThing::hold(*thing, c.kind, hands, 0.8f);
        EXPECT_EQ(held.yaw != 0, c.turned) << c.kind;
        thing->set_scale(held.scale);
        thing->set_yaw(held.yaw);
        thing->set_position(held.at);
        // The bounds are in the thing's own space and say nothing of the hold until they are moved
        // by its transform.
        const Box box = thing->bounds().moved(thing->transform());
        // The body stands at z = 0, so even the nearest side of the thing keeps 0.2 in front of
        // its middle.
        EXPECT_GE(box.low.z, 0.2f) << c.kind;
        EXPECT_LE(std::max(box.size().x, box.size().y), c.longest + 0.1f) << c.kind;
    }
    EXPECT_FALSE(HeldThing::scene_of("nobody-knows-it"));
}

TEST(HeldThing, GrowsOnlyWhenItWasJustMade) {
    Clock::ByHand clock;
    Node3D body;
    EXPECT_FALSE(HeldThing::carry_grows(body));
    HeldThing::note_arrival(body);
    // An arrival is good for one growing and then used up, which is why the second question gets a
    // no. It also runs out: 2000 ms are still in time, 2501 are too late.
    clock.advance_ms(2000);
    EXPECT_TRUE(HeldThing::carry_grows(body));
    EXPECT_FALSE(HeldThing::carry_grows(body));
    HeldThing::note_arrival(body);
    clock.advance_ms(2501);
    EXPECT_FALSE(HeldThing::carry_grows(body));
}

}  // namespace
