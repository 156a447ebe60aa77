#include "ui/control.h"

#include <algorithm>
#include <cmath>

#include "control_extras.h"
#include "scene/view.h"
#include "sketch.h"
#include "ui/screen.h"

Control::Control(std::string name) : Node(std::move(name)) {}

Control::~Control() {
    if (_screen) _screen->_remove(*this);
}

Control::Extras& Control::_more() {
    if (!_extras) _extras = std::make_unique<Extras>();
    return *_extras;
}

Control::Turned& Control::_turning() {
    if (!_turned) _turned = std::make_unique<Turned>();
    return *_turned;
}

// --- The family ---

void Control::_moved_over() {
    Control* above = nullptr;
    if (!_is_layer())
        for (Node* node = parent(); node && !above && !dynamic_cast<View*>(node); node = node->parent())
            above = dynamic_cast<Control*>(node);
    const auto tell = [](Control* control) {
        if (!control) return;
        control->_inside_old = true;
        control->remeasure();
        control->_picture_changed();
    };
    if (_above != above) tell(_above);
    _above = above;
    _placed = false;
    tell(_above);
    _world_changed(nullptr);
}

void Control::_world_changed(View*) {
    View* const world = _above ? nullptr : view();
    Scene* const scene = world ? world->scene() : nullptr;
    Screen* const screen = scene && &scene->root() == world ? Screen::of(scene) : nullptr;
    if (screen == _screen) {
        if (_screen) _screen->_roots_old = true;
        return;
    }
    if (_screen) _screen->_remove(*this);
    _screen = screen;
    _placed = false;
    if (_screen) _screen->_add(*this);
}

void Control::_hiding_changed() {
    if (_above) _above->remeasure();
    _layout_changed();
    _picture_changed();
}

const std::vector<Control*>& Control::inside() const {
    if (!_inside_old) return _inside;
    _inside_old = false;
    _inside.clear();
    // Plain nodes between controls only group them.
    const auto gather = [this](const auto& self, const Node& node) -> void {
        for (const auto& child : node.children()) {
            if (auto* const control = dynamic_cast<Control*>(child.get())) {
                if (!control->_is_layer()) _inside.push_back(control);
            } else if (!dynamic_cast<View*>(child.get())) {
                self(self, *child);
            }
        }
    };
    gather(gather, *this);
    return _inside;
}

Screen* Control::screen() const {
    const Control* control = this;
    while (control->_above) control = control->_above;
    return control->_screen;
}

void Control::_layout_changed() {
    if (Screen* const on = screen()) on->_layout_old = true;
}

void Control::_picture_changed() {
    const Control* control = this;
    while (control->_above) control = control->_above;
    if (control->_screen) control->_screen->_picture_changed(*control);
}

// --- Its place ---

void Control::_edges_changed() {
    if (!_has_own_place) return remeasure();
    _placed = false;
    if (_above) _above->_arranged = false;
    _layout_changed();
}

void Control::set_edges(const Sides& shares, const Sides& offsets, const glm::vec2& grows) {
    if (!_has_own_place) {
        _has_own_place = true;
        remeasure();
    }
    _set_edges(shares, offsets, grows);
}

void Control::_set_edges(const Sides& shares, const Sides& offsets, const glm::vec2& grows) {
    if (shares == _shares && offsets == _offsets && grows == _grows) return;
    _shares = shares;
    _offsets = offsets;
    _grows = grows;
    _edges_changed();
}

void Control::set_position(const glm::vec2& at) {
    if (at == position()) return;
    // What the parent has arranged doesn't stand where its own edges are.
    const glm::vec2 by = at - (_above && !_has_own_place ? _rect_in(_above->size()).at : position());
    set_edges(_shares, _offsets + Sides(by.x, by.y), _grows);
}

void Control::set_size(const glm::vec2& size) {
    const auto from = glm::vec2(_offsets.left, _offsets.top), to = glm::vec2(_offsets.right, _offsets.bottom);
    const glm::vec2 held = from + (to - from) * _grows;  // the point from which it grows stays
    const glm::vec2 low = held - size * _grows, high = low + size;
    _set_edges({_shares.left, _shares.top, _shares.left, _shares.top}, {low.x, low.y, high.x, high.y}, _grows);
}

