#include "helping_faces.h"

#include <cstdint>

namespace HelpingFaces {

const Face* with(char32_t) { return nullptr; }

std::uint32_t version() { return 1; }

}  // namespace HelpingFaces
