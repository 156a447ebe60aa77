/*
 * Builds small skinned glTF files in memory, packs them with their descriptions into one pack file
 * in the temporary directory, and lays that pack over the game's "bodies/". A table of bones goes
 * through body, which works out vertices, weights, joints and clips and hands the lists of numbers
 * to Glb; Glb gathers them in one binary block and writes it behind its JSON. Nodes are pushed in
 * the order of the bones, so one index serves as bone, joint and node. Packing happens once in a
 * process, while the bodies are read again at each call.
 */
#include "small_sets.h"

#include <cstring>
#include <filesystem>

#include "client/rigged/body_set.h"
#include "core/files.h"
#include "core/json.h"

namespace {

// A glTF file, all of whose numbers are floats.
class Glb {
public:
    Value about = Value::object({{"bufferViews", Value::array()}, {"accessors", Value::array()}});

    // Appends the list to the block and describes it by one view and one accessor. Both arrays
    // grow together, so an accessor and its view share an index, which is also what is returned.
    // The offset must be taken before the block grows.
    int numbers(const std::vector<float>& list, const char* type, int width) {
        Value view = Value::object({{"byteOffset", _block.size()}, {"byteLength", list.size() * sizeof(float)}});
        about.entries().find("bufferViews")->push(std::move(view));
        Value& accessors = *about.entries().find("accessors");
        accessors.push(Value::object({{"bufferView", accessors.size()},
                                      {"componentType", 5126},
                                      {"count", list.size() / static_cast<std::size_t>(width)},
                                      {"type", type}}));
        _block.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(float));
        return static_cast<int>(accessors.size()) - 1;
    }
    std::string file() const {
        std::string text = Json::write(about), whole;
        // The JSON is filled up with spaces to a multiple of four bytes: 10 characters get 2 more,
        // 12 get none. The block needs no filling, as it holds nothing but four-byte floats.
        text.append((4 - text.size() % 4) % 4, ' ');
        const auto add = [&whole](std::uint32_t value) { whole.append(reinterpret_cast<const char*>(&value), 4); };
        // The 28 bytes are the file's head of three words, 12, and the two chunk heads of two
        // words, 8 each.
        add(0x46546c67), add(2), add(static_cast<std::uint32_t>(28 + text.size() + _block.size()));
        add(static_cast<std::uint32_t>(text.size())), add(0x4e4f534a);
        whole += text;
        add(static_cast<std::uint32_t>(_block.size())), add(0x004e4942);
        return whole + _block;
    }

private:
    std::string _block;
};

struct Bone {
    const char* name;
    int parent;
    float x, y, z;  // in its parent
};
// Parents are indices into the same table, -1 for a root. Places add up along them: the right hand
// is at x = -0.2 and y = 1 + 0.1 + 0.1 + 0.1 + 0.1 - 0.5 = 0.9. Motions name their bones by these
// indices too, so a new row in the middle shifts both.
constexpr Bone PERSON[] = {{"Hips", -1, 0, 1, 0},
                           {"Spine", 0, 0, 0.1f, 0},
                           {"Chest", 1, 0, 0.1f, 0},
                           {"UpperChest", 2, 0, 0.1f, 0},
                           {"Head", 3, 0, 0.3f, 0},
                           {"LeftUpperArm", 3, 0.2f, 0.1f, 0},
                           {"RightUpperArm", 3, -0.2f, 0.1f, 0},
                           {"RightHand", 6, 0, -0.5f, 0},
                           {"LeftUpperLeg", 0, 0.1f, 0, 0},
                           {"RightUpperLeg", 0, -0.1f, 0, 0}};
constexpr Bone BEAST[] = {{"Hips", -1, 0, 0.8f, 0},
                          {"Head", 0, 0, 0.4f, 0.9f},
                          {"Jaw", 1, 0, 0, 0.3f},
                          {"LeftWing", 0, 0.3f, 0.2f, 0},
                          {"RightWing", 0, -0.3f, 0.2f, 0}};

