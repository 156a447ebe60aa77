/*
 * Keeps a translucent overlay material in step with the tint a body wears, and tells the caller
 * whether anything has changed.
 */
#include "tint_coat.h"

#include <algorithm>

#include "client/world_look.h"

bool TintCoat::wear(const std::optional<TintLook>& look, float size) {
    std::optional<TintLook> sized = look;
    if (sized) sized->size = std::clamp(size, 0.2f, 2.0f);
    // Compared after the clamp, so sizes 2.5 and 3 both count as 2 and change nothing.
    if (sized == _look) return false;
    _look = sized;
    if (!_look) {
        _paint.reset();
        return true;
    }
    if (!_paint) {
        static const auto shader = Shader::load("shaders/tint_overlay.glsl", Shader::Kind::LIT);
        _paint = std::make_shared<ShaderMaterial>(shader, Blending::ALPHA);
        _paint->priority = WorldLook::BEFORE_THE_HOUR;
    }
    _paint->values.set("tint_colour", _look->colour);
    _paint->values.set("tint_tone", _look->tone);
    _paint->values.set("tint_pattern", _look->pattern);
    _paint->values.set("tint_size", _look->size);
    return true;
}
