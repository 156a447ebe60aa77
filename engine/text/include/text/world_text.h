// Words that stand in the 3D world and face whoever looks.
#pragma once

#include <string>

#include "scene/visual.h"
#include "text/font.h"

class WorldText final : public MeshNode {
public:
    struct Style {
        Font::Ptr font{};       // none: the standard one
        float height = 0.24f;   // of the letters' em, in the world
        float outline = 0.03f;  // how far it reaches beyond the letters
        Colour outline_colour{0, 0, 0, 0.9f};
        bool over_all = false;  // also over what stands before it
    };

    explicit WorldText(std::string text = {}) : WorldText(std::move(text), Style()) {}
    WorldText(std::string text, Style style);

    const std::string& text() const { return _text; }
    void set_text(std::string text);
    glm::vec2 size() const { return _size; }  // of the words, without the outline; their middle is the node's place
    // `tint` colours and fades all of it.

protected:
    void on_enter() override { set_stepping(true); }
    void on_step(double seconds) override;

private:
    void _write();
    bool _is_old() const;

    std::string _text;
    const Style _style;
    glm::vec2 _size{0};
    std::uint32_t _sheet = 0;  // as it was when the words were written
    std::uint32_t _letters = 0;
};