void Control::set_rect(const Rect& rect) {
    const glm::vec2 end = rect.end();
    set_edges(0, {rect.at.x, rect.at.y, end.x, end.y});
}

void Control::fill(const Sides& insets) {
    set_edges({0, 0, 1, 1}, {insets.left, insets.top, -insets.right, -insets.bottom});
}

void Control::pin(const glm::vec2& share, const glm::vec2& offset) {
    const glm::vec2 size(_offsets.right - _offsets.left, _offsets.bottom - _offsets.top);
    const bool sized = _shares.left == _shares.right && _shares.top == _shares.bottom;
    const glm::vec2 kept = sized ? size : glm::vec2(0);
    const glm::vec2 low = offset - kept * share, high = low + kept;
    set_edges({share.x, share.y}, {low.x, low.y, high.x, high.y}, share);
}

void Control::set_stretch(float weight) {
    _stretch = weight;
    if (_above) _above->remeasure();
}

void Control::set_align(Align across, Align down) {
    _across = across;
    _down = down;
    if (_above) _above->remeasure();
}

void Control::set_least_size(const glm::vec2& size) {
    if (size == _least) return;
    _least = size;
    remeasure();
}

void Control::remeasure() {
    for (Control* control = this; control; control = control->_above) {
        control->_least_width = control->_height_for = -1;
        control->_arranged = control->_placed = false;
        if (control->_screen) control->_screen->_layout_old = true;
    }
}

void Control::rearrange() {
    _arranged = false;
    _layout_changed();
}

Sides Control::room_around() const { return _box ? _box->room() : Sides(); }

// A size that was set is what it needs, where the parent finds its place.
glm::vec2 Control::_wished() const {
    return _has_own_place ? glm::vec2(0) : glm::vec2(_offsets.right - _offsets.left, _offsets.bottom - _offsets.top);
}

float Control::least_width() const {
    if (_least_width < 0) _least_width = std::max({_least.x, _wished().x, measure_width() + room_around().across()});
    return _least_width;
}

float Control::least_height(float width) const {
    if (_height_for != width) {
        const Sides room = room_around();
        const float held = measure_height(std::max(width - room.across(), 0.0f)) + room.down();
        _least_height = std::max({_least.y, _wished().y, held});
        _height_for = width;
    }
    return _least_height;
}

glm::vec2 Control::least_size() const {
    const float wished = _shares.left == _shares.right ? _offsets.right - _offsets.left : 0;
    const float width = least_width();
    return {width, least_height(std::max(width, wished))};
}

Rect Control::_rect_in(const glm::vec2& parent) const {
    const glm::vec2 from(_shares.left * parent.x + _offsets.left, _shares.top * parent.y + _offsets.top);
    const glm::vec2 to(_shares.right * parent.x + _offsets.right, _shares.bottom * parent.y + _offsets.bottom);
    glm::vec2 size = to - from;
    size.x = std::max(size.x, least_width());
    size.y = std::max(size.y, least_height(size.x));
    return {from - (size - (to - from)) * _grows, size};
}

const Rect& Control::rect() const {
    _settle();
    return _rect;
}

void Control::_settle() const {
    if (_above) {
        _above->_settle();
        _above->_arrange_inside();
    } else if (!_placed) {
        _placed = true;
        const_cast<Control*>(this)->_set_rect(_rect_in(_screen ? _screen->size() : glm::vec2(0)));
    }
}

void Control::_settle_here() const {
    if (!_above) _settle();
    _arrange_inside();
}

void Control::_arrange_inside() const {
    if (_arranged) return;
    _arranged = true;
    const_cast<Control*>(this)->arrange(Rect{{0, 0}, _rect.size}.without(room_around()));
}

void Control::_set_rect(const Rect& rect) {
    if (rect == _rect) return;
    if (rect.size != _rect.size) {
        _arranged = false;
        _sketch_old = true;
    }
    _rect = rect;
    _picture_changed();
}

void Control::arrange(const Rect&) {
    for (Control* const control : inside()) place_by_edges(*control);
}

void Control::place_exactly(Control& control, const Rect& rect) { control._set_rect(rect); }

void Control::place_by_edges(Control& control) { control._set_rect(control._rect_in(_rect.size)); }

