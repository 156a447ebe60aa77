// Models: what a glTF file becomes, and what happens to a broken one.
#include "scene/model.h"

#include <gmock/gmock.h>

#include "core/files.h"
#include "core/log.h"
#include "core/random.h"
#include "scene/skeleton.h"

namespace {

constexpr const char* APPRENTICE = "models/apprentice.glb";

// A file around a text, with three corners and their indices as its numbers, and a picture.
std::string glb(const std::string& text, const std::string& picture = "") {
    std::string file, block;
    const auto whole = [](std::string& to, std::uint32_t value) {
        to.append(reinterpret_cast<const char*>(&value), 4);
    };
    // 36 bytes of positions and then 12 of indices, just as the views in TRIANGLE divide them; a
    // picture therefore begins at byte 48.
    for (const float number : {0.f, 0.f, 0.f, 1.f, 0.f, 0.f, 0.f, 1.f, 0.f})
        block.append(reinterpret_cast<const char*>(&number), 4);
    for (const std::uint32_t index : {0u, 1u, 2u}) whole(block, index);
    block += picture;
    // Fills the text with spaces to a multiple of four, as the format asks: 10 characters get 2,
    // and 12 get none thanks to the outer remainder.
    const std::string padded = text + std::string((4 - text.size() % 4) % 4, ' ');
    // The 28 is the seven numbers of four bytes written around text and block: five here and two
    // after the text.
    for (const std::uint32_t value : {0x46546c67u, 2u, static_cast<std::uint32_t>(28 + padded.size() + block.size()),
                                      static_cast<std::uint32_t>(padded.size()), 0x4e4f534au})
        whole(file, value);
    file += padded;
    whole(file, static_cast<std::uint32_t>(block.size()));
    whole(file, 0x004e4942);
    return file + block;
}

// The tests below change this by searching for exact pieces of it, spaces included, so rewording
// it can leave them with nothing to replace.
const char* const TRIANGLE = R"({"bufferViews": [{"byteLength": 36}, {"byteOffset": 36, "byteLength": 12}],
    "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
                  {"bufferView": 1, "componentType": 5125, "count": 3, "type": "SCALAR"}],
    "materials": [{"name": "leaf", "pbrMetallicRoughness": {"baseColorFactor": [0.5, 0, 0, 1]}, "alphaMode": "MASK"}],
    "meshes": [{"name": "flag", "primitives": [{"attributes": {"POSITION": 0}, "indices": 1, "material": 0}]}],
    "nodes": [{"name": "pole", "translation": [0, 2, 0], "children": [1]},
              {"name": "cloth", "mesh": 0, "rotation": [0, 1, 0, 0], "scale": [2, 2, 2]}]})";

}  // namespace

TEST(Model, BecomesNodes) {
    const auto model = Model::read(glb(TRIANGLE));
    ASSERT_TRUE(model);
    const auto whole = model->make(), other = model->make();
    const auto* const cloth = dynamic_cast<MeshNode*>(whole->find("cloth"));
    ASSERT_TRUE(cloth);
    EXPECT_EQ(cloth->parent()->name(), "pole");
    // Scaled by 2, the point is (2, 2, 0); the half turn about y makes it (-2, 2, 0), and the pole
    // lifts it to (-2, 4, 0).
    EXPECT_LT(glm::distance(cloth->to_world({1, 1, 0}), {-2, 4, 0}), 1e-5f);
    EXPECT_EQ(cloth->mesh(), other->first<MeshNode>()->mesh());
    EXPECT_EQ(cloth->mesh()->name, "flag");
    const Surface& surface = cloth->mesh()->surfaces()[0];
    EXPECT_EQ(surface.normals[0], glm::vec3(0, 0, 1));  // toward the front that the file means
    const auto& material = dynamic_cast<const PlainMaterial&>(*surface.material);
    EXPECT_EQ(material.name, "leaf");
    // Linear 0.5 is about 0.735 in sRGB, which is 188 of 255, or bc.
    EXPECT_EQ(material.colour.to_hex(), "bc0000");  // the file's factors are linear
    // The file names no cutoff, and glTF's default for MASK is 0.5.
    EXPECT_EQ(material.cut_below, 0.5f);
}

