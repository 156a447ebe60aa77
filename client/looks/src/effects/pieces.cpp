/*
 * Plays an effect made of a list of pieces, each a painted card or a small body whose place, size
 * and alpha follow from its age alone. Neighbours in the list that can share mesh and material are
 * gathered in one Run and drawn as copies. Each step adds to the age, lets the runs pose their
 * pieces for that moment and then gives them all the same bounds. The effect frees itself once its
 * age reaches the latest end among its pieces.
 */
#include "client/effects/pieces.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "client/models/model_pictures.h"
#include "client/world_look.h"
#include "scene/linear.h"
#include "scene/scene.h"
#include "scene/shapes.h"
#include "scene/visual.h"

namespace {

constexpr float FOR_EVER = std::numeric_limits<float>::infinity();

const std::shared_ptr<Texture>& sheet() {
    static const auto cards = ModelPictures::get("effects/cards.png");
    return cards;
}

// --- What they are painted with ---

std::shared_ptr<ShaderMaterial> painted(const std::shared_ptr<Shader>& shader, bool in_the_hour) {
    auto paint = std::make_shared<ShaderMaterial>(shader, Blending::ALPHA);
    if (in_the_hour) paint->priority = WorldLook::BEFORE_THE_HOUR;
    // The sheet may be null, and then the paint goes without cards.
    if (sheet()) paint->values.set("cards", sheet());
    return paint;
}

const std::shared_ptr<Material>& card_paint(bool in_the_hour) {
    static const auto shader = Shader::load("shaders/piece_card.glsl", Shader::Kind::UNLIT);
    static const std::array<std::shared_ptr<Material>, 2> paints = {painted(shader, false), painted(shader, true)};
    // The flag is the index: false takes the first paint, true the second, so their order above
    // matters.
    return paints[in_the_hour];
}

const std::shared_ptr<Material>& body_paint(bool from_both_sides) {
    static const auto shader = Shader::load("shaders/piece_body.glsl", Shader::Kind::UNLIT);
    static const std::array<std::shared_ptr<Material>, 2> paints = [] {
        const auto front = painted(shader, false), both = painted(shader, false);
        both->faces = Faces::BOTH;
        return std::array<std::shared_ptr<Material>, 2>{front, both};
    }();
    return paints[from_both_sides];
}

// Without normals of its own, each face has one.
std::shared_ptr<Mesh> faceted(const std::shared_ptr<Mesh>& round) {
    Surface surface = round->surfaces()[0];
    surface.normals.clear();
    return Mesh::make(std::move(surface));
}

const std::shared_ptr<Mesh>& mesh_of(const Piece& piece) {
    static const auto card = Shapes::quad({2, 2});
    // The order must be that of Piece::Shape from RING to BLOCK, since mesh_of takes the shape's
    // distance from RING as the index. A shape put in between needs its mesh at the same position
    // here.
    static const std::array<std::shared_ptr<Mesh>, Piece::BLOCK - Piece::RING + 1> bodies = {
        Shapes::torus(0.86f, 1, 40, 6),      Shapes::torus(0.95f, 1, 56, 4),
        Shapes::tube(1, 1, 2, 28, 1),        Shapes::plane({2, 2}),
        faceted(Shapes::sphere(1, 2, 4, 1)), Shapes::tube(1, 1, 2, 5, 1),
        Shapes::sphere(1, 2, 24, 12),        Shapes::box({2, 2, 2})};
    if (piece.ribbon) return piece.ribbon;
    return piece.is_card() ? card : bodies[static_cast<std::size_t>(piece.shape - Piece::RING)];
}

bool is_thin(const Piece& piece) { return piece.shape == Piece::BAND || piece.shape == Piece::RIBBON; }

// Cards of different shapes may share a run, as they have one quad and each copy carries its shape
// for the shader. Bodies need the same shape, and ribbons the very same mesh.
bool go_together(const Piece& a, const Piece& b) {
    return a.in_the_hour == b.in_the_hour && a.ribbon == b.ribbon && (a.is_card() ? b.is_card() : a.shape == b.shape);
}

// Turns about the vertical axis through the origin; a quarter turn brings +z to +x.
glm::vec3 turned(const glm::vec3& at, float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    return {at.x * c + at.z * s, at.y, at.z * c - at.x * s};
}

MeshCopy copy_of(const Piece& piece, const Piece::Pose& pose, const glm::vec4& light, float second) {
    const glm::vec3 up = pose.along;
    // The cross product with a parallel vector would be zero and could not be normalised, so an
    // almost vertical piece takes +z as its helper.
    const glm::vec3 other = std::abs(up.y) < 0.99f ? glm::vec3(0, 1, 0) : glm::vec3(0, 0, 1);
    glm::vec3 side = glm::normalize(glm::cross(up, other)), front = glm::cross(side, up);
    if (piece.spins != 0) {
        // spins counts turns per second: at 0.25, side has reached the former front after one
        // second.
        const float angle = 2 * PI * piece.spins * second;
        const glm::vec3 was = side;
        side = was * std::cos(angle) + front * std::sin(angle);
        front = glm::cross(side, up);
    }
    const glm::vec3 x = side * pose.size.x, y = up * pose.size.y, z = front * pose.size.z;
    MeshCopy copy;
    // Each row holds one coordinate of the three scaled axes and then of the position, so the axes
    // stand in the columns.
    for (int row = 0; row < 3; ++row) copy.rows[row] = {x[row], y[row], z[row], pose.at[row]};
    copy.colour = {glm::vec3(light), light.a * pose.alpha};
    copy.custom = {piece.shape, piece.is_card() ? 0 : piece.shape - Piece::RING, 0, 0};
    return copy;
}

}  // namespace

