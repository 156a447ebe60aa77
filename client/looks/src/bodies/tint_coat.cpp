/*
 * Keeps the overlay paint of a body in step with the tint laid on it, making, rewriting or
 * dropping the material and reporting whether anything changed.
 */
#include "tint_coat.h"

#include <algorithm>

#include "client/world_look.h"

bool TintCoat::wear(const std::optional<TintLook>& look, float size) {
    std::optional<TintLook> sized = look;
    if (sized) sized->size = std::clamp(size, 0.2f, 2.0f);
    // Compared after the clamp, so sizes of 2.5 and 3 both count as 2 and make no change.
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
    tell(_paint->values, *_look);
    return true;
}

void TintCoat::tell(ShaderValues& values, const TintLook& look) {
    values.set("tint_colour", look.colour);
    values.set("tint_tone", look.tone);
    values.set("tint_pattern", look.pattern);
    values.set("tint_size", look.size);
}
