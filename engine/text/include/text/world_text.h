// Words that stand in the 3D world.
#pragma once

#include <string>

#include "scene/sign.h"
#include "text/text_lines.h"

// Lines break at line breaks alone, and each is centred. The style's lengths are the sign's own pixels; its shadow is
// left out.
class WorldText final : public Sign {
public:
    explicit WorldText(std::string text = {}, const TextStyle& style = {}, const SignLook& look = {});

    const std::string& text() const { return _text; }
    void set_text(std::string text);
    const TextStyle& style() const { return _style; }
    void set_style(const TextStyle& style);

private:
    bool _is_old() const override;
    glm::vec2 _draw() override;

    std::string _text;
    TextStyle _style;
    std::uint32_t _sheet = 0;  // as it was when the words were written
    std::uint32_t _letters = 0;
};
