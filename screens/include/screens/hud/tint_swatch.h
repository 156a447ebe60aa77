// The round picture of a tint: its colour, and in which pattern the other tone lies on it.
#pragma once

#include <memory>

class Texture;

namespace TintSwatch {

std::shared_ptr<Texture> texture(int kw, int px = 64);  // one for all who show it

}  // namespace TintSwatch
