/*
 * Tells whether drawing is done in software, by looking for known software renderers in the name
 * that graphics_card() gives.
 */
#include "render/graphics_card.h"

#include <algorithm>
#include <iterator>

bool draws_by_processor() {
    constexpr const char* SOFTWARE[] = {"llvmpipe", "softpipe", "SwiftShader", "Basic Render"};
    const std::string name = graphics_card();
    return std::any_of(std::begin(SOFTWARE), std::end(SOFTWARE),
                       [&name](const char* software) { return name.find(software) != std::string::npos; });
}
