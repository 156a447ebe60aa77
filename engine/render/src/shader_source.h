// The text of every shader: one frame for all, filled with what a material adds.
#pragma once

#include <string>

#include "scene/shader.h"

namespace ShaderSource {

// Where the corners' values come in.
enum Place { POSITION, NORMAL, COLOUR, UV, UV2, BONES, WEIGHTS, BONES_2, WEIGHTS_2, EXTRA };

// Texture units that the frame itself uses; those of the materials follow.
enum Unit { ROWS, COPIES, FIRST_FREE_UNIT };

// The whole number DRAW.w of a draw call.
enum Flag {
    HAZED = 1,
    ADDS = 2,
    MULTIPLIES = 4,
    FACES_CAMERA = 8,
    FACES_UPRIGHT = 16,
    CONSTANT_SIZE = 32,
    VERTEX_COLOURS = 64,
    MARKS_SIEVE = 128,
};

// What a ready-made material uses, and its program has.
enum Part { LIT = 1, CUT = 2, PICTURED = 4, GLOWING = 8, ALL_PARTS = 16 };

inline constexpr int ROW_TEXELS = 8;     // of one drawn surface
inline constexpr int ROWS_ACROSS = 128;  // in the texture that holds them
inline constexpr int COPY_TEXELS = 5;    // of one place in a swarm
inline constexpr int COPIES_ACROSS = 256;

struct Text {
    std::string vertex;
    std::string fragment;
};

Text of(const Shader& shader);
Text plain(int parts);
Text flat();
Text sieved(const Text& text);  // leaves pixels out, by the alpha of who is drawn

}  // namespace ShaderSource
