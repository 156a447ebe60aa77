// The models of things that are built to told measures.
#pragma once

#include <memory>
#include <vector>

#include "scene/visual.h"

namespace Objects {

// Their meshes are built once, on any thread, by whoever asks for them first.
struct Piece {
    const char* name;  // of its node
    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> paint;
};
using Pieces = std::vector<Piece>;

void add(const Pieces& pieces, Node3D& to);

// --- What they are painted with: each takes the colours of the corners ---
const std::shared_ptr<Material>& matt();     // wood, stone and leaves
const std::shared_ptr<Material>& shining();  // by itself, at night too

const Pieces& signpost();

}  // namespace Objects
