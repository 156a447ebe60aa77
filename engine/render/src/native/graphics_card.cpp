/*
 * Gives the renderer's name as GL reports it, or an empty string.
 */
#include "render/graphics_card.h"

#include <GLES3/gl3.h>

std::string graphics_card() {
    const auto* const name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name ? name : "";
}
