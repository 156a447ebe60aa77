#include "ui/screen.h"

#include <algorithm>

#include "control_extras.h"
#include "core/lists.h"
#include "page_fields.h"
#include "scene/platform.h"
#include "screen_drawing.h"
#include "screen_input.h"
#include "screen_root.h"
#include "sketch.h"

namespace {

std::vector<std::pair<const Scene*, Screen*>>& all_screens() {
    static std::vector<std::pair<const Scene*, Screen*>> screens;
    return screens;
}

}  // namespace

Layer::Layer(int order, std::string name) : Control(std::move(name)), _order(order) { fill(); }

Screen* Screen::of(const Scene* scene) {
    for (const auto& [known, screen] : all_screens())
        if (known == scene) return screen;
    return nullptr;
}

Screen::Screen(Scene& scene)
    : _scene(scene), _input(std::make_unique<ScreenInput>(*this)), _page_fields(std::make_unique<PageFields>(*this)) {
    all_screens().emplace_back(&scene, this);
    tip_box.fill = {0.1f, 0.08f, 0.13f, 0.94f};
    tip_box.radius = 5;
    tip_box.margins = {8, 4};
    tip_text.size = 12;
    _fit();
    scene.root().size_changed.connect(_life, [this] { _fit(); });
    scene.input.connect(_life, [this](const InputEvent& event) { put_in(event); });
    scene.layout_due.connect(_life, [this] {
        _input->step();
        settle();
        _page_fields->follow();
    });
    scene.draw_due.connect(_life, [this] { _draw(); });
    // Those that were there first.
    scene.root().walk([](Node& node) {
        if (auto* const control = dynamic_cast<Control*>(&node)) control->_moved_over();
        return !dynamic_cast<View*>(&node);
    });
}

Screen::~Screen() {
    if (_renderer) _take_back_shown();
    for (const auto& root : _roots) root->control._screen = nullptr;
    std::erase(all_screens(), std::pair<const Scene*, Screen*>(&_scene, this));
}

void Screen::_fit() {
    const glm::vec2 pixels(_scene.root().width(), _scene.root().height());
    _scale = std::min(pixels.x / DESIGN_SIZE.x, pixels.y / DESIGN_SIZE.y);
    _size = pixels / _scale;
    _scene.root().set_screen_size(_size);
    for (const auto& root : _roots) {
        root->control._placed = false;
        root->old = true;
    }
    _layout_old = true;
    resized();
}

Sides Screen::safe_insets() const {
    const PixelRect window = Platform::current().window(), safe = Platform::current().safe_area();
    if (window.empty() || safe.empty()) return {};
    const auto side = [this](int pixels) { return static_cast<float>(std::max(pixels, 0)) / _scale; };
    return {side(safe.x - window.x), side(safe.y - window.y), side(window.x + window.width - safe.x - safe.width),
            side(window.y + window.height - safe.y - safe.height)};
}

float Screen::keyboard_height() const {
    return static_cast<float>(std::max(Platform::current().keyboard_height(), 0)) / _scale;
}

// --- What stands on it ---

void Screen::_add(Control& control) {
    _roots.push_back(std::make_unique<Root>(control));
    if (const auto* const layer = dynamic_cast<Layer*>(&control)) _roots.back()->order = layer->order();
    _roots_old = _layout_old = true;
}

void Screen::_remove(Control& control) {
    std::erase_if(_roots, [&control](const auto& root) { return &root->control == &control; });
}

void Screen::_picture_changed(const Control& control) {
    for (const auto& root : _roots)
        if (&root->control == &control) root->old = true;
}

void Screen::_sort_roots() {
    if (!_roots_old) return;
    _roots_old = false;
    _scene.count_order();
    std::sort(_roots.begin(), _roots.end(), [](const auto& a, const auto& b) {
        return a->order != b->order ? a->order < b->order : a->control.tree_order() < b->control.tree_order();
    });
}

// --- Layout ---

