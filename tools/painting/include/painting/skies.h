// The pictures of the sky: its lamps and stars, and the panoramas that players can choose.
#pragma once

#include <string>
#include <vector>

#include "scene/picture.h"

struct SkyPicture {
    std::string name;
    Picture picture;
};
std::vector<SkyPicture> paint_sky_parts();

inline constexpr const char* PANORAMAS[] = {"land-below", "witching-hour", "cloud-sea", "open-sea", "day-clouds"};
Picture paint_sky(const std::string& panorama, int width);
