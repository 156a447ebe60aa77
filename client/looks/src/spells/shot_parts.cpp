#include "shot_parts.h"

#include <array>
#include <cmath>

#include "client/effects/pieces.h"
#include "client/models/kit.h"
#include "client/models/stand_in.h"
#include "scene/particles.h"
#include "scene/shapes.h"

// --- What flies ---

namespace {

constexpr float ROCK_SIZE = 1.35f, NARWHAL_SIZE = 1.1f;

Change swinging(const glm::vec3& from, const glm::vec3& to, float seconds) {
    return {from, to, seconds, 0, Curve::SINE_IN_OUT, Change::BACK_AND_FORTH};
}

Piece breathing(Piece piece, float by, float seconds) {
    piece.size = swinging(piece.size.from * (1 - by), piece.size.from * (1 + by), seconds);
    return piece;
}

// Around the axis of its flight, which is z.
void add_halo(PieceList& to, const Colour& glow, float size) {
    to.push_back(breathing(Piece(Piece::GLOW, glow.with_alpha(0.55f), {}, size), 0.08f, 0.1f));
}

std::shared_ptr<Mesh> rock_mesh() {
    static const auto mesh = [] {
        const Colour dark = hex("6b5236"), plain = hex("9a7a4e"), light = hex("c9a46a");
        Kit stones;
        stones.stone({0, 0, 0}, {0.27f, 0.23f, 0.25f}, plain, light, 3)
            .stone({0.19f, -0.08f, -0.12f}, glm::vec3(0.12f), dark, plain, 5)
            .stone({-0.18f, -0.1f, -0.12f}, glm::vec3(0.1f), plain, light, 7)
            .stone({-0.08f, 0.17f, 0.09f}, glm::vec3(0.1f), light, light, 9);
        return stones.finish();
    }();
    return mesh;
}

// Turns what is in it as it flies.
class Turning final : public Node3D {
public:
    using Turn = glm::vec3 (*)(float age);
    explicit Turning(Turn turn) : _turn(turn) { set_stepping(true); }

private:
    void on_step(double seconds) override { set_turn(_turn(_age += static_cast<float>(seconds))); }

    const Turn _turn;
    float _age = 0;
};

}  // namespace

PieceList ShotHeads::fire(const SpellLook& look, Node3D& /*shot*/) {
    PieceList all;
    add_halo(all, look.glow, 1.05f);
    all.push_back(breathing(Piece(Piece::BALL, hex("e8401c").with_alpha(0.8f), {}, 0.44f), 0.08f, 0.11f));
    all.push_back(Piece(Piece::BALL, look.glow, {}, 0.33f));
    all.push_back(Piece(Piece::GLOW, look.core, {}, 0.4f));
    all.push_back(Piece(Piece::GLOW, look.core, {}, 0.26f));
    return all;
}

PieceList ShotHeads::ice(const SpellLook& /*look*/, Node3D& /*shot*/) {
    PieceList all;
    add_halo(all, hex("cfe8fb"), 0.95f);
    Piece shard(Piece::SHARD, hex("8ecdf2"), {}, {0.19f, 0.62f, 0.19f});
    shard.points({0, 0, 1}).spins = 2.2f;
    all.push_back(shard);
    for (int i = 0; i < 3; ++i) {
        const float angle = static_cast<float>(i) * 2 * PI / 3;
        Piece splinter(Piece::SHARD, hex("d8f4ff"), glm::vec3(std::cos(angle), std::sin(angle), -0.8f) * 0.2f,
                       {0.08f, 0.28f, 0.08f});
        splinter.points({std::cos(angle) * 0.4f, std::sin(angle) * 0.4f, 1}).spins = 2.2f;
        all.push_back(splinter);
    }
    return all;
}

PieceList ShotHeads::goo(const SpellLook& /*look*/, Node3D& /*shot*/) {
    PieceList all;
    // On green ground, only its dark edge tells it apart.
    const Colour edge = hex("2c6414");
    const auto blob = [&](const glm::vec3& at, float size, float beat) {
        for (const auto& [colour, wide] : {std::pair(edge, size * 1.22f), {hex("7fd63c"), size}}) {
            Piece goo(Piece::BALL, colour, at, wide);
            goo.size = swinging(glm::vec3(1.14f, 0.88f, 1) * wide, glm::vec3(0.88f, 1.14f, 1) * wide, beat);
            all.push_back(goo);
        }
    };
    blob({0, -0.1f, -0.5f}, 0.16f, 0.17f);
    blob({0.02f, 0.06f, -0.28f}, 0.22f, 0.14f);
    blob({0, 0, 0}, 0.36f, 0.2f);
    return all;
}

PieceList ShotHeads::narwhal(const SpellLook& /*look*/, Node3D& shot) {
    Turning& wags = shot.make<Turning>([](float age) { return glm::vec3(0, 0, 0.35f * std::sin(9 * age)); });
    wags.set_position({0, -0.2f, 0});
    wags.add(StandIn::model_or_stand_in("narwhal")).set_scale(NARWHAL_SIZE);
    return {};
}

PieceList ShotHeads::rock(const SpellLook& /*look*/, Node3D& shot) {
    static const auto paint = PlainMaterial::vertex_coloured(0.9f);
    Turning& tumbles = shot.make<Turning>([](float age) { return age * glm::vec3(9, 3.5f, 1.5f); });
    tumbles.make<MeshNode>(rock_mesh(), paint).set_scale(ROCK_SIZE);
    return {};
}

