/*
 * Checks the bodies of people: their looks, the shapes of beasts they take, and how they walk,
 * jump, swim, sit, sleep, fall and carry. Each test makes a body without bones, gives it orders,
 * moves clock and scene on with pass, and reads parts found by name, such as "Torso", "Form" or
 * "Name". Many tests lay one state over another, because a change of clothes or shape must neither
 * lose nor double what was already there.
 */
#include <gmock/gmock.h>

#include "client/bodies/entity_models.h"
#include "client/bodies/person_node.h"
#include "client/models/face_catalogue.h"
#include "client/spells/status_marks.h"
#include "core/clock.h"
#include "core/json.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "scene/material.h"
#include "scene/scene.h"
#include "scene/skeleton.h"

namespace {

// Those without bones, which are there at once.
class PeopleTest : public testing::Test {
protected:
    // The switch is shared by everything that makes models, so the destructor puts it back for the
    // tests that follow, also after a failure.
    PeopleTest() { EntityModels::use_bones(false); }
    ~PeopleTest() override { EntityModels::use_bones(true); }

    // Without picks the look is left to the kind and the seed. The cast holds for kinds that
    // become a PersonNode, so don't pass others.
    PersonNode& person(const std::string& kind = "player", const Value& picks = {}, const std::string& seed = "") {
        EntityLook look;
        look.id = "acc-somebody-long";
        look.kind = kind;
        look.seed = seed;
        look.appearance.read(picks);
        PersonNode& body = static_cast<PersonNode&>(scene.root().add(EntityModels::make(look)));
        body.snap_to_cell({0, 0});
        return body;
    }
    void pass(double seconds, double frame = 0.05) {
        // A frame is 0.05 s here unless told otherwise. pass(0.225, 0.075) makes exactly three, at
        // 0.075, 0.15 and 0.225.
        for (double at = frame; at < seconds + frame / 2; at += frame) {
            clock.advance_us(static_cast<std::int64_t>(frame * 1e6));
            scene.frame(frame);
        }
    }
    // The part must exist, for the result of find is used without a check. Where a part may be
    // missing, the tests call find themselves.
    static Visual& part(const PersonNode& body, const char* name) { return static_cast<Visual&>(*body.find(name)); }
    static Node3D& model(const PersonNode& body) { return static_cast<Node3D&>(*body.find("Model")); }
    // These are the live values of the head's material, so what is read after a change is the new
    // state.
    static const ShaderValues& face(const PersonNode& body) {
        return static_cast<ShaderMaterial&>(*part(body, "Head").material()).values;
    }
    // It is measured from the feet, so that it compares wherever the body stands.
    static float name_height(const PersonNode& body) {
        return static_cast<Node3D*>(body.find("Name"))->world_position().y - body.position().y;
    }

    Clock::ByHand clock;
    Scene scene;
};

const Value LOOK = Value::object(
    {{"eyes", "teary"}, {"nose", "plain"}, {"mouth", "grin"}, {"hair", "bun"}, {"shirt", "teal"}, {"pants", "navy"}});

// A body takes a whole appearance, not a single pick, so the rest of LOOK goes along unchanged.
Appearance changed(std::string_view key, const char* pick) {
    Value look = LOOK;
    look.set(key, pick);
    Appearance appearance;
    appearance.read(look);
    return appearance;
}

// A tint without fade has an alpha of 1, and the colour it is compared with needs the same.
Colour solid(const Colour& colour) { return colour.with_alpha(1); }

}  // namespace

