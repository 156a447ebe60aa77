// The painted skies: panoramas that players can hang behind the world in place of the hours.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/colour.h"
#include "scene/material.h"
#include "scene/node.h"
#include "scene/space.h"

// A panorama has all bearings across, with north in its middle, and down its height all elevations from
// `PHI_TOP_DEG` to straight down, both in equal angles.
namespace SkyPainted {

struct Row {
    std::string_view id;
    std::string_view words;
    Colour air;  // far away: what waters mirror and distant islands fade into
};
inline constexpr std::array<Row, 5> LIST = {{{"land-below", "the land far below", {0.70f, 0.83f, 0.93f}},
                                             {"witching-hour", "the witching hour", {0.42f, 0.33f, 0.62f}},
                                             {"cloud-sea", "above the clouds", {0.96f, 0.82f, 0.76f}},
                                             {"open-sea", "open sea", {0.55f, 0.80f, 0.90f}},
                                             {"day-clouds", "a bright day", {0.66f, 0.84f, 0.97f}}}};

inline constexpr std::string_view DEFAULT = LIST[0].id;
inline constexpr std::string_view NIGHT = "night";  // the still one
inline constexpr std::string_view HOUR = "on";
inline constexpr std::string_view PICTURES = "sky/far/";

inline constexpr double PHI_TOP_DEG = 24, PHI_BOTTOM_DEG = -90;
inline constexpr float OVERHEAD_NEAR = 0.12f;  // straight from above: the lower edge, north for each unit down
inline constexpr float OVERHEAD_DEPTH = 1.3f;

std::vector<std::string_view> ids();
const Row* row_of(std::string_view id);  // nothing for looks that are no pictures
inline bool has(std::string_view id) { return row_of(id) != nullptr; }
std::string_view word(std::string_view id);

// All looks in the order in which players step through them: the pictures, the still night, the hours.
std::vector<std::string_view> cycle();
std::string_view look_of(std::string_view word);
std::string_view next(std::string_view look);

std::string picture_path(std::string_view id);
// The picture, as soon as it is here and if the asker still is. Whoever asks while somebody shows it gets it at once.
void request(Node& asker, std::string_view id, std::function<void(std::shared_ptr<Texture>)> show);
// For a control that covers a view: give it "panorama", "cam_basis" and the two corner rays.
std::shared_ptr<ShaderMaterial> material();

// What a camera sees, as points on the plane one unit before it: at the top left and the bottom right.
struct CornerRays {
    glm::vec2 top_left{0}, bottom_right{0};
    friend bool operator==(const CornerRays&, const CornerRays&) = default;
};
CornerRays corner_rays(float aspect, float fov, const glm::vec2& off_centre = {0, 0});
glm::vec2 uv_for(const glm::vec3& direction);
glm::vec2 uv_at(const glm::vec2& share, const glm::mat3& turn, const CornerRays& rays);
inline constexpr double horizon_row() { return PHI_TOP_DEG / (PHI_TOP_DEG - PHI_BOTTOM_DEG); }

// Straight down, with north at the top: for maps.
glm::mat3 overhead_basis();
CornerRays overhead_rays(float aspect);

}  // namespace SkyPainted
