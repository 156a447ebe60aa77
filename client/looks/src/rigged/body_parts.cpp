/*
 * Cuts a skinned mesh into head, torso and legs, and makes a copy whose seams are joined. For
 * split, each corner belongs to the piece of its heaviest bone, and each triangle goes whole to
 * the piece that most of its corners belong to. closed merges corners that share a place and
 * averages their normals. Both use Picker to build new surfaces that hold just the corners their
 * triangles need, with bones and weights carried along.
 */
#include "client/rigged/body_parts.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "core/log.h"
#include "core/text.h"

namespace {

using BodyParts::Piece;

// In this order: a bone of hair that hangs down to the legs is the head's.
constexpr std::string_view HEAD_BONES[] = {"neck", "head", "eye", "jaw", "hair"};
constexpr std::string_view LEG_BONES[] = {"hips", "tail",  "pelvis", "upleg", "leg",  "foot",
                                          "toe",  "thigh", "calf",   "shin",  "knee", "ankle"};

// A word may stand anywhere in the text, so "leg" also finds "leftupleg". The comparison minds
// capitals, and callers must bring the text in small letters.
template <class List>
bool names_any(std::string_view text, const List& words) {
    return std::any_of(std::begin(words), std::end(words),
                       [text](std::string_view word) { return text.find(word) != std::string_view::npos; });
}

// Bones and weights are flat lists with bones_each slots a corner: with four each, corner 5 owns
// slots 20 to 23. Among equal weights the first slot wins. The surface needs at least one slot a
// corner.
std::size_t heaviest_bone(const Surface& surface, std::size_t corner) {
    const auto each = static_cast<std::ptrdiff_t>(surface.bones_each);
    const auto first = surface.weights.begin() + static_cast<std::ptrdiff_t>(corner) * each;
    return surface.bones[static_cast<std::size_t>(std::max_element(first, first + each) - surface.weights.begin())];
}

// Builds a surface out of some corners of another, each of them once.
class Picker {
public:
    // Keeps a reference to the source, which must outlive the picker.
    explicit Picker(const Surface& from) : _from(from), _places(from.positions.size(), NONE) {
        made.bones_each = from.bones_each;
        made.name = from.name;
        made.material = from.material;
    }

    // The first call for a corner copies it, later calls just repeat its new index: adding 7, 9, 7
    // gives two corners and the indices 0, 1, 0. Calls must come in threes, in the order of the
    // triangle.
    void add(std::uint32_t corner) {
        std::uint32_t& place = _places[corner];
        if (place == NONE) {
            place = static_cast<std::uint32_t>(made.positions.size());
            made.positions.push_back(_from.positions[corner]);
            // Lists that the source lacks stay empty in the copy too, so a list is either empty or
            // as long as the positions.
            if (!_from.normals.empty()) made.normals.push_back(_from.normals[corner]);
            if (!_from.uvs.empty()) made.uvs.push_back(_from.uvs[corner]);
            if (!_from.colours.empty()) made.colours.push_back(_from.colours[corner]);
            const auto each = static_cast<std::size_t>(_from.bones_each);
            for (std::size_t i = corner * each; i < (corner + 1) * each; ++i) {
                made.bones.push_back(_from.bones[i]);
                made.weights.push_back(_from.weights[i]);
            }
        }
        made.indices.push_back(place);
    }

    Surface made;

private:
    static constexpr std::uint32_t NONE = 0xffffffff;
    const Surface& _from;
    std::vector<std::uint32_t> _places;
};

}  // namespace

// A name that fits neither list is the torso's: "LeftUpLeg" goes to the legs, "Spine" to the
// torso.
BodyParts::Piece BodyParts::piece_of_bone(std::string_view bone) {
    const std::string name = Text::lower(bone);
    return names_any(name, HEAD_BONES) ? HEAD : names_any(name, LEG_BONES) ? LEGS : TORSO;
}

