// Rock that breaks up: tilted blocks, some with a fresh face.
#include <array>
#include <cmath>

#include "client/models/mesh_kit.h"
#include "objects.h"

namespace {

constexpr Colour WEATHERED{0.5f, 0.43f, 0.35f}, FALLEN{0.5f, 0.47f, 0.43f}, FRESH{0.66f, 0.6f, 0.5f};
constexpr Colour CORE{0.2f, 0.16f, 0.13f}, LICHEN{0.46f, 0.5f, 0.3f};

// The first six stand in the order of the rows of FACES, as the loop in add_block() counts through
// both. NONE equals no row, so a block that has it gets no fresh face.
enum Face { FRONT, BACK, RIGHT, LEFT, TOP, BOTTOM, NONE };
// Each bit of a corner's number says on which side it lies: x, y and z.
constexpr std::array<std::array<int, 4>, 6> FACES = {
    {{4, 5, 7, 6}, {0, 2, 3, 1}, {1, 3, 7, 5}, {0, 4, 6, 2}, {2, 6, 7, 3}, {0, 1, 5, 4}}};

struct Block {
    glm::vec3 centre, size, turn;
    // Multiplies x and z of the upper corners: the first block is 0.55 wide to each side below and
    // 0.4675 above.
    float taper;  // of its top
    Colour colour;
    Face fresh = NONE;
};
constexpr Block BLOCKS[] = {
    {{0, 0.36f, -0.1f}, {1.1f, 0.68f, 0.8f}, {0, 0, 0}, 0.85f, CORE},
    {{-0.08f, 0.68f, -0.52f}, {1.25f, 1.36f, 0.52f}, {-0.06f, 0.08f, 0.03f}, 0.7f, WEATHERED},
    {{-0.38f, 0.3f, -0.04f}, {0.74f, 0.6f, 1}, {0, 0.1f, 0.03f}, 0.92f, WEATHERED},
    {{-0.35f, 0.84f, -0.08f}, {0.72f, 0.44f, 0.88f}, {0.04f, 0.06f, 0.06f}, 0.88f, WEATHERED},
    {{-0.38f, 1.2f, 0.02f}, {0.5f, 0.22f, 0.56f}, {0.22f, -0.2f, 0.2f}, 0.85f, WEATHERED, BACK},
    {{0.35f, 0.42f, -0.02f}, {0.68f, 0.84f, 0.96f}, {0.05f, -0.12f, -0.07f}, 0.9f, WEATHERED, LEFT},
    {{0.5f, 0.15f, 0.6f}, {0.42f, 0.32f, 0.36f}, {0.3f, 0.5f, -0.4f}, 0.85f, FALLEN, BACK},
};

// The fresh face is asked for first, so it keeps its colour even on top or below.
Colour face_colour(const Block& block, int face) {
    if (face == block.fresh) return FRESH;
    if (face == TOP) return MeshKit::lighter(block.colour, 0.1f);
    return MeshKit::darker(block.colour, face == BOTTOM ? 0.35f : face == BACK ? 0.08f : 0);
}

// No two corners stray alike.
void add_block(MeshBuilder& on, const Block& block, int number, float astray) {
    // The scale stays 1 because the corners already have the block's size. So astray is a
    // distance, the same for large and small blocks.
    const glm::mat4 place = placement(block.centre, block.turn, glm::vec3(1));
    std::array<glm::vec3, 8> corners;
    for (int i = 0; i < 8; ++i) {
        const bool is_top = i & 2;
        const float taper = is_top ? block.taper : 1;
        const glm::vec3 at =
            glm::vec3(i & 1 ? taper : -taper, is_top ? 1 : -1, i & 4 ? taper : -taper) * block.size / 2.0f;
        // Sines of whole numbers look random but come out the same at each build. Corner 0 of
        // block 0 gives a stray of (0, 0, 1), which 0.08 turns into a shift of 0.08 along z.
        const auto wave = [&](int a, int b) { return static_cast<float>(a * number + b * i); };
        const glm::vec3 stray(std::sin(wave(7, 3)), 0.6f * std::sin(wave(5, 11)), std::cos(wave(3, 5)));
        corners[static_cast<std::size_t>(i)] = place * glm::vec4(at + stray * astray, 1);
    }
    for (int face = 0; face < 6; ++face) {
        const auto corner = [&](std::size_t k) {
            return corners[static_cast<std::size_t>(FACES[static_cast<std::size_t>(face)][k])];
        };
        const Colour colour = face_colour(block, face);
        // Four strayed corners seldom lie in one plane, so each half of a face gets a flat normal
        // of its own.
        for (const auto& [a, b, c] : {std::array{corner(0), corner(1), corner(2)}, {corner(0), corner(2), corner(3)}}) {
            glm::vec3 normal = glm::normalize(glm::cross(b - a, c - a));
            // The corner order doesn't settle which way the normal points; the block's centre
            // does. This needs the centre to stay inside the block, so astray must be small
            // against its size.
            if (glm::dot(normal, (a + b + c) / 3.0f - block.centre) < 0) normal = -normal;
            MeshKit::tri(on, {a, normal, {}, colour}, {b, normal, {}, colour}, {c, normal, {}, colour});
        }
    }
}

std::shared_ptr<Mesh> build_rock() {
    // It borrows the turn of the tall block at the back and lies at the height of its top, 0.68 +
    // 1.36 / 2 = 1.36. Whoever reorders BLOCKS must change this index too.
    constexpr Block LICHEN_ON_TOP{{-0.22f, 1.36f, -0.5f}, {0.42f, 0.03f, 0.26f}, BLOCKS[1].turn, 1, LICHEN};
    MeshBuilder on;
    int number = 0;
    // The number feeds the waves, so moving a block within the list changes its shape.
    for (const Block& block : BLOCKS) add_block(on, block, number++, 0.08f);
    add_block(on, LICHEN_ON_TOP, 99, 0);
    return MeshKit::finish(on);
}

}  // namespace

const Objects::Pieces& Objects::crumbling_outcrop() {
    static const Pieces pieces = {{"Rock", build_rock(), matt()}};
    return pieces;
}
