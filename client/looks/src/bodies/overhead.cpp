/*
 * Hangs a name over a body and, as they are needed, a caption, a mitten and a health bar around
 * it. The mitten and the bar are made at the first call that wants them and from then on shown or
 * hidden, while the caption is freed and made anew. A caption or mitten that comes late takes on
 * the fade set before it. A new text, stand_out() and a new fade end in set_nature() with the
 * remembered nature, so that the mark is attached again to the changed name.
 */
#include "client/bodies/overhead.h"

#include <algorithm>
#include <cmath>

#include "client/models/kit.h"
#include "client/models/person_things.h"
#include "client/spells/nature_mark.h"
#include "client/world_names.h"

namespace {

constexpr float MITTEN_UP = 0.22f, HEALTH_UP = 0.25f;
constexpr std::string_view IT = "it";  // who has to catch the others
constexpr float IT_MITTEN = 0.385f, MITTEN = 0.21f;
constexpr Colour IT_RED{0.86f, 0.2f, 0.17f}, TAG_GREEN{0.3f, 0.78f, 0.28f};

}  // namespace

Overhead::Overhead(const std::string& name, const Colour& colour, float size)
    : Node3D("Overhead"), _size(size), _name(make<WorldText>(name)) {
    TextStyle style;
    style.colour = colour;
    _name.set_style(style);
    _set_letters(40, 8);
    _name.set_name("Name");
    WorldNames::tag(_name);
}

void Overhead::_set_letters(float size, float outline) {
    TextStyle style = _name.style();
    style.size = size;
    style.outline = outline;
    _name.set_style(style);
}

// Over who sits, sleeps or swims it stays as much lower.
void Overhead::set_height(float height) {
    // Moving by the difference keeps what lower() took off: 1.5, for a height of 2 lowered by 0.5,
    // becomes 1.8 at a height of 2.3.
    set_position(position() + glm::vec3(0, height - _height, 0));
    _height = height;
}

// Counts from _height and not from where it hangs, so calls don't add up, and lower(0) also undoes
// a shift to the side.
void Overhead::lower(float by) { set_position({0, _height - by, 0}); }

float Overhead::top() const {
    float above = _name.size().y / 2;
    if (_caption) above += _caption->size().y;
    // The mitten's top replaces that of the text: 0.22 + 0.385 = 0.605, for the small mitten too.
    if (_mitten && _mitten->visible()) above = MITTEN_UP + IT_MITTEN;
    if (_health && _health->visible()) above = std::max(above, _health->position().y + HealthBar::TOP);
    return position().y + above;
}

void Overhead::stand_out() {
    _set_letters(48, 10);
    SignLook look = _name.look();
    look.over_all = true;
    _name.set_look(look);
    set_nature(_nature);
}

void Overhead::rename(const std::string& name) {
    _name.set_text(name);
    set_nature(_nature);
}

void Overhead::set_nature(const std::string& nature) {
    _nature = nature;
    NatureMark::attach(_name, nature);
}

void Overhead::set_caption(bool on, const std::string& word) {
    if (!on) {
        if (_caption) _caption->free_later();
        _caption = nullptr;
        return;
    }
    if (_caption) return _caption->set_text(word);
    TextStyle style = _name.style();
    const float name = style.size;
    style.size = std::round(name * CAPTION);
    style.outline = std::round(style.outline * CAPTION);
    style.colour.a = 0.8f;
    SignLook look = _name.look();
    look.offset.y += name / 2 + style.size / 2 + 2;  // over the name, from wherever one looks at it
    _caption = &_name.make<WorldText>(word, style, look);
    _caption->set_name("VillagerTag");
    _caption->layers = _name.layers;
    _caption->tint.a = 1 - _fade;
}

void Overhead::set_tag(const std::string& tag) {
    if (tag == _tag) return;
    _tag = tag;
    if (!_mitten && !tag.empty()) {
        _mitten = &make<MeshNode>(PersonThings::mitten(), Kit::material());
        _mitten->set_name("Mitten");
        _mitten->set_position({0, MITTEN_UP, 0});
    }
    if (!_mitten) return;
    _mitten->set_visible(!tag.empty());
    _mitten->set_scale(tag == IT ? IT_MITTEN : MITTEN);
    _mitten->tint = (tag == IT ? IT_RED : TAG_GREEN).with_alpha(1 - _fade);
}

void Overhead::set_health(int hp, int hp_max) {
    const bool hurt = hp < hp_max;
    // Made at the first wound; for who has been unhurt till then the call ends at the next line.
    if (hurt && !_health) _health = &make<HealthBar>(HEALTH_UP * _size);
    if (!_health) return;
    _health->set_visible(hurt);
    _health->set_health(hp, hp_max);
}

void Overhead::hide_health() {
    if (_health) _health->set_visible(false);
}

void Overhead::set_fade(float fade) {
    fade = std::clamp(fade, 0.0f, 1.0f);
    if (fade == _fade) return;
    _fade = fade;
    for (Visual* const one : std::initializer_list<Visual*>{&_name, _caption, _mitten})
        if (one) one->tint.a = 1 - fade;
    set_nature(_nature);
}
