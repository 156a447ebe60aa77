#include "screens/elements/element_tile.h"

#include <algorithm>

#include "core/text.h"
#include "screens/elements/model_picture.h"

using namespace TevUI;

namespace {

constexpr float RADIUS = 8;
constexpr Colour GREY_EDGE = rgb(0x8c8478);

// Of the element's colour little is left, in a brightness in which ink can be read.
Colour faded(const Colour& colour) {
    const float value = std::max({colour.r, colour.g, colour.b});
    const float shown = std::clamp(value * 0.82f, 0.5f, 0.72f);
    const auto part = [&](float own) { return value > 0 ? shown * (1 - (1 - own / value) * 0.18f) : shown; };
    return {part(colour.r), part(colour.g), part(colour.b)};
}

Colour grey(const Colour& colour) {
    const float value = std::max({colour.r, colour.g, colour.b});
    return {value, value, value, colour.a};
}

BoxStyle ground_of(const Element& element, ElementTile::Look look) {
    const Colour own = lift_colour(hex(element.colour));
    if (look == ElementTile::Look::HIDDEN) return TevUI::box(UNKNOWN_TILE_GROUND, grey(GOLD_OUTLINE), 2, RADIUS);
    if (look == ElementTile::Look::UNHELD) return TevUI::box(faded(own), GREY_EDGE, 2, RADIUS);
    const RarityLook& rarity = RarityLook::of(element);
    BoxStyle held = TevUI::box(own, rarity.tile_border, RarityLook::TILE_BORDER_WIDTH, RADIUS);
    return rarity.tile_glow_size > 0 ? glow(held, rarity.tile_glow, rarity.tile_glow_size) : held;
}

}  // namespace

ElementTile::ElementTile(const Element& element, Look look, int count) : kw(element.kw), _parts(make<Column>()) {
    const BoxStyle ground = ground_of(element, look);
    const float round = RADIUS - ground.border_width.left;
    set_box(ground);
    set_least_size(BASE_SIZE);
    set_pointer(Pointer::PASSES);  // what it lies in can be dragged by it
    set_focusable(false);          // else Space would press it again
    set_opacity(look == Look::HIDDEN ? 0.75f : 1);

    _art = &_parts.make<Panel>(BoxStyle{.fill = CARD_BG.with_alpha(0.4f), .radius = {round, round, 0, 0}});
    _art->set_stretch(1);
    if (look == Look::HIDDEN) {
        _art->make<Label>("?", label_settings(pixel_font(), 19, INK_SOFT))
            .set_text_align(TextAlign::CENTRE, Align::CENTRE);
    } else {
        ModelPicture& picture = _art->make<ModelPicture>(element.model, hex(element.colour));
        if (look == Look::UNHELD) {
            picture.set_shader(greyed());
            picture.set_opacity(0.8f);
        }
    }

    Label& name = _parts.make<Label>(look == Look::HIDDEN ? "???" : element.name,
                                     label_settings(nullptr, 9, look == Look::UNHELD ? INK_SOFT : INK));
    const float thinner = RarityLook::TILE_BORDER_WIDTH - ground.border_width.bottom;
    _name = &name;
    BoxStyle strip = TevUI::box(CARD_BG.with_alpha(0.94f), GOLD_OUTLINE, 1, 0, {3, 2, 3, 2 + thinner});
    strip.border_width = {0, 1, 0, 0};
    strip.radius = {0, 0, round, round};
    name.set_box(strip);
    name.set_text_align(TextAlign::CENTRE);
    name.set_ellipsis();

    if (look == Look::HELD && RarityLook::of(element).has_rainbow)
        make<RainbowRing>(RADIUS, RarityLook::TILE_BORDER_WIDTH);
    set_count(count);
}

void ElementTile::set_count(int count) {
    constexpr int MOST = 999;
    if (_badge && count == _count) return;
    _count = count;
    if (!_badge) {
        _badge = &_art->make<Label>("", label_settings(nullptr, 9, INK));
        _badge->set_box(TevUI::box(CARD_BG.with_alpha(0.92f), GOLD_OUTLINE, 1, 5, {4, 1}));
        _badge->pin({0, 1}, {2, -2});
    }
    _badge->set_visible(count > 0);
    _badge->set_text(Text::format("×%d", std::min(count, MOST)));
}

void ElementTile::set_spent(bool on) {
    constexpr float FADED = 0.4f, NAME_FADED = 0.6f;
    if (std::exchange(_is_spent, on) == on) return;
    const float shown = on ? FADED : 1;
    set_own_tint(Colour().with_alpha(shown));
    for (Control* const part : inside())
        if (part != &_parts) part->set_opacity(shown);
    _art->set_opacity(shown);
    _name->set_opacity(on ? NAME_FADED : 1);
}

void ElementTile::shake() {
    constexpr double STEP_SEC = 0.05;
    const Sides frame = room_around();
    const auto shaking = tween("shake");
    for (float from = 0; const float to : {-5.f, 5.f, -4.f, 3.f, 0.f}) {
        shaking->run(
            [this, frame, from, to](float share) {
                const float by = glm::mix(from, to, share);
                _parts.fill(frame + Sides(by, 0, -by, 0));
            },
            STEP_SEC);
        shaking->then();
        from = to;
    }
}