float Control::width_within(const Control& control, float width) {
    return control._across == Align::FILL ? std::max(width, control.least_width()) : control.least_width();
}

void Control::place(Control& control, const Rect& room) {
    Rect rect = room;
    const auto align = [](Align how, float& at, float& size, float least) {
        if (how == Align::FILL) {
            size = std::max(size, least);
            return;
        }
        if (how == Align::CENTRE) at += (size - least) / 2;
        if (how == Align::END) at += size - least;
        size = least;
    };
    align(control._across, rect.at.x, rect.size.x, control.least_width());
    align(control._down, rect.at.y, rect.size.y, control.least_height(rect.size.x));
    control._set_rect(rect);
}

Signal<>& Control::resized() { return _more().resized; }

// --- How it is shown ---

glm::mat3 Control::_placement() const {
    const glm::vec2 at = rect().at;
    glm::mat3 placement(1);
    placement[2] = glm::vec3(at, 1);
    if (!_turned) return placement;
    const float c = std::cos(_turned->turn), s = std::sin(_turned->turn);
    const glm::vec2 x = glm::vec2(c, s) * _turned->scale.x, y = glm::vec2(-s, c) * _turned->scale.y;
    const glm::vec2 pivot = _turned->pivot * _rect.size;
    placement[0] = glm::vec3(x, 0);
    placement[1] = glm::vec3(y, 0);
    placement[2] = glm::vec3(at + pivot - x * pivot.x - y * pivot.y, 1);
    return placement;
}

glm::mat3 Control::_to_screen() const {
    glm::mat3 placement = _placement();
    for (const Control* control = _above; control; control = control->_above)
        placement = control->_placement() * placement;
    return placement;
}

glm::vec2 Control::to_screen(const glm::vec2& point) const { return _to_screen() * glm::vec3(point, 1); }

glm::vec2 Control::from_screen(const glm::vec2& point) const {
    const glm::mat3 placement = _to_screen();
    return glm::determinant(placement) == 0 ? glm::vec2(0) : glm::vec2(glm::inverse(placement) * glm::vec3(point, 1));
}

Rect Control::screen_rect() const {
    const glm::mat3 placement = _to_screen();
    const glm::vec2 size = _rect.size;
    glm::vec2 low(placement[2]), high = low;
    for (const glm::vec2& corner : {glm::vec2(size.x, 0), glm::vec2(0, size.y), size}) {
        const glm::vec2 at = placement * glm::vec3(corner, 1);
        low = glm::min(low, at);
        high = glm::max(high, at);
    }
    return {low, high - low};
}

void Control::set_scale(const glm::vec2& scale) {
    if (scale == this->scale()) return;
    _turning().scale = scale;
    _picture_changed();
}

glm::vec2 Control::scale() const { return _turned ? _turned->scale : glm::vec2(1); }

void Control::set_turn(float radians) {
    if (radians == turn()) return;
    _turning().turn = radians;
    _picture_changed();
}

float Control::turn() const { return _turned ? _turned->turn : 0; }

void Control::set_pivot(const glm::vec2& share) {
    _turning().pivot = share;
    _picture_changed();
}

void Control::set_tint(const Colour& tint) {
    if (tint == _tint) return;
    _tint = tint;
    _picture_changed();
}

void Control::set_own_tint(const Colour& tint) {
    if (tint == own_tint()) return;
    _more().own_tint = tint;
    _picture_changed();
}

Colour Control::own_tint() const { return _extras ? _extras->own_tint : Colour(); }

void Control::set_clips(bool on) {
    if (on == _clips) return;
    _clips = on;
    _picture_changed();
}

void Control::set_box(const BoxStyle& box) {
    if (_box && *_box == box) return;
    const Sides room = room_around();
    _box = std::make_shared<const BoxStyle>(box);
    if (room != room_around()) remeasure();
    redraw();
}

const BoxStyle& Control::box() const {
    static const BoxStyle none;
    return _box ? *_box : none;
}

void Control::set_drawing(std::function<void(Pen&)> drawing) {
    _more().drawing = std::move(drawing);
    redraw();
}

void Control::redraw() {
    _sketch_old = true;
    _picture_changed();
}

