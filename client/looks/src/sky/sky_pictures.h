// The pictures that stand in the sky, each read once.
#pragma once

#include <memory>
#include <string_view>

#include "scene/texture.h"

namespace SkyPictures {

inline constexpr std::string_view LARGE[] = {"nebula_band.png", "stars_tile.png", "moon.png", "moon_halo.png"};

std::shared_ptr<Texture> read(std::string_view name);  // on any thread
void keep(std::string_view name, std::shared_ptr<Texture> picture);
std::shared_ptr<Texture> get(std::string_view name);  // nothing when there is none

}  // namespace SkyPictures
