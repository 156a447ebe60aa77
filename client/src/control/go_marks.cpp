#include "client/control/go_marks.h"

#include <utility>

#include "scene/material.h"
#include "scene/mesh_builder.h"
#include "scene/visual.h"

namespace {

constexpr Colour WHITE_LINE{1, 1, 1, 0.6f}, WHITE_WASH{1, 1, 1, 0.16f}, DARK_EDGE{0.165f, 0.129f, 0.208f, 0.35f};
constexpr Colour CROSS{1, 1, 1, 0.9f}, CROSS_UNDER{0.165f, 0.129f, 0.208f, 0.55f};
constexpr double CROSS_HOLD_SEC = 0.3, CROSS_FADE_SEC = 0.5;

using Corner = glm::vec2;

// A flat strip from one place to another.
void add_strip(MeshBuilder& mesh, const Corner& from, const Corner& to, float half_width) {
    const Corner along = glm::normalize(to - from) * half_width, side{-along.y, along.x};
    const auto point = [](const Corner& at) { return glm::vec3(at.x, 0, at.y); };
    const glm::vec3 a = point(from - side - along), b = point(from + side - along), c = point(to + side + along),
                    d = point(to - side + along);
    mesh.add_triangle(a, b, c);
    mesh.add_triangle(a, c, d);
}

std::shared_ptr<Mesh> strips(std::initializer_list<std::pair<Corner, Corner>> lines, float half_width) {
    MeshBuilder mesh;
    for (const auto& [from, to] : lines) add_strip(mesh, from, to, half_width);
    return mesh.finish();
}

std::shared_ptr<Mesh> square(float half, float half_width) {
    const Corner a{-half, -half}, b{half, -half}, c{half, half}, d{-half, half};
    return strips({{a, b}, {b, c}, {c, d}, {d, a}}, half_width);
}

std::shared_ptr<Mesh> cross(float half_width) {
    constexpr float HALF = 0.4f;
    return strips({{{-HALF, -HALF}, {HALF, HALF}}, {{-HALF, HALF}, {HALF, -HALF}}}, half_width);
}

std::shared_ptr<PlainMaterial> flat(const Colour& colour) {
    auto material = PlainMaterial::unlit(colour, Blending::ALPHA);
    material->faces = Faces::BOTH;
    return material;
}

}  // namespace

GoMarks::GoMarks(std::shared_ptr<const AreaGrid> grid) : LyingThings(std::move(grid), "GoMarks") {
    constexpr float HALF = 0.42f, LINE = 0.04f, EDGE = 0.012f;
    _goal = &make<MeshNode>(square(HALF, LINE), flat(WHITE_LINE));
    _goal->make<MeshNode>(strips({{{0, -HALF}, {0, HALF}}}, HALF), flat(WHITE_WASH));
    _goal->make<MeshNode>(square(HALF + LINE + EDGE, EDGE), flat(DARK_EDGE));
    _goal->set_visible(false);

    _strokes_under = flat(CROSS_UNDER);
    _strokes = flat(CROSS);
    _strokes_under->depth_test = _strokes->depth_test = DepthTest::OFF;  // it shows through hills
    _strokes->priority = 1;
    _cross = &make<MeshNode>(cross(0.085f), _strokes_under);
    _cross->make<MeshNode>(cross(0.05f), _strokes);
    _cross->set_visible(false);
}

void GoMarks::show_goal(const Cell& cell) {
    lay_on(cell, *_goal, SCROLL_ABOVE);
    _goal->set_visible(true);
}

void GoMarks::refuse(const Cell& cell) {
    lay_on(cell, *_cross, SCROLL_ABOVE);
    _cross->set_visible(true);
    _strokes->colour = CROSS;
    _strokes_under->colour = CROSS_UNDER;
    tween("cross")
        ->wait(CROSS_HOLD_SEC)
        .then()
        .to(Drive::alpha(_strokes), 0.f, CROSS_FADE_SEC)
        .to(Drive::alpha(_strokes_under), 0.f, CROSS_FADE_SEC)
        .at_end([this] { _cross->set_visible(false); });
}