// --- Ways ---

glm::vec3 Change::at(float second) const {
    // Without a duration the change is a jump at delay, and dividing by seconds below is avoided.
    if (seconds <= 0) return second < delay || from == to ? from : to;
    float share = (second - delay) / seconds;
    if (share <= 0) return from;
    if (course == BACK_AND_FORTH) {
        // A full swing there and back is 2 long: a share of 1.5 is on its way back at 0.5, and
        // 2.25 is out again at 0.25.
        share = std::fmod(share, 2.0f);
        if (share > 1) share = 2 - share;
    }
    return share >= 1 ? to : from + (to - from) * eased(curve, share);
}

// A swing has no end of its own; this tells nothing about when the piece fades.
float Change::ends() const { return course == BACK_AND_FORTH ? FOR_EVER : delay + seconds; }

Piece::Piece(Shape what, const Colour& in, const glm::vec3& at, const glm::vec3& sized) : shape(what), colour(in) {
    place.from = place.to = at;
    size.from = size.to = sized;
}

Piece& Piece::moves(const glm::vec3& to, float seconds, Curve curve, float delay) {
    // Keeps the start and the course set before, and replaces the rest, so a second call does not
    // chain on to the first.
    place = {place.from, to, seconds, delay, curve, place.course};
    return *this;
}

Piece& Piece::grows(const glm::vec3& to, float seconds, Curve curve, float delay) {
    size = {size.from, to, seconds, delay, curve, size.course};
    return *this;
}

Piece& Piece::fades_out(float seconds, float after, Curve curve) {
    fades = seconds;
    fades_after = after;
    fade_curve = curve;
    return *this;
}

Piece& Piece::points(const glm::vec3& way) {
    const float length = glm::length(way);
    // A way of almost no length has no direction, so the piece keeps the one it had.
    if (length > 1e-4f) along = way / length;
    return *this;
}

// Only fading ends a piece; one that merely stops moving stays for ever, and its whole effect with
// it.
float Piece::ends() const { return fades > 0 ? fades_after + fades : FOR_EVER; }

Piece::Pose Piece::at(float second) const {
    const float gone = fades > 0 ? (second - fades_after) / fades : 0;
    if (second < comes || gone >= 1) return {};
    Pose pose{place.at(second), size.at(second), along, 1 - eased(fade_curve, gone)};
    if (arc != 0 && place.seconds > 0) {
        const float share = std::clamp((second - place.delay) / place.seconds, 0.0f, 1.0f);
        // A parabola that is 0 at both ends and arc high in the middle: with an arc of 2 it adds
        // 1.5 after a quarter of the way and 2 at half.
        pose.at.y += 4 * share * (1 - share) * arc;
    }
    if (circles != 0) {
        const float angle = 2 * PI * circles * second;
        // Comes after the arc and the way, so the whole path is swung round the effect's vertical
        // axis, and the piece's direction turns along with it.
        pose.at = turned(pose.at, angle);
        pose.along = turned(along, angle);
    }
    return pose;
}