void Control::_record(float scale) {
    if (!_sketch) _sketch = std::make_unique<Sketch>();
    _sketch_old = false;
    _sketch->clear();
    _sketch->scale = scale;
    _sketch->sheet_version = LetterSheet::shared().version();
    Pen pen(*_sketch, _rect.size, scale);
    if (_box) pen.box({{0, 0}, _rect.size}, *_box);
    paint(pen);
    if (_extras && _extras->drawing) _extras->drawing(pen);
    _sketch->measure();
}

// --- Fingers and the pointer ---

void Control::set_pointer(Pointer pointer) { _pointer = pointer; }
void Control::set_deaf(bool on) { _deaf = on; }
void Control::set_shape(std::function<bool(const glm::vec2&)> holds) { _more().shape = std::move(holds); }
Signal<ScreenEvent&>& Control::heard() { return _more().heard; }
void Control::set_tip(std::string tip) { _more().tip = std::move(tip); }

const std::string& Control::tip() const {
    static const std::string none;
    return _extras ? _extras->tip : none;
}

bool Control::is_hit(const glm::vec2& point) const {
    return _extras && _extras->shape ? _extras->shape(point) : Rect{{0, 0}, rect().size}.holds(point);
}

Control* Control::hit(const glm::vec2& screen_point) {
    if (!shown()) return nullptr;
    const glm::vec2 own = from_screen(screen_point);
    return _hit(own);
}

Control* Control::_hit(const glm::vec2& own) {
    if (!visible() || _deaf) return nullptr;
    if (_clips && !Rect{{0, 0}, rect().size}.holds(own)) return nullptr;
    _arrange_inside();
    const auto& controls = inside();
    for (std::size_t i = controls.size(); i-- > 0;) {
        Control& control = *controls[i];
        glm::vec2 point = own - control._rect.at;
        if (control._turned) {
            const glm::mat3 placement = control._placement();
            if (glm::determinant(placement) == 0) continue;
            point = glm::inverse(placement) * glm::vec3(own, 1);
        }
        if (Control* const found = control._hit(point)) return found;
    }
    return _pointer != Pointer::IGNORES && is_hit(own) ? this : nullptr;
}

// --- The keyboard ---

void Control::set_focusable(bool on) {
    _focusable = on;
    if (!on) unfocus();
}

void Control::focus() {
    Screen* const on = screen();
    if (on && _focusable) on->_set_focus(this);
}

void Control::unfocus() {
    if (has_focus()) screen()->_set_focus(nullptr);
}

bool Control::has_focus() const {
    const Screen* const on = screen();
    return on && on->focused() == this;
}

void Control::set_keeps_focus(bool on) { _keeps_focus = on; }

bool Control::is_covered() const {
    const Screen* const on = screen();
    if (!on) return false;
    // What was scrolled away is as free as the window through which it is seen.
    const Control* seen = this;
    glm::vec2 at = screen_rect().centre();
    for (const Control* control = _above; control; control = control->_above) {
        const Rect window = control->_clips ? control->screen_rect() : Rect();
        if (window.empty() || window.holds(at)) continue;
        at = window.centre();
        seen = control;
    }
    const Control* const found = on->at(at);
    return found && found != seen && !found->is_under(*seen) && !seen->is_under(*found);
}

// --- Tweens ---

namespace Drive {

Driven<glm::vec2> position(Control& control) {
    return {[&control] { return control.position(); }, [&control](const glm::vec2& to) { control.set_position(to); },
            static_cast<const Lifetime&>(control).watch()};
}
Driven<glm::vec2> scale(Control& control) {
    return {[&control] { return control.scale(); }, [&control](const glm::vec2& to) { control.set_scale(to); },
            static_cast<const Lifetime&>(control).watch()};
}
Driven<float> turn(Control& control) {
    return {[&control] { return control.turn(); }, [&control](const float& to) { control.set_turn(to); },
            static_cast<const Lifetime&>(control).watch()};
}
Driven<float> opacity(Control& control) {
    return {[&control] { return control.opacity(); }, [&control](const float& to) { control.set_opacity(to); },
            static_cast<const Lifetime&>(control).watch()};
}
Driven<Colour> tint(Control& control) {
    return {[&control] { return control.tint(); }, [&control](const Colour& to) { control.set_tint(to); },
            static_cast<const Lifetime&>(control).watch()};
}

}  // namespace Drive