BodyParts::Pieces BodyParts::split(const Mesh& mesh, const Rig& rig) {
    std::vector<Piece> of_bone;
    // Follows the rig's order, because the surfaces name their bones by this index.
    for (const Rig::Bone& bone : rig.bones()) of_bone.push_back(piece_of_bone(bone.name));

    Pieces pieces;
    // Each piece gets a mesh, which stays empty when no triangle falls to it, so callers find no
    // null pointer.
    for (auto& piece : pieces) piece = std::make_shared<Mesh>();
    for (std::size_t at = 0; at < mesh.surfaces().size(); ++at) {
        const Surface& surface = mesh.surfaces()[at];
        if (surface.bones.empty()) {
            Log::error("body_parts: surface %d has %d bone slots a vertex — not a skinned mesh?", at, 0);
            continue;
        }
        std::vector<Piece> of_corner;
        for (std::size_t corner = 0; corner < surface.positions.size(); ++corner) {
            const std::size_t bone = heaviest_bone(surface, corner);
            of_corner.push_back(bone < of_bone.size() ? of_bone[bone] : TORSO);
        }
        // One picker for each piece, made anew for every surface so that name and material stay
        // with their triangles.
        std::array<Picker, PIECES.size()> picked = {Picker(surface), Picker(surface), Picker(surface)};
        // The bound leaves out one or two corners at the end that make no full triangle.
        for (std::size_t i = 0; i + 2 < surface.corner_count(); i += 3) {
            const std::uint32_t corners[] = {surface.corner(i), surface.corner(i + 1), surface.corner(i + 2)};
            const Piece a = of_corner[corners[0]], b = of_corner[corners[1]], c = of_corner[corners[2]];
            // Two equal corners decide: legs, torso, legs goes to the legs. Three different ones
            // go to the torso. As triangles aren't cut, the pieces meet along whole edges, and
            // corners on the border are copied into both.
            const Piece piece = a == b || a == c ? a : b == c ? b : TORSO;
            for (const std::uint32_t corner : corners) picked[piece].add(corner);
        }
        for (std::size_t piece = 0; piece < pieces.size(); ++piece)
            if (!picked[piece].made.indices.empty()) pieces[piece]->add(std::move(picked[piece].made));
    }
    return pieces;
}

// Corners that were doubled for the sake of texture or hard edges become one, so the surface holds
// together if it is later moved along its normals.
std::shared_ptr<Mesh> BodyParts::closed(const Mesh& mesh) {
    // Places are compared in steps of 1/10000: 0.12344 and 0.12341 both round to 1234 and are
    // joined.
    constexpr float FINENESS = 10000;
    const auto whole = std::make_shared<Mesh>();
    for (const Surface& surface : mesh.surfaces()) {
        // Without normals, indices or bones there is nothing to join in this way, and the surface
        // is passed on as it is.
        if (surface.normals.empty() || surface.indices.empty() || surface.bones.empty()) {
            whole->add(surface);
            continue;
        }
        std::map<std::tuple<long, long, long>, std::uint32_t> known;
        std::vector<std::uint32_t> joined;  // the first corner at each one's place
        std::vector<glm::vec3> normals(surface.normals.size(), glm::vec3(0));
        for (std::uint32_t corner = 0; corner < surface.positions.size(); ++corner) {
            const glm::vec3 at = surface.positions[corner] * FINENESS;
            // try_emplace leaves an earlier entry alone, so each corner learns the first one at
            // its place. That one's bones and weights stand for the group.
            joined.push_back(
                known.try_emplace({std::lround(at.x), std::lround(at.y), std::lround(at.z)}, corner).first->second);
            // The sum gathers at the first corner; the slots of the others stay zero and aren't
            // picked below.
            normals[joined.back()] += surface.normals[corner];
        }
        // Normals that cancel each other out have no direction and can't be normalized, so they
        // point up.
        for (glm::vec3& normal : normals)
            normal = glm::length(normal) < 1e-6f ? glm::vec3(0, 1, 0) : glm::normalize(normal);
        Surface smooth = surface;
        smooth.normals = std::move(normals);
        // A joined corner may have had several texture places, and no single one would fit all its
        // triangles.
        smooth.uvs.clear();
        smooth.material.reset();
        Picker picker(smooth);
        // Each triangle keeps its place in the order, now with the joined corners.
        for (const std::uint32_t corner : surface.indices) picker.add(joined[corner]);
        whole->add(std::move(picker.made));
    }
    return whole;
}