TEST(Model, BringsItsBonesAndClips) {
    const std::unique_ptr<Node3D> body = ModelShelf::make(APPRENTICE);
    ASSERT_TRUE(body);
    Skeleton* const skeleton = body->first<Skeleton>();
    ASSERT_TRUE(skeleton);
    EXPECT_THAT(skeleton->clips.names(), testing::ElementsAre("Idle", "Walk"));
    const auto* const mesh = skeleton->child<MeshNode>("Body");
    ASSERT_TRUE(mesh);
    EXPECT_NEAR(body->bounds().high.y, 2.08f, 0.01f);
    EXPECT_NEAR(glm::vec3(skeleton->place(skeleton->bone("LeftHand"))[3]).x, 0.36f, 1e-4f);

    // At rest every corner is where the file has it.
    const std::vector<glm::mat4>& bones = mesh->pose->bone_matrices();
    ASSERT_EQ(bones.size(), skeleton->rig().bones().size());
    // A point off the origin is used because a bone that only turned or scaled about the origin
    // would leave the origin itself in place.
    for (const glm::mat4& bone : bones)
        EXPECT_LT(glm::distance(glm::vec3(bone * glm::vec4(1, 1, 1, 1)), {1, 1, 1}), 1e-4f);
}

TEST(Model, FastensThingsToBones) {
    // In the first file one node stands above both joints and becomes the skeleton, name and all.
    // In the second the topmost joint has no parent, so the skeleton has to get the name expected
    // here in another way.
    const std::pair<const char*, const char*> skeletons[] = {
        {"rig", R"([{"name": "rig", "children": [1]}, {"name": "neck", "children": [2]},
                    {"name": "head", "translation": [0, 1, 0], "children": [3]},
                    {"name": "hat", "mesh": 0, "translation": [0, 1, 0]}])"},
        {"Skeleton", R"([{"name": "spare"}, {"name": "neck", "children": [2]},
                         {"name": "head", "translation": [0, 1, 0], "children": [3]},
                         {"name": "hat", "mesh": 0, "translation": [0, 1, 0]}])"},
    };
    for (const auto& [name, nodes] : skeletons) {
        SCOPED_TRACE(name);
        std::string text = TRIANGLE;
        // Everything from the nodes on is replaced, the closing brace too, so the new text has to
        // end the object itself. The joints are listed child first, yet the rig must put the
        // parent first: head is bone 1.
        text.replace(text.find("[{\"name\": \"pole"), std::string::npos,
                     std::string(nodes) + R"(, "skins": [{"joints": [2, 1]}]})");
        const auto model = Model::read(glb(text));
        ASSERT_TRUE(model);
        Scene scene;
        Node3D& whole = scene.root().add(model->make());
        Skeleton* const skeleton = whole.first<Skeleton>();
        ASSERT_TRUE(skeleton);
        EXPECT_EQ(skeleton->name(), name);
        ASSERT_EQ(skeleton->rig().bones().size(), 2u);
        EXPECT_EQ(skeleton->rig().bones()[1].name, "head");
        const auto& hat = dynamic_cast<Node3D&>(*whole.find("hat"));
        EXPECT_EQ(hat.world_position(), glm::vec3(0, 2, 0));
        struct Nod final : BoneModifier {
            void change(Skeleton& bones, double) override {
                bones.set_turn(bones.bone("head"), glm::angleAxis(1.5707963f, glm::vec3(1, 0, 0)));
            }
        };
        skeleton->add_modifier(std::make_shared<Nod>());
        scene.frame(0);
        // A quarter turn of the head about x swings the hat's offset from (0, 1, 0) to (0, 0, 1),
        // which is added to the head's own place at (0, 1, 0).
        EXPECT_LT(glm::distance(hat.world_position(), {0, 1, 1}), 1e-5f);
    }
}