// --- Drawing ---

// Pieces that follow each other and are drawn alike.
class Pieces::Run final : public Visual {
public:
    Run(const Piece* from, std::size_t count) : _from(from), _count(count) {
        set_mesh(mesh_of(*from));
        set_material(from->is_card() ? card_paint(from->in_the_hour) : body_paint(is_thin(*from)));
        _lights.reserve(count);
        for (std::size_t i = 0; i < count; ++i) _lights.push_back(to_linear(from[i].colour));
        // At most one copy per piece is ever shown, so refilling the list does not need to
        // allocate again.
        _copies.reserve(count);
        // The farthest the mesh reaches from its own origin along each axis, also where it is not
        // centred.
        const glm::vec3 half = glm::max(-mesh()->bounds().low, mesh()->bounds().high);
        _wide = std::max({half.x, half.y, half.z});
        _draw_many(_copies);
    }

    // Poses the pieces for this second and widens reach by a cube round each visible one; reach is
    // shared, so it is added to and not reset here.
    void show(float second, Box& reach) {
        _copies.clear();
        for (std::size_t i = 0; i < _count; ++i) {
            const Piece::Pose pose = _from[i].at(second);
            if (pose.alpha <= 0) continue;
            _copies.push_back(copy_of(_from[i], pose, _lights[i], second));
            const float wide = _wide * std::max({pose.size.x, pose.size.y, pose.size.z});
            reach.add({pose.at - wide, pose.at + wide});
        }
    }
    // One box for all runs of an effect: what is equally far away is drawn in its own order.
    void set_reach(const Box& reach) {
        _reach = reach;
        _bounds_changed();
    }
    Box own_bounds() const override { return {}; }  // what flies about is not measured

private:
    Box _drawn_bounds() const override { return _reach; }

    // Points into the list that Pieces owns, which must therefore not grow or be reordered while
    // the run lives.
    const Piece* const _from;
    const std::size_t _count;
    std::vector<glm::vec4> _lights;
    std::vector<MeshCopy> _copies;
    float _wide = 1;  // half of its mesh
    Box _reach;
};

Pieces::Pieces(PieceList all) : _all(std::move(all)) {
    // A piece always goes with itself, so each round takes at least one. The list's order is kept:
    // cards, a box and cards again give three runs, not two.
    for (std::size_t from = 0, to = 0; from < _all.size(); from = to) {
        while (to < _all.size() && go_together(_all[from], _all[to])) _ends = std::max(_ends, _all[to++].ends());
        _runs.push_back(&make<Run>(&_all[from], to - from));
    }
    _show();
    set_stepping(true);
}

void Pieces::on_step(double seconds) {
    _age += static_cast<float>(seconds);
    // With a piece that never fades _ends is infinite, and the effect lasts until its owner
    // removes it.
    if (_age >= _ends) return free_later();
    _show();
}

void Pieces::_show() {
    Box reach;
    for (Run* const run : _runs) run->show(_age, reach);
    // Needs a loop of its own, as reach is complete only after the last run has been posed.
    for (Run* const run : _runs) run->set_reach(reach);
}

// A paint for one fixed shape, for use outside a run, where no copy tells the shader which card to
// draw. Each call makes a new one, while the shader is shared.
std::shared_ptr<Material> Pieces::card(Piece::Shape shape, bool in_the_hour) {
    static const auto shader = Shader::load("shaders/piece_card.glsl", Shader::Kind::UNLIT, {"OF_ONE_KIND"});
    auto paint = painted(shader, in_the_hour);
    paint->values.set("kind", shape);
    return paint;
}

void Pieces::warm_up(SceneDrawer& drawer) {
    for (const auto& paint :
         {card_paint(false), card_paint(true), body_paint(false), body_paint(true), card(Piece::FLAME)})
        drawer.warm_up(*paint);
}
