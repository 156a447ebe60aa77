// Cuts the one mesh of a body into a head, a torso and legs, which can be shown one by one.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string_view>

#include "scene/mesh.h"
#include "scene/rig.h"

namespace BodyParts {

enum Piece : std::uint8_t { HEAD, TORSO, LEGS };
inline constexpr std::array<std::string_view, 3> PIECES = {"head", "torso", "legs"};

Piece piece_of_bone(std::string_view bone);

// Each triangle goes to the piece that two of its corners hang on, or else to the torso. Plain work on plain data, so
// it runs beside the frames.
using Pieces = std::array<std::shared_ptr<Mesh>, PIECES.size()>;
Pieces split(const Mesh& mesh, const Rig& rig);

// The whole mesh without the seams at which its pictures end: it stays closed when it is blown up.
std::shared_ptr<Mesh> closed(const Mesh& mesh);

}  // namespace BodyParts
