/*
 * Builds the particle systems for fire, smoke and sparks and hands each to its caller, who owns
 * it. The flames share one card and one material, and tall_flames holds what looping_flames and
 * death_burst have in common. All but looping_flames pass through once and so free themselves at
 * their end.
 */
#include "client/effects/flames.h"

#include "client/ground/ground_look.h"
#include "client/world_look.h"
#include "scene/shapes.h"

namespace {

constexpr Colour EMBER{1, 0.55f, 0.15f};

std::shared_ptr<Material> fire(float drawn_out) {
    static const auto shader = Shader::load("shaders/flame.glsl", Shader::Kind::UNLIT);
    const auto look = std::make_shared<ShaderMaterial>(shader, Blending::ALPHA);
    look->facing = Facing::CAMERA;
    look->values.set("drawn_out", drawn_out);
    return look;
}

std::unique_ptr<Particles> tongues(const char* name) {
    static const auto card = Shapes::quad({1.2f, 2});
    // Made on first use and shared by all tongues, so a value changed on this material would show
    // on every flame. The sparks have a material of their own, with drawn_out at 0.
    static const auto look = fire(1);
    auto all = std::make_unique<Particles>(card, look);
    all->set_name(name);
    all->spread = glm::radians(18.0f);
    return all;
}

// They cool down as they rise.
std::unique_ptr<Particles> tall_flames(const char* name) {
    auto flames = tongues(name);
    flames->gravity = {0, 0.2f, 0};
    flames->size = {0.16f, 0.32f};
    flames->set_growth({{0, 1}, {1, 0.2f}});
    flames->set_colours({{0, {1, 0.9f, 0.5f}}, {0.5f, {1, 0.48f, 0.1f, 0.9f}}, {1, {0.69f, 0.13f, 0.06f, 0}}});
    return flames;
}

std::unique_ptr<Particles> once(std::unique_ptr<Particles> all) {
    all->endless = false;
    // The bare pointer is taken because ownership moves on to the caller while the particles stay
    // where they are in memory. The signal belongs to them, so the link does not outlive them.
    all->ended.connect([gone = all.get()] { gone->free_later(); });
    return all;
}

}  // namespace

std::unique_ptr<Particles> looping_flames() {
    auto flames = tall_flames("Flames");
    flames->set_position({0, 0.1f, 0});
    flames->count = 48;
    flames->life = 0.7f;
    flames->box = {0.3f, 0.08f, 0.3f};
    flames->speed = {1.2f, 1.8f};
    return flames;
}

std::unique_ptr<Particles> death_burst() {
    auto flames = tall_flames("DeathBurst");
    flames->count = 30;
    flames->life = 0.75f;
    flames->burst = 0.5f;
    flames->box = {0.5f, 0.06f, 0.3f};
    flames->speed = {0.8f, 1.5f};
    return once(std::move(flames));
}

std::unique_ptr<Particles> burn_flames(float size) {
    auto flames = tongues("BurnFlames");
    const bool is_small = size < 1;
    flames->count = is_small ? 10 : 30;
    flames->life = is_small ? 0.6f : 0.9f;
    flames->burst = 0.35f;
    // Small fires shrink with the model: a size of 0.5 gives 0.75 of the box, or 0.26 in x. From 1
    // upwards the box keeps its full measure.
    flames->box = glm::vec3(0.35f, 0.05f, 0.25f) * (is_small ? 1.5f * size : 1);
    flames->speed = {0.9f, is_small ? 1 : 1.8f};
    flames->gravity = {0, 0.6f, 0};
    flames->size = {0.1f, 0.22f};
    // Shrinking to 0 takes these out of sight, where tall_flames fade by their alpha.
    flames->set_growth({{0, 0.6f}, {0.3f, 1}, {1, 0}});
    flames->set_colours({{0, {1, 0.85f, 0.3f}}, {1, {0.9f, 0.2f, 0.05f}}});
    return once(std::move(flames));
}

std::unique_ptr<Particles> burn_smoke() {
    auto smoke = std::make_unique<Particles>(GroundLook::soft_disc());
    smoke->set_name("BurnSmoke");
    smoke->material()->priority = WorldLook::BEFORE_THE_HOUR;
    smoke->set_position({0, 0.15f, 0});
    smoke->count = 7;
    smoke->life = 0.8f;
    smoke->burst = 0.4f;
    smoke->box = {0.12f, 0.05f, 0.12f};
    smoke->spread = glm::radians(25.0f);
    smoke->speed = {0.4f, 0.8f};
    smoke->gravity = {0, 0.3f, 0};
    smoke->size = {0.14f, 0.22f};
    smoke->set_colours({{0, {0.42f, 0.42f, 0.42f, 0.8f}}, {1, {0.42f, 0.42f, 0.42f, 0}}});
    return once(std::move(smoke));
}

std::unique_ptr<Particles> eruption_sparks() {
    static const auto card = Shapes::quad({1.2f, 1.2f});
    static const auto look = fire(0);
    auto sparks = std::make_unique<Particles>(card, look);
    sparks->set_name("Eruption");
    sparks->count = 24;
    sparks->life = 0.9f;
    sparks->burst = 0.9f;
    sparks->spread = glm::radians(35.0f);
    sparks->speed = {2.2f, 4};
    // Sent straight up at 4, a spark turns after 4/6 = 0.67 seconds, and at 2.2 after 0.37, so
    // both fall again within their life of 0.9.
    sparks->gravity = {0, -6, 0};
    sparks->size = {0.06f, 0.14f};
    sparks->set_colours({{0, EMBER}});
    return once(std::move(sparks));
}
