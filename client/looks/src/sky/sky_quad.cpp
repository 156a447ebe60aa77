/*
 * Draws one rectangle of the sky with a pen, through a shader, as a repeated tile or as a plain
 * picture, and gets pictures for it.
 */
#include "client/sky/sky_quad.h"

#include <utility>

#include "sky_pictures.h"

void SkyQuad::draw(Pen& pen) const {
    const Colour drawn{colour[0], colour[1], colour[2], colour[3] * own_alpha};
    if (!shown || drawn.a <= 0 || !picture || picture->empty()) return;
    const glm::vec2 from(at[0], at[1]), span(size[0], size[1]);
    if (turn != 0) pen.turn_about(from + glm::vec2(pivot[0], pivot[1]), turn);
    // A material goes before tile. With a tile of 100 and a picture 200 wide, a span of 300 takes
    // 600 pixels, three repeats.
    if (material)
        pen.shader(material, {from, span}, drawn, picture);
    else if (tile > 0)
        pen.picture(picture, {from, span}, drawn, {{0, 0}, span * (static_cast<float>(picture->width()) / tile)});
    else
        pen.picture(picture, {from, span}, drawn);
    if (turn != 0) pen.turn_back();
}

void SkyQuad::centre(const glm::vec2& on) {
    // Works from the present size, so a later change of size moves the middle.
    for (int i = 0; i < 2; ++i) at[i] = on[i] - size[i] / 2;
}

std::shared_ptr<Texture> SkyQuad::load(std::string_view name) { return SkyPictures::get(name); }

std::shared_ptr<Texture> SkyQuad::keep(Picture picture) {
    return Texture::make(std::move(picture), Texture::Sampling::LINEAR, Texture::Edge::REPEAT);
}
