// What spells make of the air around them: pieces about a middle, told by the look of the spell.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "client/effects/pieces.h"
#include "client/spells/spell_looks.h"

class Random;

namespace SpellPieces {

inline constexpr Colour WHITE{1, 1, 1};

PieceList pop(const SpellLook& look, float size);      // a flash alone
PieceList impact(const SpellLook& look, float size);   // and what flies off it
PieceList flare(const SpellLook& look, float height);  // around somebody so tall, from the feet up

// Over the ground, from a body's feet outwards. With a rim of its own it helps, whatever its look.
PieceList ring(const SpellLook& look, float reach, const std::optional<Colour>& rim = std::nullopt);

using Colours = std::array<Colour, 4>;
inline constexpr float PUFF_SECONDS = 0.65f;
const Colours& leafy();  // of a disguise
PieceList puff(const Colours& colours, float size, Piece::Shape thrown);
PieceList arrival();  // of a thing in somebody's arms

// Through seven points, the first and the last of which are given.
inline constexpr float BOLT_SECONDS = 0.14f;
std::vector<glm::vec3> jagged(const glm::vec3& from, const glm::vec3& to, int segments, const glm::vec3& jag,
                              Random& chance);
Piece bolt(const std::vector<glm::vec3>& points, const Colour& colour, float width);

void add(PieceList& to, PieceList more);

}  // namespace SpellPieces
