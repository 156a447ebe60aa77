// Outlines for the letters that a font lacks: players' names may use any script.
#pragma once

#include <memory>

class Face;

namespace HelpingFaces {

// The face that has the letter; nothing when there is none, or when its file is still on its way.
const Face* with(char32_t letter);

std::uint32_t version();  // rises with every file that came late

}  // namespace HelpingFaces