// Its own bone turns about x, to as many degrees as it is long in hundredths of a second.
struct Motion {
    const char* name;
    float seconds;
    int bone;
};

// The node of bone i has index i, and the two extra nodes come after them, at N and N + 1. With no
// motions the file has a body but an empty list of animations.
template <std::size_t N>
std::string body(const Bone (&bones)[N], const std::vector<Motion>& motions) {
    Glb glb;
    Value nodes = Value::array(), joints = Value::array(), roots = Value::array();
    std::vector<float> places, normals, hangs_on, weights, back;
    for (std::size_t i = 0; i < N; ++i) {
        float x = 0, y = 0, z = 0;
        // Walks up to the root and sums the offsets, which gives the bone's place in the whole
        // body; that is enough because no bone is turned at rest.
        for (int bone = static_cast<int>(i); bone >= 0; bone = bones[bone].parent)
            x += bones[bone].x, y += bones[bone].y, z += bones[bone].z;
        Value children = Value::array();
        for (std::size_t child = 0; child < N; ++child)
            if (bones[child].parent == static_cast<int>(i)) children.push(child);
        nodes.push(Value::object({{"name", bones[i].name},
                                  {"translation", Value::array({bones[i].x, bones[i].y, bones[i].z})},
                                  {"children", std::move(children)}}));
        joints.push(i);
        if (bones[i].parent < 0) roots.push(i);
        // A triangle at each bone.
        for (const auto& [dx, dy] : {std::pair{-0.2f, 0.0f}, {0.2f, 0.0f}, {0.0f, 0.4f}}) {
            // Three corners in a row make a triangle, as the mesh has no index list. They hang
            // with their whole weight on bone i, so they move exactly as it does.
            places.insert(places.end(), {x + dx, y + dy, z});
            normals.insert(normals.end(), {0, 0, 1});
            hangs_on.insert(hangs_on.end(), {static_cast<float>(i), 0, 0, 0});
            weights.insert(weights.end(), {1, 0, 0, 0});
        }
        // The inverse of the bone's rest matrix, column by column. A pure shift is undone by the
        // negated shift in the last column, so at rest the vertices stay where they were put.
        back.insert(back.end(), {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -x, -y, -z, 1});
    }
    nodes.push(Value::object({{"name", "Rig"}, {"children", std::move(roots)}}));
    nodes.push(Value::object({{"name", "Body"}, {"mesh", 0}, {"skin", 0}}));
    // The braces are worked through from left to right, so these become accessors 0 to 3 and the
    // matrices below number 4.
    const Value corners = Value::object({{"POSITION", glb.numbers(places, "VEC3", 3)},
                                         {"NORMAL", glb.numbers(normals, "VEC3", 3)},
                                         {"JOINTS_0", glb.numbers(hangs_on, "VEC4", 4)},
                                         {"WEIGHTS_0", glb.numbers(weights, "VEC4", 4)}});
    glb.about.set(
        "meshes",
        Value::array({Value::object({{"primitives", Value::array({Value::object({{"attributes", corners}})})}})}));
    glb.about.set("skins", Value::array({Value::object({{"joints", std::move(joints)},
                                                        {"inverseBindMatrices", glb.numbers(back, "MAT4", 16)}})}));
    glb.about.set("nodes", std::move(nodes));

    Value animations = Value::array();
    for (const Motion& motion : motions) {
        // Half the final angle in radians, as a quaternion wants it: 100 degrees a second are
        // 1.7453293, and half of that is 0.8726646.
        const float half = motion.seconds * 0.8726646f;
        // The clip starts at half its final turn: one of 1 second goes from 50 to 100 degrees, one
        // of 2 seconds from 100 to 200. Clips of different length can so be told apart by the
        // angle of their bone.
        const Value sampler = Value::object({{"input", glb.numbers({0, motion.seconds}, "SCALAR", 1)},
                                             {"output", glb.numbers({std::sin(half / 2), 0, 0, std::cos(half / 2),
                                                                     std::sin(half), 0, 0, std::cos(half)},
                                                                    "VEC4", 4)}});
        const Value target = Value::object({{"node", motion.bone}, {"path", "rotation"}});
        animations.push(
            Value::object({{"name", motion.name},
                           {"samplers", Value::array({sampler})},
                           {"channels", Value::array({Value::object({{"sampler", 0}, {"target", target}})})}}));
    }
    glb.about.set("animations", std::move(animations));
    return glb.file();
}

}  // namespace