TEST(Model, IsFoundByItsPath) {
    Log::Catch quiet([](Log::Level, std::string_view) {});
    EXPECT_FALSE(ModelShelf::has("things/kettle"));
    EXPECT_FALSE(ModelShelf::make("things/kettle"));
    ModelShelf::add("things/kettle", [] { return std::make_unique<Node3D>("kettle"); });
    EXPECT_TRUE(ModelShelf::has("things/kettle"));
    EXPECT_EQ(ModelShelf::make("things/kettle")->name(), "kettle");
    EXPECT_TRUE(ModelShelf::has(APPRENTICE));
    EXPECT_EQ(ModelShelf::file(APPRENTICE), ModelShelf::file(APPRENTICE));
}

TEST(Model, TakesNoPictureButPngs) {
    const Log::Catch quiet([](Log::Level, std::string_view) {});
    const Picture leaf(8, 8, {0, 1, 0, 1});
    // Only the encoding of the picture differs between the two rounds. The text names no type, so
    // the reader has to tell it from the bytes, and a JPEG costs the whole model.
    for (const bool is_png : {true, false}) {
        const std::string picture = is_png ? leaf.to_png() : leaf.to_jpeg();
        std::string text = TRIANGLE;
        text =
            Text::replace(text, R"("byteLength": 12})",
                          Text::format(R"("byteLength": 12}, {"byteOffset": 48, "byteLength": %d})", picture.size()));
        text = Text::replace(text, R"("materials")",
                             R"("images": [{"bufferView": 2}], "textures": [{"source": 0}], "materials")");
        text = Text::replace(text, R"("baseColorFactor")", R"("baseColorTexture": {"index": 0}, "baseColorFactor")");
        EXPECT_EQ(Model::read(glb(text, picture)) != nullptr, is_png);
    }
}

TEST(Model, RefusesBrokenFiles) {
    Log::Catch quiet([](Log::Level, std::string_view) {});
    // Among the faults are more corners than their view holds, a view that runs past the end of
    // the block, references to things that are not there, and a node that is its own child.
    const std::pair<const char*, const char*> faults[] = {
        {R"("count": 3, "type": "VEC3")", R"("count": 4, "type": "VEC3")"},
        {R"("byteLength": 36)", R"("byteLength": 99)"},
        {R"("byteOffset": 36)", R"("byteOffset": -4)"},
        {R"("indices": 1)", R"("indices": 7)"},
        {R"("material": 0)", R"("material": 1)"},
        {R"("children": [1])", R"("children": [0])"},
        {R"("mesh": 0)", R"("mesh": 0, "skin": 0)"},
        {R"("5125")", R"("1")"},
        {R"("nodes": [{"name": "pole", "translation": [0, 2, 0], "children": [1]},)",
         R"("skins": [{"joints": [3]}, {"joints": [3, 4]}],
            "nodes": [{"children": [2, 4]}, {}, {"children": [3]}, {"name": "shared by two skeletons"}, {},)"},
    };
    for (const auto& [from, to] : faults) {
        std::string text = TRIANGLE;
        const std::size_t at = text.find(from);
        if (at == std::string::npos) continue;
        text.replace(at, std::string_view(from).size(), to);
        EXPECT_FALSE(Model::read(glb(text))) << to;
    }

    // Whatever bytes change, it is refused or can be made.
    const std::string whole = GameFiles::read(APPRENTICE).value();
    // 11 is one byte short of the file's header of 12, and 19 is one short of the end of the first
    // chunk's header, which takes 8 more.
    for (const std::size_t length :
         {std::size_t{0}, std::size_t{11}, std::size_t{19}, whole.size() / 2, whole.size() - 1})
        EXPECT_FALSE(Model::read(whole.substr(0, length)));
    Random random(5);
    // The changes begin after those 20 bytes, in the JSON text. The file has to be longer than
    // text_end, or the writes would fall outside it.
    const std::size_t text_end = 20 + 9000;
    for (int i = 0; i < 300; ++i) {
        std::string changed = whole;
        for (int flips = 0; flips < 3; ++flips)
            changed[static_cast<std::size_t>(random.whole(20, static_cast<std::int64_t>(text_end)))] =
                static_cast<char>(random.whole('0', '9'));
        // Digits often leave the JSON readable but spoil its counts and references. Being refused
        // is fine; what is accepted must survive being made.
        if (const auto model = Model::read(changed)) model->make();
    }
}