TEST_F(PeopleTest, TakeTheShapeOfBeasts) {
    PersonNode& body = person("player", LOOK);
    const float own_name = name_height(body);
    body.set_form("cat", false);
    EXPECT_FALSE(model(body).visible());
    const auto* const cat = body.find("Form");
    ASSERT_TRUE(cat);
    EXPECT_LT(name_height(body), own_name);
    // Asking for the shape it already has must keep the node; a new one would start its movement
    // over.
    body.set_form("cat", false);
    EXPECT_EQ(body.find("Form"), cat);

    body.set_form("pigeon", true);
    pass(0.8);
    const auto* const pigeon = static_cast<Node3D*>(body.find("Form"));
    EXPECT_FLOAT_EQ(pigeon->position().y, 1.4f);
    EXPECT_GT(name_height(body), 1.4f);
    const auto* const shadow = static_cast<Node3D*>(pigeon->find("shadow"));
    const float on_ground = shadow->world_position().y;
    // The shadow follows the ground at once, though the body itself is still at 0.
    body.ground_at = [](const Cell&) { return 1.0f; };  // its feet are still on their way up
    pass(0.05);
    EXPECT_FLOAT_EQ(shadow->world_position().y, on_ground + 1);
    // Now the body stands at 1 and the pigeon stays at 1.4 in the world, so it has just 0.4 left
    // above its own node. Adding the full 1.4 again would make it bob over each rise.
    body.snap_to_cell({0, 0}, 1);  // it flies level over a rise
    pass(0.1);
    EXPECT_FLOAT_EQ(pigeon->world_position().y, 1.4f);
    EXPECT_FLOAT_EQ(shadow->world_position().y, on_ground + 1);
    body.ground_at = nullptr;
    body.set_form("pigeon", false);
    pass(0.8);
    EXPECT_FLOAT_EQ(pigeon->position().y, 0);
    body.set_form("pigeon", true);
    pass(0.1);
    // It took off from a height of 1, and the ground falls away to 0 while it climbs. It still
    // aims for 1 + 1.4 = 2.4.
    body.snap_to_cell({0, 0}, 0);
    pass(0.8);
    EXPECT_FLOAT_EQ(pigeon->world_position().y, 2.4f) << "as high as over the cliff from which it flew";

    // Names of no beast come between real ones, to show that no shape is left behind. "player" at
    // the end brings back the own body, with the name at its old height.
    for (const char* person : {"no-such-beast", "cat", "kitchen-chair", "cat", "player"}) body.set_form(person, false);
    EXPECT_FALSE(body.find("Form"));
    EXPECT_TRUE(model(body).visible());
    EXPECT_NEAR(name_height(body), own_name, 0.01);
}

