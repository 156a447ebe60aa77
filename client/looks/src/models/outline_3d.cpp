/*
 * Draws rims and coverings by hanging a second node, a shell, under each visible mesh below a
 * root, with the same geometry but another paint. The three ways to add shells first gather the
 * meshes and then return handles to what they made; the caller keeps these and passes them to
 * clear. Rim paints come from a cache and are shared, so a change to one shows on every shell that
 * uses it.
 */
#include "client/models/outline_3d.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>
#include <utility>

namespace {

constexpr float MIN_GIRTH = 0.2f;  // in the world: a hair or a blade has no rim
// Gathering passes over nodes of this name, so that shells already there get no shells of their
// own.
constexpr std::string_view SHELL = "outline";

// The list is complete before a shell is added, so the tree does not grow while it is being
// walked. A hidden root gives an empty list.
std::vector<MeshNode*> meshes_of(Node& root) {
    std::vector<MeshNode*> meshes;
    const auto look = [&](Node& node) {
        if (!node.visible() || node.name() == SHELL) return false;
        auto* const mesh = dynamic_cast<MeshNode*>(&node);
        if (mesh && mesh->mesh() && !Outline3D::is_light(*mesh)) meshes.push_back(mesh);
        return true;
    };
    if (look(root)) root.walk(look);
    return meshes;
}

MeshNode& add_shell(MeshNode& of, std::shared_ptr<Material> paint) {
    MeshNode& shell = of.make<MeshNode>(of.mesh(), std::move(paint));
    shell.set_name(std::string(SHELL));
    shell.layers = of.layers;
    shell.pose = of.pose;
    return shell;
}

}  // namespace

Outline3D::Shells Outline3D::apply(Node& root, float grow, const Colour& colour) {
    Shells shells;
    for (MeshNode* mesh : meshes_of(root)) {
        if (thin(*mesh)) continue;
        // The shell inherits the mesh's scale, so the growth is divided by it: 0.02 in the world
        // on a node scaled by 2 becomes 0.01.
        MeshNode& shell = add_shell(*mesh, material(grow / world_scale(*mesh), colour));
        shells.emplace_back(shell);
    }
    return shells;
}

Outline3D::Shells Outline3D::apply_scaled(Node& root, float scale) {
    Shells shells;
    for (MeshNode* mesh : meshes_of(root)) {
        // What is low would lose its rim to the ground.
        const float height = mesh->mesh()->bounds().size().y * world_scale(*mesh);
        // The rim is pushed back by at most half the mesh's height in the world: 0.04 for one that
        // is 0.08 high.
        MeshNode& shell = add_shell(*mesh, material(0, {1, 1, 1}, std::min(height / 2, DEEPER)));
        shell.set_scale(scale);
        shells.emplace_back(shell);
    }
    return shells;
}

Outline3D::Shells Outline3D::cover(Node& root, const std::shared_ptr<Material>& paint) {
    Shells shells;
    for (MeshNode* mesh : meshes_of(root)) shells.emplace_back(add_shell(*mesh, paint));
    return shells;
}

const std::shared_ptr<Material>& Outline3D::veil() {
    static const std::shared_ptr<Material> made = [] {
        // Wholly transparent, yet it writes depth: it adds no colour, but can hide what is drawn
        // after it and lies behind it.
        const auto clear = PlainMaterial::unlit({1, 1, 1, 0}, Blending::ALPHA);
        clear->writes_depth = true;
        clear->priority = -10;
        return clear;
    }();
    return made;
}

void Outline3D::clear(Shells& shells) {
    // The list is emptied before anything is freed, and handles whose node is already gone are
    // skipped, so a second call does nothing.
    for (const Handle<Node>& shell : std::exchange(shells, {}))
        if (shell) shell->free_now();
}

std::shared_ptr<Material> Outline3D::material(float grow, const Colour& colour, float deeper) {
    // Only the depth is recomputed, as if the point lay `deeper` further from the eye; multiplying
    // by at.w cancels the later perspective divide. The outline on the screen stays put, and 0
    // leaves the depth as it was.
    static const auto shader = Shader::make("outline", Shader::Kind::UNLIT, R"(
        uniform vec4 rim;
        uniform float deeper;
        void project(inout vec4 at) {
            float away = at.w + deeper;
            at.z = (PROJECTION[3][2] - PROJECTION[2][2] * away) / away * at.w;
        }
        void surface(inout Surface s) { s.colour = rim.rgb; }
    )");
    constexpr float STEP = 0.02f;
    // Rounding to steps keeps the cache small: 0.047 becomes 2 steps, or 0.04.
    const long steps = std::lround(deeper / STEP);
    static std::map<std::tuple<long, std::string, long>, std::shared_ptr<Material>> made;
    // Growths that round to the same thousandth share the paint made first, with its exact growth.
    // A new key gives an empty slot, which is filled through this reference.
    std::shared_ptr<Material>& material = made[{std::lround(grow * 1000), colour.to_hex(), steps}];
    if (!material) {
        const auto fresh = std::make_shared<ShaderMaterial>(shader);
        fresh->values.set("rim", colour);
        fresh->values.set("deeper", static_cast<float>(steps) * STEP);
        // With only the faces turned away drawn, the grown shell shows around the mesh and does
        // not cover it.
        fresh->faces = Faces::BACK;
        fresh->grow = grow;
        fresh->hazed = false;
        material = fresh;
    }
    return material;
}

bool Outline3D::is_light(const Visual& mesh) {
    const Material* const paint = mesh.drawn_material(0);
    return paint && paint->blending == Blending::ADD;
}

bool Outline3D::thin(const Visual& mesh) {
    // Height does not count: a tall pole 0.1 wide is thin, a flat plate one unit square is not.
    // The mesh must have geometry, which meshes_of ensures.
    const glm::vec3 size = mesh.mesh()->bounds().size() * world_scale(mesh);
    return std::min(size.x, size.z) < MIN_GIRTH;
}

float Outline3D::world_scale(const Node3D& node) {
    // The columns' lengths are the scales along the three axes, and the largest is taken. The
    // floor of 1e-4 keeps apply from dividing by zero.
    const glm::mat4& at = node.world_transform();
    return std::max(
        {glm::length(glm::vec3(at[0])), glm::length(glm::vec3(at[1])), glm::length(glm::vec3(at[2])), 1e-4f});
}