// Letters that were missing have come: all texts are set anew.
void Screen::_take_letters() {
    if (_letters_version == Font::letters_version()) return;
    _letters_version = Font::letters_version();
    const auto tell = [](const auto& self, Control& control) -> void {
        control.on_letters();
        control.redraw();
        for (Control* const inside : control.inside()) self(self, *inside);
    };
    for (const auto& root : _roots) tell(tell, root->control);
}

void Screen::settle() {
    _take_letters();
    constexpr int MOST_ROUNDS = 8;  // those that never agree go on in the next frame
    for (int round = 0; round < MOST_ROUNDS && _layout_old; ++round)
        if (!_settle_round()) break;
}

bool Screen::_settle_round() {
    _layout_old = false;
    std::vector<Handle<Control>> changed;
    const auto visit = [&changed](const auto& self, Control& control) -> void {
        control._settle_here();
        if (control._told_size != control._rect.size) {
            control._told_size = control._rect.size;
            changed.emplace_back(control);
        }
        for (Control* const inside : control.inside())
            if (inside->visible()) self(self, *inside);
    };
    for (const auto& root : _roots)
        if (root->control.shown()) visit(visit, root->control);
    for (const Handle<Control>& control : changed) {
        if (control) control->on_resize();
        if (control && control->_extras) control->_extras->resized();
    }
    return !changed.empty();
}

// --- Drawing ---

void Screen::_take_back_shown() {
    const auto is_ours = [this](const FlatDrawing* drawing) { return holds(_shown, drawing); };
    std::erase_if(_renderer->below, is_ours);
    std::erase_if(_renderer->above, is_ours);
    _shown.clear();
}

void Screen::_draw() {
    settle();
    _sort_roots();
    if (!_renderer) return;
    const glm::vec2 pixels(_scene.root().width(), _scene.root().height());

    for (const auto& root : _roots)
        for (const auto& [control, texture] : root->awaited)
            if (control && !texture->empty()) control->redraw();

    // When the sheet of letters was full, what was drawn before it began anew is drawn once more.
    LetterSheet& sheet = LetterSheet::shared();
    sheet.follow_pictures();
    if (_sheet_version != sheet.version())
        for (const auto& root : _roots) root->old = true;
    for (int turn = 0; turn < 3; ++turn) {
        _sheet_version = sheet.version();
        for (const auto& root : _roots)
            if (root->old && root->control.shown()) root->old = ScreenDrawing(*root, pixels, _scale).run();
        if (_sheet_version == sheet.version()) break;
        for (const auto& root : _roots) root->old = true;
    }

    _take_back_shown();
    for (const auto& root : _roots) {
        if (!root->control.shown() || root->drawing.indices().empty()) continue;
        (root->order < 0 ? _renderer->below : _renderer->above).push_back(&root->drawing);
        _shown.push_back(&root->drawing);
        for (const Handle<View>& view : root->views)
            if (view) view->seen();
    }
}

// --- Input ---

void Screen::put_in(const InputEvent& event) { _input->take(event); }
void Screen::listen(Node& node, std::function<void(ScreenEvent&)> hear) { _input->listen(node, std::move(hear)); }
void Screen::take_over(const ScreenEvent& touch, Control& control) { _input->take_over(touch.finger, control); }
bool Screen::is_dragging() const { return _input->is_dragging(); }
void Screen::_set_focus(Control* control) { _input->set_focus(control); }

Control* Screen::at(const glm::vec2& point) const {
    const_cast<Screen*>(this)->_sort_roots();
    for (std::size_t i = _roots.size(); i-- > 0;)
        if (Control* const found = _roots[i]->control.hit(point)) return found;
    return nullptr;
}

void Screen::bind_action(const std::string& name, std::vector<Key> keys) { _actions[name] = std::move(keys); }

bool Screen::is_action(const ScreenEvent& event, const std::string& name) const {
    const auto found = _actions.find(name);
    return event.is_key() && event.key != Key::NONE && found != _actions.end() && holds(found->second, event.key);
}

bool Screen::action_held(const std::string& name) const {
    const auto found = _actions.find(name);
    return found != _actions.end() &&
           std::any_of(found->second.begin(), found->second.end(), [this](Key key) { return _input->is_down(key); });
}
