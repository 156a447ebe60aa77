#include "client/control/go_marks.h"

#include "ground_lines.h"
#include "scene/visual.h"

namespace {

constexpr Colour WHITE_LINE{1, 1, 1, 0.6f}, WHITE_WASH{1, 1, 1, 0.16f}, DARK_EDGE{0.165f, 0.129f, 0.208f, 0.35f};
constexpr Colour CROSS{1, 1, 1, 0.9f}, CROSS_UNDER{0.165f, 0.129f, 0.208f, 0.55f};
constexpr double CROSS_HOLD_SEC = 0.3, CROSS_FADE_SEC = 0.5;

template <class Draw>
std::shared_ptr<Mesh> mesh_of(const Draw& draw) {
    MeshBuilder mesh;
    draw(mesh);
    return mesh.finish();
}

std::shared_ptr<Mesh> square(float half, float half_width) {
    return mesh_of([&](MeshBuilder& mesh) { GroundLines::add_square(mesh, half, half_width); });
}

std::shared_ptr<Mesh> wash(float half) {
    return mesh_of([&](MeshBuilder& mesh) { GroundLines::add(mesh, {0, 0, -half}, {0, 0, half}, half); });
}

std::shared_ptr<Mesh> cross(float half_width) {
    return mesh_of([&](MeshBuilder& mesh) { GroundLines::add_cross(mesh, glm::vec3(0), 0.4f, half_width); });
}

}  // namespace

GoMarks::GoMarks(std::shared_ptr<const AreaGrid> grid) : LyingThings(std::move(grid), "GoMarks") {
    constexpr float HALF = 0.42f, LINE = 0.04f, EDGE = 0.012f;
    _goal = &make<MeshNode>(square(HALF, LINE), GroundLines::paint(WHITE_LINE));
    _goal->make<MeshNode>(wash(HALF), GroundLines::paint(WHITE_WASH));
    _goal->make<MeshNode>(square(HALF + LINE + EDGE, EDGE), GroundLines::paint(DARK_EDGE));
    _goal->set_visible(false);

    _strokes_under = GroundLines::paint(CROSS_UNDER);
    _strokes = GroundLines::paint(CROSS);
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
