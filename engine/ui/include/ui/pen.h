// Drawing on a control: lines, shapes, boxes, pictures and texts, in its own logical pixels. Edges are smooth.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "core/colour.h"
#include "scene/texture.h"
#include "text/text_lines.h"
#include "ui/box_style.h"

class ShaderMaterial;
class View;
struct Sketch;

class Pen {
public:
    using Points = std::vector<glm::vec2>;

    const glm::vec2& size() const { return _size; }  // of the control
    float scale() const { return _scale; }           // pixels of the device for each of its own

    void line(const glm::vec2& from, const glm::vec2& to, const Colour& colour, float width = 1);
    void dashes(const glm::vec2& from, const glm::vec2& to, const Colour& colour, float width, float dash,
                float gap = -1);  // as long as the dash, unless told
    void polyline(const Points& points, const Colour& colour, float width = 1, bool closed = false);
    void polyline(const Points& points, const std::vector<Colour>& colours, float width = 1, bool closed = false);
    // Angles run clockwise from the right.
    void arc(const glm::vec2& centre, float radius, float from, float to, const Colour& colour, float width = 1);
    void circle(const glm::vec2& centre, float radius, const Colour& colour, float width = 1);
    void disc(const glm::vec2& centre, float radius, const Colour& colour);
    void polygon(const Points& points, const Colour& colour);  // any that does not cross itself
    void polygon(const Points& points, const std::vector<Colour>& colours);

    void rect(const Rect& rect, const Colour& colour);
    void rect(const Rect& rect, const Colour& top_left, const Colour& top_right, const Colour& bottom_right,
              const Colour& bottom_left);
    void frame(const Rect& rect, const Colour& colour, float width = 1);
    void box(const Rect& rect, const BoxStyle& style);

    // `part` is the part of the picture to show, in its own pixels; nothing means all of it. While the texture is still
    // empty nothing shows; all is drawn again when it is filled.
    void picture(const std::shared_ptr<Texture>& texture, const Rect& rect, const Colour& tint = {}, Rect part = {});
    void view(View& view, const Rect& rect, const Colour& tint = {});
    void keep_drawing(View& view);  // as long as this is seen; `view` does so itself
    void shader(const std::shared_ptr<ShaderMaterial>& material, const Rect& rect, const Colour& colour = {},
                const std::shared_ptr<Texture>& texture = nullptr);

    void text(const glm::vec2& baseline, std::string_view text, const TextStyle& style);  // from its left end
    // Within a width, from the top; only the first so many letters show. Lines beyond `most_lines` are left out.
    struct Lines {
        float width = TextLines::UNBROKEN;
        TextAlign align = TextAlign::LEFT;
        std::size_t shown = std::string::npos;
        std::size_t most_lines = std::string::npos;
        float break_at = TextLines::UNBROKEN;
        bool ellipsis = false;  // on lines that are wider than the width, and where lines are left out
    };
    void text(const glm::vec2& top_left, const TextLines& text, const TextStyle& style, const Lines& how);

    // What follows is turned about a point and scaled from it, until the next call; none leaves it as it is.
    void turn_about(const glm::vec2& point, float radians, float scale = 1);
    void turn_back();

    Pen(Sketch& sketch, const glm::vec2& size, float scale) : _sketch(sketch), _size(size), _scale(scale) {}

private:
    glm::vec2 _px(const glm::vec2& point) const;  // of the device
    void _quad(const Rect& rect, const Colour& colour, const glm::vec2& from, const glm::vec2& to,
               const glm::vec4& extra);
    void _letters(const glm::vec2& baseline, const TextLines& text, const TextLines::Line& line, std::size_t shown,
                  const TextStyle& style, bool dots, float dots_at);
    void _stroke(const Points& points, const std::vector<Colour>& colours, float width, bool closed);

    Sketch& _sketch;
    glm::vec2 _size;
    float _scale;
    bool _turned = false;
    glm::mat2 _turn{1};
    glm::vec2 _moved{0};
};