PieceList ShotHeads::wind(const SpellLook& look, Node3D& /*shot*/) {
    PieceList all;
    add_halo(all, look.glow, 0.8f);
    const std::tuple<Colour, float, float> hoops[] = {
        {hex("5fc79a"), 0.5f, -0.12f}, {look.core, 0.36f, 0.06f}, {look.glow, 0.24f, 0.2f}};
    for (const auto& [colour, wide, y] : hoops)
        all.push_back(Piece(Piece::RING, colour, {0, y, 0}, {wide, 0.7f, wide}).points({0.12f, 1, 0}));
    for (int i = 0; i < 3; ++i) {
        const float angle = static_cast<float>(i) * 2 * PI / 3;
        Piece curl(Piece::CURL, look.core, glm::vec3(std::cos(angle), 0.1f, std::sin(angle)) * 0.5f, 0.3f);
        curl.circles = 2.4f;
        all.push_back(curl);
    }
    return all;
}

PieceList ShotHeads::jet(const SpellLook& look, Node3D& /*shot*/) {
    PieceList all;
    add_halo(all, look.glow, 0.9f);
    for (const auto& [colour, wide, tall] : {std::tuple(hex("1f7fc4").with_alpha(0.75f), 0.4f, 0.66f),
                                             {hex("2f9be0"), 0.3f, 0.52f},
                                             {look.core, 0.13f, 0.3f}}) {
        Piece jet(Piece::BALL, colour, {0, 0, 0.1f}, {wide, tall, wide});
        jet.points({0, 0, 1}).size = swinging({wide * 1.08f, tall, wide}, {wide * 0.92f, tall * 1.06f, wide}, 0.13f);
        all.push_back(jet);
    }
    return all;
}

PieceList ShotHeads::bubble(const SpellLook& look, Node3D& /*shot*/) {
    PieceList all;
    add_halo(all, look.glow, 0.95f);
    all.push_back(Piece(Piece::BALL, look.glow.with_alpha(0.4f), {}, 0.42f));
    all.push_back(breathing(Piece(Piece::BUBBLE, look.glow, {}, 0.47f), 0.04f, 0.25f));
    return all;
}

// --- What it leaves behind ---

namespace {

const std::shared_ptr<Mesh>& card() {
    static const auto quad = Shapes::quad({2, 2});
    return quad;
}

struct Left {
    Piece::Shape shape;
    int count;
    float life;
    Particles::Range size;
    float lift;  // below 0 it falls
};

// It stays where it was left, and goes out.
std::unique_ptr<Particles> trail(const Left& left, const std::vector<ColourStop>& colours) {
    static std::array<std::shared_ptr<Material>, Piece::RING> paints;
    std::shared_ptr<Material>& paint = paints[left.shape];
    if (!paint) paint = Pieces::card(left.shape);
    auto all = std::make_unique<Particles>(card(), paint);
    all->set_name("Trail");
    all->count = left.count;
    all->life = left.life;
    all->ball = 0.16f;
    all->spread = PI;
    all->speed = {0.1f, 0.5f};
    all->size = left.size;
    all->gravity = {0, left.lift, 0};
    all->set_growth({{0, 1}, {1, 0.25f}});
    all->set_colours(colours);
    return all;
}

}  // namespace

std::unique_ptr<Particles> ShotTrails::fire(const SpellLook& /*look*/) {
    return trail({Piece::FLAME, 22, 0.42f, {0.24f, 0.4f}, 1.2f},
                 {{0, hex("ffd25a")}, {0.45f, hex("ff7a1f")}, {1, hex("a82a14").with_alpha(0)}});
}

std::unique_ptr<Particles> ShotTrails::flakes(const SpellLook& look) {
    return trail({Piece::FLAKE, 12, 0.6f, {0.12f, 0.24f}, 0}, {{0, {1, 1, 1}}, {1, look.glow.with_alpha(0)}});
}

std::unique_ptr<Particles> ShotTrails::drops(const SpellLook& look) {
    return trail({Piece::DROP, 14, 0.5f, {0.1f, 0.2f}, -3.5f},
                 {{0, look.glow}, {0.8f, look.glow}, {1, look.glow.with_alpha(0)}});
}

std::unique_ptr<Particles> ShotTrails::dust(const SpellLook& /*look*/) {
    const Colour dust = hex("c9a878");
    auto all = trail({Piece::PUFF, 12, 0.5f, {0.16f, 0.26f}, 0}, {{0, dust.with_alpha(0.8f)}, {1, dust.with_alpha(0)}});
    all->set_growth({{0, 0.6f}, {1, 1.4f}});
    return all;
}

std::unique_ptr<Particles> ShotTrails::curls(const SpellLook& look) {
    return trail({Piece::CURL, 9, 0.45f, {0.22f, 0.34f}, 0}, {{0, look.core}, {1, look.glow.with_alpha(0)}});
}

std::unique_ptr<Particles> ShotTrails::tokens(const SpellLook& look) {
    const SpellLook::Token& token = look.token;
    return trail({token.shape, 8, 0.7f, {token.size * 0.7f, token.size}, 0.8f},
                 {{0, token.colour}, {0.6f, token.colour}, {1, token.colour.with_alpha(0)}});
}
