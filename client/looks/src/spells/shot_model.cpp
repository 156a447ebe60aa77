#include "client/spells/shot_model.h"

#include <array>
#include <cmath>

#include "client/effects/pieces.h"
#include "client/models/kit.h"
#include "client/models/stand_in.h"
#include "client/spells/spell_pieces.h"
#include "client/stage/model_still.h"
#include "rules/world/ground_types.h"
#include "scene/particles.h"
#include "scene/shapes.h"
#include "scene/sign.h"

namespace {

constexpr int STILL_PX = 84;
constexpr float STILL_WIDE = 0.5f;
constexpr float ROCK_SIZE = 1.35f, NARWHAL_SIZE = 1.1f;
constexpr std::string_view NARWHAL = "narwhal";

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

PieceList head_of(const SpellLook& look) {
    PieceList all;
    const Colour &glow = look.glow, &core = look.core;
    if (look.name == "fireball") {
        add_halo(all, glow, 1.05f);
        all.push_back(breathing(Piece(Piece::BALL, hex("e8401c").with_alpha(0.8f), {}, 0.44f), 0.08f, 0.11f));
        all.push_back(Piece(Piece::BALL, glow, {}, 0.33f));
        all.push_back(Piece(Piece::GLOW, core, {}, 0.4f));
        all.push_back(Piece(Piece::GLOW, core, {}, 0.26f));
    } else if (look.name == "freeze") {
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
    } else if (look.name == "slow") {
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
    } else if (look.name == "water") {
        add_halo(all, glow, 0.9f);
        for (const auto& [colour, wide, tall] : {std::tuple(hex("1f7fc4").with_alpha(0.75f), 0.4f, 0.66f),
                                                 {hex("2f9be0"), 0.3f, 0.52f},
                                                 {core, 0.13f, 0.3f}}) {
            Piece jet(Piece::BALL, colour, {0, 0, 0.1f}, {wide, tall, wide});
            jet.points({0, 0, 1}).size =
                swinging({wide * 1.08f, tall, wide}, {wide * 0.92f, tall * 1.06f, wide}, 0.13f);
            all.push_back(jet);
        }
    } else if (look.name == "gale") {
        add_halo(all, glow, 0.8f);
        const std::tuple<Colour, float, float> hoops[] = {
            {hex("5fc79a"), 0.5f, -0.12f}, {core, 0.36f, 0.06f}, {glow, 0.24f, 0.2f}};
        for (const auto& [colour, wide, y] : hoops)
            all.push_back(Piece(Piece::RING, colour, {0, y, 0}, {wide, 0.7f, wide}).points({0.12f, 1, 0}));
        for (int i = 0; i < 3; ++i) {
            const float angle = static_cast<float>(i) * 2 * PI / 3;
            Piece curl(Piece::CURL, core, glm::vec3(std::cos(angle), 0.1f, std::sin(angle)) * 0.5f, 0.3f);
            curl.circles = 2.4f;
            all.push_back(curl);
        }
    } else if (!look.attacks) {
        add_halo(all, glow, 0.95f);
        all.push_back(Piece(Piece::BALL, glow.with_alpha(0.4f), {}, 0.42f));
        all.push_back(breathing(Piece(Piece::BUBBLE, glow, {}, 0.47f), 0.04f, 0.25f));
    }
    return all;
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

const std::shared_ptr<Mesh>& card() {
    static const auto quad = Shapes::quad({2, 2});
    return quad;
}

// It stays where it was left, and goes out.
std::unique_ptr<Particles> trail_of(const SpellLook& look) {
    static std::array<std::shared_ptr<Material>, Piece::RING> paints;
    const auto trail = [&](Piece::Shape shape, int count, float life, Particles::Range size,
                           std::vector<ColourStop> colours) {
        std::shared_ptr<Material>& paint = paints[shape];
        if (!paint) paint = Pieces::card(shape);
        auto all = std::make_unique<Particles>(card(), paint);
        all->set_name("Trail");
        all->count = count;
        all->life = life;
        all->ball = 0.16f;
        all->spread = PI;
        all->speed = {0.1f, 0.5f};
        all->size = size;
        all->set_growth({{0, 1}, {1, 0.25f}});
        all->set_colours(colours);
        return all;
    };
    const Colour none = look.glow.with_alpha(0);
    if (look.name == "fireball") {
        auto fire = trail(Piece::FLAME, 22, 0.42f, {0.24f, 0.4f},
                          {{0, hex("ffd25a")}, {0.45f, hex("ff7a1f")}, {1, hex("a82a14").with_alpha(0)}});
        fire->gravity = {0, 1.2f, 0};
        return fire;
    }
    if (look.name == "freeze") return trail(Piece::FLAKE, 12, 0.6f, {0.12f, 0.24f}, {{0, {1, 1, 1}}, {1, none}});
    if (look.name == "rock") {
        auto dust = trail(Piece::PUFF, 12, 0.5f, {0.16f, 0.26f},
                          {{0, hex("c9a878").with_alpha(0.8f)}, {1, hex("c9a878").with_alpha(0)}});
        dust->set_growth({{0, 0.6f}, {1, 1.4f}});
        return dust;
    }
    if (look.name == "gale") return trail(Piece::CURL, 9, 0.45f, {0.22f, 0.34f}, {{0, look.core}, {1, none}});
    if (look.attacks) {  // it drips
        auto drops = trail(Piece::DROP, 14, 0.5f, {0.1f, 0.2f}, {{0, look.glow}, {0.8f, look.glow}, {1, none}});
        drops->gravity = {0, -3.5f, 0};
        return drops;
    }
    const SpellPieces::Token token = SpellPieces::token_of(look);
    auto gifts = trail(token.shape, 8, 0.7f, {token.size * 0.7f, token.size},
                       {{0, token.colour}, {0.6f, token.colour}, {1, token.colour.with_alpha(0)}});
    gifts->gravity = {0, 0.8f, 0};
    return gifts;
}

}  // namespace

ShotModel::ShotModel(const SpellLook& look, std::string spell, bool homes)
    : Node3D("Shot"), _look(look), _spell(std::move(spell)) {
    PieceList head = head_of(look);
    if (homes)
        for (const float side : {-1.0f, 1.0f}) {
            Piece seeks(Piece::SPARK, look.core, {side * 0.75f, 0, 0}, 0.34f);
            seeks.circles = 1.7f;
            head.push_back(seeks);
        }
    if (!head.empty()) make<Pieces>(std::move(head));
    if (look.name == "rock") {
        static const auto paint = PlainMaterial::vertex_coloured(0.9f);
        _head = &make<MeshNode>(rock_mesh(), paint);
        _head->set_scale(ROCK_SIZE);
    } else if (look.name == NARWHAL) {
        _head = &add(StandIn::model_or_stand_in(NARWHAL));
        _head->set_scale(NARWHAL_SIZE);
        _head->set_position({0, -0.2f, 0});
    }
    _trail = add(trail_of(look));
    set_stepping(_head);
}

// The element that stands for a spell, in its bubble.
void ShotModel::on_build() {
    const Element* const element = SpellLooks::mote_of(_spell);
    if (!element) return;
    SignLook look;
    look.pixel = STILL_WIDE / STILL_PX;
    look.priority = 1;
    make<WorldPicture>(
        ModelStill::request(*this, element->model, Colour::from_hex(element->colour).value_or(Colour()), STILL_PX),
        look);
}

void ShotModel::on_step(double seconds) {
    _age += static_cast<float>(seconds);
    if (_look.name == "rock")
        _head->set_turn(_age * glm::vec3(9, 3.5f, 1.5f));
    else
        _head->set_turn({0, 0, 0.35f * std::sin(9 * _age)});
}

void ShotModel::fly_to(const glm::vec3& place) {
    const glm::vec3 way = place - position();
    set_position(place);
    if (glm::dot(way, way) < 1e-6f) return;
    const float flat = std::hypot(way.x, way.z);
    set_turn({-std::atan2(way.y, flat) * 0.8f, flat > 0.01f ? yaw_toward(way.x, way.z) : turn().y, 0});
}

void ShotModel::leave_trail(Node& in) {
    if (!_trail) return;
    Particles& trail = *_trail;
    trail.move_under(in, false);
    trail.stop();
    trail.after(trail.life, [gone = &trail] { gone->free_later(); });
}