TEST_F(PeopleTest, KeepTheirMarksAsTheyFlyOverHills) {
    PersonNode& body = person();
    body.set_form("pigeon", true);
    pass(0.8);
    Statuses swift;
    // The end is counted from the clock in the test's hands, a minute ahead, so the status
    // outlasts the flight.
    swift.put({.id = "swift", .ends_ms = Clock::now_ms() + 60'000, .data = {}});
    // If a new height made apply build the marks afresh, the first one would be freed and this
    // handle would turn false.
    const Handle<Node> first = StatusMarks::apply(body, swift, false)->children().front().get();
    for (const float hill : {0.3f, 0.317f, 0.7771f, 0.1f}) {
        body.snap_to_cell({0, 0}, hill);
        pass(0.05);
        StatusMarks::apply(body, swift, false);
    }
    EXPECT_TRUE(first);
}

TEST_F(PeopleTest, WearTheirOwnColoursInOtherShapes) {
    const Colour teal = FaceCatalogue::colour_of("shirt", "teal"), navy = FaceCatalogue::colour_of("pants", "navy"),
                 sand = FaceCatalogue::colour_of("pants", "sand");
    // A part keeps its second colour in custom, and the pants' colour belongs there, as the
    // shirt's does in tint.
    const glm::vec4 marked(navy.r, navy.g, navy.b, 1);
    PersonNode& body = person("player", LOOK);
    int coloured = 0;
    for (const std::string& kind : Spells::transform_kinds()) {
        body.set_form(kind, false);
        const Visual* const coat = body.find("Form")->first<Visual>();
        int marks = 0;
        body.find("Form")->walk([&](Node& node) {
            const auto* const part = dynamic_cast<const Visual*>(&node);
            // Of the parts with the pants' colour, it counts the corners whose two uv values are
            // both above 0. The second colour must show up somewhere on the mesh, not just be set.
            if (part && part->custom == marked)
                for (const glm::vec2& dyes : part->mesh()->surfaces().front().uvs) marks += dyes.x > 0 && dyes.y > 0;
            return true;
        });
        // Kinds without form_colours keep their own coat, so not one marked corner may turn up on
        // them.
        if (Kinds::row(kind).form_colours.is_null()) {
            EXPECT_EQ(marks, 0) << kind;
            continue;
        }
        ++coloured;
        EXPECT_EQ(coat->tint, teal) << kind;
        EXPECT_GT(marks, 0) << kind << " has a second colour";
    }
    // Without this the loop would also pass if no kind were dyed.
    EXPECT_GE(coloured, 9);

    body.set_form("fire-hound", false);
    const Colour fire = static_cast<Visual&>(*body.find("Form")->find("fire")).tint;
    // Teal has little red, so a flame that kept its own colour would fail here.
    EXPECT_LT(fire.r, 0.5f * fire.g) << "it burns in the shirt's colour";
    EXPECT_GE(std::max(fire.g, fire.b), 0.9f);

    body.set_form("cat", false);
    const Node* const cat = body.find("Form");
    // New clothes dye the beast that is there; the node must stay the same one.
    body.set_appearance(changed("pants", "sand"));
    EXPECT_EQ(body.find("Form"), cat);
    EXPECT_EQ(cat->first<Visual>()->custom, glm::vec4(sand.r, sand.g, sand.b, 1));

    // The load hangs inside the form, so a dye that went through all the parts below it would
    // reach the frog too.
    body.set_carrying("frog");
    const auto& frog = static_cast<Visual&>(*body.find("Form")->find("Throat"));
    const Colour own = frog.tint;
    body.set_appearance(changed("pants", "navy"));
    EXPECT_EQ(frog.tint, own) << "what it carries isn't dyed";
}

TEST_F(PeopleTest, GoOnAsTheyWereInOtherShapes) {
    PersonNode& body = person("player", LOOK);
    // These three are set while it still has its own shape. The bat is made afterwards and has to
    // take them over.
    body.set_outlined(true);
    body.set_tint(TintLook{});
    body.set_held_still(true);
    body.set_form("bat", false);
    auto& bat = static_cast<Visual&>(*body.find("Form")->find("Body"));
    EXPECT_TRUE(bat.child("outline"));
    EXPECT_TRUE(bat.overlay());
    const auto* const wing = static_cast<Node3D*>(body.find("Form")->find("WingLeft"));
    const glm::vec3 held = wing->turn();
    pass(0.3);
    EXPECT_EQ(wing->turn(), held) << "who is frozen doesn't beat its wings";
    body.set_held_still(false);
    pass(0.3);
    EXPECT_NE(wing->turn(), held);
    // Being held stops the wings but not the climb: half a second later it is at 1.4 all the same,
    // and without wings it comes down again.
    body.set_held_still(true);
    body.set_form("bat", true);
    pass(0.5);
    EXPECT_FLOAT_EQ(static_cast<Node3D*>(body.find("Form"))->position().y, 1.4f)
        << "who is frozen on the wing stays there";
    body.set_form("bat", false);
    pass(0.5);
    EXPECT_EQ(static_cast<Node3D*>(body.find("Form"))->position().y, 0) << "and not without wings";
    body.set_held_still(false);
    // An empty name gives the own body back, and the outline set before the change must be on it.
    body.set_form("", false);
    EXPECT_TRUE(part(body, "Torso").child("outline"));

    body.lie_down();
    pass(0.6);
    // It lies already when the ram is made. After one frame the head is below 0.3, so the ram
    // doesn't start its fall from standing.
    body.set_form("ram", false);
    pass(0.05);
    // This reference is good until the next change of shape, which replaces the form.
    const Skeleton& ram = *body.find("Form")->first<Skeleton>();
    // The fourth column of a bone's matrix is its place within the skeleton; to_world then gives
    // the height in the scene.
    const auto head = [&ram] { return ram.to_world(glm::vec3(ram.place(ram.bone("Head"))[3])).y; };
    EXPECT_EQ(ram.clips.current(), "Death");
    EXPECT_LT(head(), 0.3f);
    body.get_up();
    pass(1);
    EXPECT_GT(head(), 0.6f);
    EXPECT_EQ(ram.clips.current(), "Idle");

    body.set_form("cat", false);
    body.lie_down();
    pass(0.6);
    const auto& cat = static_cast<Node3D&>(*body.find("Form")->find("Body"));
    // The bounds are taken to the world first, because the tipping is in the transform and not in
    // the mesh.
    const Box lies = cat.bounds().moved(cat.world_transform());
    EXPECT_LT(lies.size().y, lies.size().x) << "it has no clip for that, and tips onto its side";
    EXPECT_GT(lies.low.y, -0.1f);
    body.get_up();
    pass(1);

    body.set_form("frog", false);
    body.lie_down();
    pass(0.6);
    EXPECT_EQ(static_cast<Node3D*>(body.find("Form")->find("Creature"))->position().y, 0) << "nobody leaps as he falls";
}

TEST_F(PeopleTest, WearWhatTheyPicked) {
    PersonNode& body = person("player", LOOK);
    // For each feature the face's material has a texture, a rect within it and a switch, named
    // after the key: "eyes_tex", "eyes_rect" and "has_eyes".
    for (const std::string part_key : {"eyes", "nose", "mouth", "hair"}) {
        const std::string& id = LOOK[part_key].as_text();
        EXPECT_EQ(face(body).get<std::shared_ptr<Texture>>(part_key + "_tex"),
                  FaceCatalogue::texture_for(part_key, id));
        EXPECT_EQ(face(body).get<glm::vec4>(part_key + "_rect"), FaceCatalogue::rect_of(part_key, id));
        EXPECT_EQ(face(body).get<float>("has_" + part_key), 1);
    }
    EXPECT_EQ(part(body, "Torso").tint, FaceCatalogue::colour_of("shirt", "teal"));
    EXPECT_EQ(part(body, "LegLeft").tint, FaceCatalogue::colour_of("pants", "navy"));
    EXPECT_EQ(part(body, "LegLeft").tint, part(body, "LegRight").tint);
    const Visual& hair = part(body, "HairCard");
    EXPECT_GE(name_height(body), hair.bounds().moved(hair.world_transform()).high.y) << "the name is clear of the hair";

    // Other eyes change values in the same material. The pointer is compared to show that no new
    // one is made.
    const std::shared_ptr<Material> head = part(body, "Head").material();
    body.set_appearance(changed("eyes", "keen"));
    EXPECT_EQ(part(body, "Head").material(), head);
    EXPECT_EQ(face(body).get<std::shared_ptr<Texture>>("eyes_tex"), FaceCatalogue::texture_for("eyes", "keen"));

    // Without hair the card is hidden but stays, so the reference from above still holds when
    // "spiky" brings it back. The name comes down to 2.1.
    body.set_appearance(changed("hair", "none"));
    EXPECT_FALSE(hair.visible());
    EXPECT_EQ(face(body).get<float>("has_hair"), 0);
    EXPECT_FLOAT_EQ(name_height(body), 2.1f);
    body.set_appearance(changed("hair", "spiky"));
    EXPECT_TRUE(hair.visible());
    const float name = name_height(body);
    // The look is set again half way through a jump of 1 s. If the hair were measured with the
    // lift of the leap in it, the name would stay too high after the landing.
    body.play_jump(1);
    pass(0.5);
    body.set_appearance(changed("hair", "spiky"));
    pass(1);
    EXPECT_FLOAT_EQ(name_height(body), name) << "it was measured in a leap";
}

TEST_F(PeopleTest, TakeTheirColourFromWhatIsKnown) {
    // The test has a table of its own in which "sage" has a colour and "creature" has no row.
    const Kinds::Instead kinds(*Json::read(R"({"kinds": {"player": {}, "sage": {"colour": "#336699"}},
                                               "standIns": {"player": {"standIn": "person"}, "sage": {"standIn": "person"}}})"));
    const struct {
        const char* kind;
        const char* seed;
        Colour shirt;
    } cases[] = {
        {"player", "abc", FaceCatalogue::colour_of("shirt", FaceCatalogue::default_id("shirt", "abc"))},
        {"sage", "abc", hex("336699")},
        {"creature", "abc", {0.7f, 0.2f, 0.15f}},
    };
    // A player's shirt follows from the seed and a sage's from its row, although it has a seed as
    // well. A kind without a row gets a fixed red.
    for (const auto& c : cases) EXPECT_EQ(part(person(c.kind, {}, c.seed), "Torso").tint, c.shirt) << c.kind;
    EXPECT_EQ(person("sage").find("HairCard"), nullptr) << "only players have a painted face";
}

TEST_F(PeopleTest, FadeAndMudOutlastNewClothes) {
    PersonNode& body = person("player", LOOK);
    // Both are set before the change of clothes, which has to work them into the new colours.
    body.set_fade(0.4f);
    body.set_mud(0.5f);
    body.set_appearance(changed("pants", "sand"));
    const Colour sand = FaceCatalogue::colour_of("pants", "sand"), mud{0.335f, 0.235f, 0.145f};
    // Mud of 0.5 mixes in with a weight of 0.5 to the power of 0.55, about 0.68, and a fade of 0.4
    // leaves an alpha of 0.6.
    const Colour muddy = sand.mixed(mud, std::pow(0.5f, 0.55f)).with_alpha(0.6f);
    EXPECT_EQ(part(body, "LegRight").tint, muddy);
    for (const char* limb : {"Head", "HairCard", "Torso", "ArmLeft", "Name"})
        EXPECT_FLOAT_EQ(part(body, limb).tint.a, 0.6f) << limb;
    body.set_mud(0);
    body.set_fade(0);
    // The clean colour must come back exactly, so it can't be worked out from the muddy tint.
    EXPECT_EQ(part(body, "LegRight").tint, solid(sand));
    EXPECT_EQ(part(body, "HairCard").tint.a, 1);
}

TEST_F(PeopleTest, TurnToWhatTheyWatchOnceTheyStand) {
    PersonNode& body = person();
    // It is told to look west but to go east. The way it goes wins as long as it walks, and the
    // sine of its turn tells the two apart: above 0 is east, -1 is west.
    body.set_facing(Way::WEST);
    body.set_target_cell({2, 0});
    pass(0.1);
    EXPECT_GT(std::sin(body.turn().y), 0) << "it walks east";
    pass(2);
    EXPECT_NEAR(std::sin(body.turn().y), -1, 0.01);
}

TEST_F(PeopleTest, GoWhereTheyAreToldTo) {
    PersonNode& body = person();
    body.set_target_cell({3, 0});
    pass(0.05);
    // Three cells behind, it makes half a cell in 0.05 s, a pace of 10 cells a second. The next
    // target is 8.5 cells off, and that is made up within a single frame.
    EXPECT_NEAR(body.position().x, 0.5f, 0.001f) << "it hurries when it is behind";
    body.set_target_cell({9, 0});
    pass(0.05);
    EXPECT_EQ(body.position().x, 9);
    // On the treadmill the legs go while the place stays.
    body.set_treadmill(true);
    pass(0.2);
    EXPECT_EQ(body.position().x, 9);
    EXPECT_NE(part(body, "LegLeft").turn().x, 0);

    body.set_treadmill(false);
    body.set_target_cell({11, 0});
    const float name = name_height(body);
    body.jump();
    // After 0.225 s it is half way, at 10 between 9 and 11, and at the top of its leap, 0.6 high.
    // The frames are chosen so that one falls right there.
    pass(0.225, 0.075);
    EXPECT_NEAR(body.position().x, 10, 0.01f);
    EXPECT_NEAR(model(body).position().y, 0.6f, 0.001f);
    EXPECT_NEAR(name_height(body), name + 0.6f, 0.001f) << "nobody jumps through his own name";
    body.snap_to_cell({9, 0});
    // Half way through these 0.7 s it counts as in flight, but without a way to go the model stays
    // on the ground.
    body.play_jump(0.7);
    pass(0.35);
    EXPECT_TRUE(body.in_flight());
    EXPECT_EQ(model(body).position().y, 0) << "on the spot";
}

TEST_F(PeopleTest, SwimLeaningIntoTheWater) {
    PersonNode& body = person("player", changed("hair", "none").wire());
    int rings = 0;
    // It counts the rings drawn exactly at the height of the water, 0.25, so one at a wrong height
    // would be missed in the sum.
    body.swim_ring = [&](const glm::vec3& at) { rings += at.y == 0.25f; };
    body.set_swimming(true, 0.25f, SwimLook::GO_IN);
    pass(0.6);
    // The lean and the depth are on the model, while the body keeps its place. The name has to
    // come down with it, from 2.1 to 1.
    EXPECT_NEAR(model(body).turn().x, 0.595f, 0.001f);
    EXPECT_NEAR(model(body).position().y, -0.82f, 0.01f);
    EXPECT_NEAR(name_height(body), 1, 0.001f);
    body.set_appearance(changed("hair", "none"));
    EXPECT_NEAR(name_height(body), 1, 0.001f) << "in other clothes, too";
    EXPECT_FALSE(body.find("shadow")->visible());
    const float arm = part(body, "ArmLeft").turn().x;
    pass(0.05);
    EXPECT_NE(part(body, "ArmLeft").turn().x, arm) << "also who stays where it is";
    pass(2);
    // By now it has been in the water for 2.65 s, which makes two rings: they come now and then,
    // not with each frame.
    EXPECT_EQ(rings, 2);

    body.set_swimming(false);
    pass(0.6);
    EXPECT_EQ(model(body).position(), glm::vec3(0));
    EXPECT_NEAR(model(body).turn().x, 0, 0.01f);
    EXPECT_FLOAT_EQ(name_height(body), 2.1f);
    EXPECT_TRUE(body.find("shadow")->visible());

    PersonNode& small = person("creature");
    // A body of this kind doesn't take up swimming, and the order is simply without effect.
    small.set_swimming(true);
    EXPECT_FALSE(small.swimming());
}

TEST_F(PeopleTest, SitAndSleepOnFurniture) {
    PersonNode& body = person();
    const glm::vec3 seat(1, 0.5f, 0);
    const float east = 1.5707963f;
    body.set_pose("seated", seat, east);
    // The cell is far from the seat, and the pose has to win over it for a whole second.
    body.set_target_cell({5, 5});
    pass(1);
    EXPECT_NEAR(body.position().x, 1.05f, 0.001f) << "it stays, whatever its cell is";
    // The hips are 0.7 above the soles, so a seat at 0.5 puts the model's origin at -0.2. The legs
    // are bent to make up for it: the boots end at 0.05, not below the floor.
    EXPECT_NEAR(body.position().y + model(body).position().y + 0.7f, seat.y, 0.001f) << "its hips are on the seat";
    const Visual& boot = part(body, "LegLeft");
    EXPECT_NEAR(boot.bounds().moved(boot.world_transform()).low.y, seat.y - 0.45f, 0.01f)
        << "its feet are on the floor";
    body.set_pose("");
    pass(0.05);
    EXPECT_EQ(model(body).position().y, 0);

    body.set_pose("asleep", seat, east);
    pass(2);
    // The body is moved 1.55 from the given place in the direction it faces, here +x, which gives
    // 2.55.
    EXPECT_NEAR(body.position().x, 1 + 1.55f, 0.001f);
    EXPECT_EQ(face(body).get<float>("asleep"), 1);
    EXPECT_FALSE(part(body, "LegLeft").visible()) << "they are under the blanket";
    // That is 0.05 short of a quarter turn, 1.5708, so it doesn't lie quite flat.
    EXPECT_NEAR(model(body).turn().x, -1.5208f, 0.001f);
    EXPECT_GT(part(body, "Torso").scale().z, 1) << "it breathes";
    EXPECT_TRUE(body.find("Overhead")->visible());
    // The checks that follow have no frame in between, so waking has to put the body upright at
    // once, without the movement of getting up.
    body.wake_now();
    EXPECT_EQ(model(body).turn().x, 0);
    EXPECT_TRUE(body.find("shadow")->visible());
    body.set_target_cell({0, 0});
    pass(1);
    EXPECT_EQ(body.position(), glm::vec3(0));
    // The breath is a scale on the torso, and it must be taken off again on waking.
    EXPECT_EQ(part(body, "Torso").scale().z, 1);
}

TEST_F(PeopleTest, LieDownAndGetUp) {
    PersonNode& body = person();
    body.set_health(5, 20);
    EXPECT_TRUE(body.find("HealthBar")->shown());
    body.flash();
    // The 0.2 comes on top of the usual height of who lies, also 0.2 in FallInALeapAndRunOn, which
    // makes 0.4.
    body.lie_down(false, 0.2f, false);
    pass(0.5);
    EXPECT_NEAR(model(body).turn().x, -1.5708f, 0.001f);
    EXPECT_NEAR(model(body).position().y, 0.4f, 0.001f);
    EXPECT_EQ(part(body, "Torso").flash.a, 0) << "a blow isn't seen for ever on who lies";
    // News about the health must not bring back the bar of somebody who is lying.
    body.set_health(1, 20);
    EXPECT_FALSE(body.find("HealthBar")->shown());
    body.get_up();
    // The name stays away while it gets up and is back after 0.95 s, when it stands.
    pass(0.3);
    EXPECT_FALSE(body.find("Name")->shown());
    pass(0.65);
    EXPECT_EQ(model(body).turn().x, 0);
    EXPECT_TRUE(body.find("Name")->shown());
}

TEST_F(PeopleTest, FallInALeapAndRunOn) {
    for (const char* form : {"", "ram", "pigeon"}) {
        PersonNode& body = person();
        // Of the three shapes, just the pigeon is on the wing. An empty name is fine here, for its
        // first character is the closing zero.
        body.set_form(form, *form == 'p');
        pass(0.5);
        body.set_target_cell({2, 0});
        body.jump();
        pass(0.2);
        const float up = model(body).position().y;
        EXPECT_GT(up, 0.4f);
        body.lie_down();
        // No frame has passed since lie_down, so this shows that the fall begins at the height of
        // the leap and doesn't jump to the ground first.
        EXPECT_EQ(model(body).position().y, up) << "it falls from where it is";
        pass(0.6);
        EXPECT_EQ(body.position(), glm::vec3(2, 0, 0)) << "and lies in its cell";
        EXPECT_NEAR(model(body).position().y, 0.2f, 0.001f);
        if (const auto* const beast = static_cast<Node3D*>(body.find("Form"))) EXPECT_EQ(beast->position().y, 0);

        // It is struck down while it is still partly up. The second fall must end at the full
        // quarter turn, wherever it began.
        body.get_up();
        pass(0.2);
        body.lie_down();
        pass(0.6);
        EXPECT_NEAR(model(body).turn().x, -1.5708f, 0.001f) << "struck again while it got up";
        body.get_up();
        pass(0.2);
        // It gets a new cell every 0.1 s and starts while it is still getting up. The running must
        // not keep the rest of that tilt.
        for (int x = 3; x < 9; ++x) {
            body.set_target_cell({x, 0});
            pass(0.1);
        }
        EXPECT_GT(body.position().x, 6);
        EXPECT_NEAR(model(body).turn().x, 0, 0.01f) << "it runs upright";
        // The next round puts another body in the same place, so this one is taken out of the
        // scene first.
        body.free_now();
    }
}

TEST_F(PeopleTest, HoldOutTheirArmsToCarry) {
    PersonNode& body = person("player", LOOK);
    body.set_carrying("frog");
    body.set_tint(TintLook{});
    pass(0.1);
    const auto* const frog = static_cast<MeshNode*>(body.find("Creature")->child("Body"));
    for (const char* arm : {"ArmLeft", "ArmRight"}) {
        // The hand is 0.55 below the shoulder in the arm's own space, so to_world takes the arm's
        // turn into account.
        const glm::vec3 hand = part(body, arm).to_world({0, -0.55f, 0});
        EXPECT_NEAR(hand.y, static_cast<Node3D*>(body.find("Creature"))->world_position().y, 0.15f) << "under the frog";
        EXPECT_GT(hand.z, 0.3f);
    }
    EXPECT_NE(part(body, "Torso").overlay(), nullptr);
    EXPECT_EQ(frog->overlay(), nullptr) << "a spell on the body is none on what it carries";
    body.set_carrying("");
    pass(0.05);
    EXPECT_EQ(body.find("Creature"), nullptr);
    EXPECT_EQ(part(body, "ArmLeft").turn().z, 0);

    body.set_form("ram", false);
    // The colour comes before the load, so the load has to take it on when it is made. The second
    // colour further down has to reach the load that is already there.
    body.set_carried_colour("#2d6a4f");
    body.set_carrying("land-portal");
    const Node& back = *body.find("Form");
    // The ring is looked up afresh with each call, so it doesn't matter whether a new colour
    // changes the ring or replaces it.
    const auto ring = [&back] {
        return static_cast<PlainMaterial&>(*static_cast<const Visual&>(*back.find("portal_ring")).material()).colour;
    };
    EXPECT_EQ(ring(), hex("2d6a4f")) << "its owner's";
    EXPECT_FALSE(back.find("portal_sign"));
    body.set_carried_colour("#2b4a7a");
    EXPECT_EQ(ring(), hex("2b4a7a"));
}

TEST_F(PeopleTest, LightUpTheGroundWithTheirLamps) {
    PersonNode& body = person("player", LOOK);
    body.set_carrying("lamp");
    const auto* const light = static_cast<Node3D*>(body.find("GroundLight"));
    ASSERT_TRUE(light);
    EXPECT_TRUE(light->shown());
    // The light lies at the feet and not at the lamp, and is more than 4 wide.
    EXPECT_NEAR(light->world_position().y, body.position().y, 0.05f);
    EXPECT_GT(light->bounds().moved(light->world_transform()).size().x, 4);
    // In the water the light is hidden but still there. It goes for good when the lamp is put
    // down.
    body.set_swimming(true, 0);
    EXPECT_FALSE(light->shown()) << "there is no ground";
    body.set_carrying("");
    EXPECT_FALSE(body.find("GroundLight"));
}
