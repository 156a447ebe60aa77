// Things that are built to told measures, and what they do.
#include <gmock/gmock.h>

#include "client/models/model_parts.h"
#include "client/models/models.h"
#include "client/models/tower_model.h"
#include "scene/scene.h"
#include "text/world_text.h"

namespace {

using testing::ElementsAre;

std::unique_ptr<Node3D> object(const std::string& name) { return Models::make("objects/" + name, {}); }

std::size_t triangles(const Node& of, const char* piece) {
    return of.child<MeshNode>(piece)->mesh()->surfaces().front().corner_count() / 3;
}

TEST(Objects, StandWhereTheirCellsAre) {
    const struct {
        const char* name;
        glm::vec3 low, high;  // of what it fills, give or take a little
    } cases[] = {
        {"bushberry_bush", {-0.45f, 0, -0.42f}, {0.43f, 0.75f, 0.37f}},
        {"heart_leaf_bush", {-0.98f, 0, -0.98f}, {0.98f, 2.48f, 0.98f}},
        {"crumbling_outcrop", {-0.71f, -0.16f, -0.8f}, {0.76f, 1.41f, 0.94f}},
        {"campfire", {-0.43f, 0, -0.43f}, {0.43f, 0.26f, 0.43f}},
        {"ingredient_patch", {-0.5f, 0, -0.5f}, {0.5f, 0.14f, 0.5f}},
        {"pigeon_roost", {-0.874f, 0, -0.874f}, {0.874f, 3.96f, 0.874f}},
        {"moon_well", {-0.64f, 0, -0.6f}, {0.75f, 2.86f, 0.6f}},
        {"table", {-1.438f, 0, -0.525f}, {1.438f, 1.495f, 0.665f}},
        {"signpost", {-0.79f, 0, -0.24f}, {0.79f, 2.055f, 0.12f}},
    };
    for (const auto& c : cases) {
        const auto model = object(c.name);
        Box box;
        model->walk([&](const Node& node) {
            const auto* const mesh = dynamic_cast<const MeshNode*>(&node);
            if (mesh && mesh->mesh()) box.add(mesh->own_bounds().moved(mesh->world_transform()));
            return true;
        });
        EXPECT_LT(glm::distance(box.low, c.low), 0.09f)
            << c.name << ' ' << box.low.x << ' ' << box.low.y << ' ' << box.low.z;
        EXPECT_LT(glm::distance(box.high, c.high), 0.09f)
            << c.name << ' ' << box.high.x << ' ' << box.high.y << ' ' << box.high.z;
    }
}

TEST(Objects, ShareWhatTheyAreMadeOf) {
    const struct {
        const char* name;
        const char* piece;
        std::size_t triangles;
    } cases[] = {
        {"bushberry_bush", "Crown", 280},   {"bushberry_bush", "Berries", 864}, {"heart_leaf_bush", "Crown", 1044},
        {"heart_leaf_bush", "Leaves", 300}, {"lily_pad", "Pads", 174},          {"lily_pad", "Flower", 70},
        {"frogspawn", "Jelly", 3456},       {"campfire", "Ring", 640},          {"crumbling_outcrop", "Rock", 96},
        {"ingredient_patch", "Bed", 204},   {"pigeon_roost", "Wood", 810},      {"moon_well", "Stone", 1290},
        {"moon_well", "Crescent", 160},     {"moon_well", "Wood", 526},         {"table", "Bench", 1388},
        {"signpost", "Post", 108},
    };
    for (const auto& c : cases) {
        const auto one = object(c.name), other = object(c.name);
        EXPECT_EQ(triangles(*one, c.piece), c.triangles) << c.name << ' ' << c.piece;
        EXPECT_EQ(one->child<MeshNode>(c.piece)->mesh(), other->child<MeshNode>(c.piece)->mesh()) << c.name;
    }
}

TEST(Towers, AreAsTallAsTheirMaterialAndHeadWant) {
    const struct {
        const char* material;
        std::array<double, 5> heights;
    } cases[] = {{"stone", {1.67, 2.14, 1.804, 2.076, 2.15}},
                 {"gold", {2.0875, 2.675, 2.255, 2.595, 2.6875}},
                 {"charcoal", {1.25, 1.72, 1.384, 1.656, 1.849}},
                 {"silver", {1.97, 2.44, 2.104, 2.376, 2.365}}};
    for (const auto& c : cases)
        for (std::size_t i = 0; i < c.heights.size(); ++i) {
            constexpr std::array TYPES = {"lightning", "fireball", "healing", "health", ""};
            const Value spec = Value::object({{"type", TYPES[i]}, {"material", c.material}, {"blocks", i == 4}});
            const TowerModel tower(*TowerLooks::spec_of(spec));
            EXPECT_NEAR(tower.height(), c.heights[i], 0.005) << c.material << ' ' << TYPES[i];
            EXPECT_EQ(tower.child("socket_orb") != nullptr, i != 4);
        }
}

TEST(Signpost, PaintsNoLineWiderThanItsBoard) {
    const auto sign = object("signpost");
    const auto widths = [&](const char* title, const char* small) {
        sign->offers<ModelParts::Worded>()->set_words(title, small);
        std::vector<double> all;
        for (const auto& child : sign->children())
            if (const auto* const line = dynamic_cast<const WorldText*>(child.get()))
                all.push_back(static_cast<double>(line->size().x));
        return all;
    };
    for (const double width : widths("Stove", "Fire Crystal")) EXPECT_LT(width, 0.84);
    EXPECT_THAT(widths("Welcome to the Old Grove", "Every sign here is a spell, and every spell a sign"),
                ElementsAre(testing::DoubleNear(0.84, 0.001), testing::DoubleNear(0.84, 0.001)));
}

TEST(Roost, HasAPerchOnEachSide) {
    const auto roost = object("pigeon_roost");
    roost->set_position({10, 1, 20});
    const auto* const perches = roost->offers<ModelParts::Perches>();
    const struct {
        glm::vec3 from;
        int salt;
        glm::vec3 perch;  // from the foot
        double yaw;
    } cases[] = {
        {{5, 0, 0}, 1, {0.76f, 2.508f, 0}, 1.5708},      {{5, 0, 0}, 2, {0.76f, 2.508f, 0.19f}, 1.3258},
        {{5, 0, 0}, -1, {0.76f, 2.508f, 0.19f}, 1.3258}, {{0, 3, 0}, 1, {0, 2.508f, 0.76f}, 0},
        {{2, 0, 2}, 2, {0.76f, 2.508f, 0.76f}, 0.7854},  {{2, 0, 2}, 0, {0.76f, 2.508f, 0.57f}, 0.9273},
    };
    for (const auto& c : cases) {
        const glm::vec3 perch = perches->perch_for(roost->position() + c.from, c.salt);
        EXPECT_LT(glm::distance(perch - roost->position(), c.perch), 0.001f) << c.from.x << ' ' << c.salt;
        EXPECT_NEAR(perches->outward_yaw(perch), c.yaw, 0.001);
    }
    Scene scene;
    View& picture = scene.root().make<View>();
    picture.add(object("pigeon_roost"));
    EXPECT_TRUE(scene.group("pigeon_roosts").empty()) << "nobody lands in a picture";
    scene.root().add(object("pigeon_roost"));
    EXPECT_EQ(scene.group("pigeon_roosts").size(), 1u);
}

TEST(LilyPads, LookTheSameWhereverOneComesFrom) {
    Scene scene;
    int flowers = 0;
    const auto settle = [&](int x, int z) {
        Node3D& pad = scene.root().add(object("lily_pad"));
        pad.set_position({x, 0, z});
        scene.frame(0.01);
        return std::pair(pad.child<MeshNode>("Pads")->turn().y, pad.child("Flower")->visible());
    };
    for (int i = 0; i < 300; ++i) {
        const auto look = settle(i % 20, i / 20);
        flowers += look.second;
        if (i < 5) EXPECT_EQ(settle(i % 20, i / 20), look);
    }
    EXPECT_NEAR(flowers, 100, 30);
}

TEST(Chests, SwingTheirLidsOnce) {
    Scene scene;
    Node3D& chest = scene.root().add(object("chest"));
    const auto lid = [&] { return glm::degrees(chest.child<Node3D>("Lid")->turn().x); };
    auto* const opens = chest.offers<ModelParts::Opens>();
    opens->set_open(true);
    scene.frame(0.1);
    const float half = lid();
    EXPECT_LT(half, -20);
    opens->set_open(true);
    for (int i = 0; i < 20; ++i) scene.frame(0.02);
    EXPECT_NEAR(lid(), -115, 0.1);
    opens->set_open(false);
    scene.frame(0.1);
    EXPECT_GT(lid(), -110);
    for (int i = 0; i < 20; ++i) scene.frame(0.02);
    EXPECT_NEAR(lid(), 0, 0.1);
}

class Rugs : public testing::Test {
protected:
    void pass(double seconds) {
        for (; seconds > 1e-9; seconds -= 0.01) scene.frame(0.01);
    }
    Scene scene;
    Node3D& rug = scene.root().add(object("rugs/golden_sun"));
    ModelParts::Rolls& rolls = *rug.offers<ModelParts::Rolls>();
    MeshNode& sheet = *rug.child<MeshNode>("Laid");
    MeshNode& roll = *rug.child<MeshNode>("Roll");
};

TEST_F(Rugs, UnrollFromTheirFoot) {
    const auto at_rest = sheet.surface_material(0);
    EXPECT_FALSE(roll.visible());
    rolls.unroll();
    EXPECT_FALSE(sheet.visible());
    EXPECT_LT(glm::distance(roll.position(), {0, 0.152f, 1.335f}), 0.001f);
    pass(0.2);  // half of it: the sine's way is 1/2 at a third of the time
    EXPECT_NEAR(sheet.position().z + sheet.scale().z * 1.485f, 1.485, 0.001) << "its foot stays";
    EXPECT_NEAR(sheet.scale().z, 0.5, 0.03);
    EXPECT_NE(sheet.surface_material(0), at_rest) << "others of its pattern lie still";
    pass(0.5);
    EXPECT_FALSE(roll.visible());
    EXPECT_EQ(sheet.surface_material(0), at_rest);
    EXPECT_EQ(sheet.scale().z, 1);
}

TEST_F(Rugs, NeverStandOnEnd) {
    rolls.roll_up();
    EXPECT_FLOAT_EQ(roll.turn().z, PI / 2);
}

TEST_F(Rugs, TurnRoundOnTheWay) {
    int ends = 0;
    rolls.rolled_up.connect([&] { ++ends; });
    rolls.unroll();
    pass(0.2);
    const float laid = sheet.scale().z;
    rolls.roll_up();
    pass(0.01);
    EXPECT_NEAR(sheet.scale().z, laid, 0.02);
    rolls.unroll();
    pass(1);
    EXPECT_EQ(ends, 0);
    rolls.roll_up();
    pass(0.5);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(rug.visible());
}

TEST_F(Rugs, ShowTheirOutlineFromAbove) {
    const auto& normals = sheet.mesh()->surfaces().front().normals;
    EXPECT_TRUE(std::any_of(normals.begin(), normals.end(), [](const glm::vec3& one) { return one.y < 0; }))
        << "outlines are seen from inside";
}

TEST(BakedScenery, IsOneMeshInTheColoursOfItsFile) {
    const auto tower = object("lightning_tower"), other = object("lightning_tower");
    EXPECT_EQ(tower->children().front()->name(), "Body");
    EXPECT_TRUE(tower->child("socket_orb"));
    const auto& mesh = tower->child<MeshNode>("Body")->mesh();
    EXPECT_EQ(mesh, other->child<MeshNode>("Body")->mesh());
    const Surface& shape = mesh->surfaces().front();
    const auto copper = std::count_if(shape.colours.begin(), shape.colours.end(),
                                      [](const Colour& one) { return one.r > 1.4f * one.g && one.g > 1.4f * one.b; });
    EXPECT_GT(copper, 100);
    EXPECT_EQ(std::count(shape.colours.begin(), shape.colours.end(), Colour()), 0);
    for (const glm::vec3& normal : shape.normals) ASSERT_NEAR(glm::length(normal), 1, 1e-4);
}

TEST(HeroBench, CarriesAnIslandThatFits) {
    const auto bench = object("oba_bench");
    const auto& island = bench->child<MeshNode>("Land")->mesh();
    ASSERT_TRUE(island);
    const Surface& land = island->surfaces().front();
    EXPECT_LE(land.corner_count() / 3, 5000u);
    EXPECT_LE(island->bounds().size().x, 0.6);
    EXPECT_LE(island->bounds().size().z, 1.16);
    std::size_t green = 0, blue = 0;
    for (const Colour& colour : land.colours) {
        green += colour.g > std::max(colour.r, colour.b);
        blue += colour.b > std::max(colour.r, colour.g);
    }
    EXPECT_GT(green, land.colours.size() / 2);
    EXPECT_GT(blue, 20u);
}

}  // namespace