void SmallSets::lay_out() {
    // A static local, so that the pack is written at the first call and later ones merely reuse
    // the result.
    static const bool is_out = [] {
        const std::string clips = body(PERSON, {{"Idle 3", 2, 4},
                                                {"Walk", 1, 8},
                                                {"Run_02", 0.5f, 8},
                                                {"Jump", 0.9f, 8},
                                                {"Punch", 0.9f, 6},
                                                {"Fall", 1.4f, 0},
                                                {"Sitting_Idle", 2, 8},
                                                {"Talk", 2, 4},
                                                {"Swim_Fwd", 1, 5},
                                                {"Swim_Idle", 1, 5},
                                                {"A_TPose", 0.1f, 9},
                                                {"Driving", 0.1f, 5}});
        // The names asked for differ from those in the clips in case, separators and leading
        // zeros: "idle_3" for "Idle 3", "run-2" for "Run_02". The text stops inside "rig", with
        // two braces open, so that each body can add its own values and close them.
        const char* const person = R"({"clipsFrom": "small", "headLift": 10, "clips": {
            "idle": {"name": "idle_3"}, "walk": {}, "run": {"name": "run-2"}, "jump": {}, "attack": {"name": "PUNCH"},
            "fall": {}, "talk": {}}, "rig": {"hipsYMesh": 1)";
        // The bones named here must exist in BEAST, and the clips "Bite" and "Die" in the motions
        // given to the wyrm below.
        const char* const beast = R"({"profile": "quadruped", "attackSeconds": 0.6, "lieSec": 0.5,
            "clips": {"idle": {}, "walk": {}, "attack": {"name": "Bite"}, "fall": {"name": "Die"}},
            "rig": {"height": 1.2, "shadow": [0.5, 1, 0.1], "wings": ["LeftWing", "RightWing"], "mouthBone": "Jaw",
                    "bar": 2}})";
        const auto file = std::filesystem::temp_directory_path() / "quillhaven-small-sets.pack";
        // The pack is laid over the files only if it could be written, and either failure ends in
        // false. The drake has the wyrm's bones but just two clips, and the husk's model is no
        // glTF at all.
        return GameFiles::write_pack(
                   file, {{"bodies/clips/small.glb", clips},
                          {"bodies/twig/twig.glb", body(PERSON, {})},
                          {"bodies/twig/meta.json", std::string(person) + "}}"},
                          {"bodies/bough/bough.glb", body(PERSON, {})},
                          {"bodies/bough/meta.json", std::string(person) + R"(, "height": 0.9}})"},
                          {"bodies/wyrm/wyrm.glb",
                           body(BEAST, {{"Idle", 1, 3}, {"Walk", 1, 0}, {"Bite", 1.2f, 3}, {"Die", 0.8f, 0}})},
                          {"bodies/wyrm/meta.json", beast},
                          {"bodies/drake/drake.glb", body(BEAST, {{"Idle", 1, 3}, {"Walk", 1, 0}})},
                          {"bodies/drake/meta.json", R"({"profile": "quadruped", "clips": {"idle": {}, "walk": {}},
                              "dyes": {"coat": "402020", "markings": "ff8000"}, "effect": "fire"})"},
                          {"bodies/husk/husk.glb", "nothing of the kind"}}) &&
               GameFiles::lay_over(file, "bodies/");
    }();
    // Without these bodies the tests would run against other files, so it stops at once.
    if (!is_out) std::abort();
    BodySets::read_again();
}
