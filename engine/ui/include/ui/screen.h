// The 2D screen: its size, its layers, and the road of what players do.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "render/renderer.h"
#include "scene/scene.h"
#include "ui/control.h"

// Controls on a layer lie over those of lower numbers; below 0 they lie behind the 3D world. Whatever stands on no
// layer is on 0.
class Layer : public Control {
public:
    explicit Layer(int order, std::string name = {});
    int order() const { return _order; }

private:
    bool _is_layer() const override { return true; }
    int _order;
};

class PageFields;
class ScreenInput;

// Lengths are logical pixels: at least 844 × 390 of them, with the spare room on the longer side.
class Screen {
public:
    static constexpr glm::vec2 DESIGN_SIZE{844, 390};

    explicit Screen(Scene& scene);
    ~Screen();
    Screen(const Screen&) = delete;
    Screen& operator=(const Screen&) = delete;
    static Screen* of(const Scene* scene);
    Scene& scene() const { return _scene; }
    void draw_with(Renderer& renderer) { _renderer = &renderer; }  // which outlives it; without one it is only heard

    const glm::vec2& size() const { return _size; }
    float scale() const { return _scale; }  // pixels of the device for each logical one
    Signal<> resized;

    Sides safe_insets() const;      // what notches and system bars cover
    float keyboard_height() const;  // of the one on the screen

    void settle();  // the layout, now: every frame does

    // --- What players do, in this order ---
    Signal<const ScreenEvent&> watched;  // 1. all fingers and the pointer, for whoever looks on; nobody can take it
                                         // 2. controls, from the topmost; keys go to the one with the focus
    // 3. What no control heard, and keys that none took: nodes on upper layers first, then what lies behind, the world
    //    last.
    void listen(Node& node, std::function<void(ScreenEvent&)> hear);

    // Names for keys, which may serve several.
    void bind_action(const std::string& name, std::vector<Key> keys);
    bool is_action(const ScreenEvent& event, const std::string& name) const;
    bool action_held(const std::string& name) const;

    Control* focused() const { return _focus.get(); }
    Control* at(const glm::vec2& point) const;  // what hears the pointer there

    // Something is carried from one control to another: see ui/dragging.h.
    Signal<const Value&> drag_began;
    Signal<bool> drag_ended;  // whether somebody took it
    bool is_dragging() const;

    // From here on the control alone hears this finger; whoever held it hears a cancel.
    void take_over(const ScreenEvent& touch, Control& control);

    void put_in(const InputEvent& event);  // as if it came from the window

    BoxStyle tip_box;  // how tips look
    TextStyle tip_text;

private:
    friend class Control;
    friend class PageFields;
    friend class ScreenDrawing;
    friend class ScreenInput;

    struct Root;

    void _add(Control& control);
    void _remove(Control& control);
    void _picture_changed(const Control& root);
    void _set_focus(Control* control);
    void _sort_roots();
    void _fit();
    void _draw();
    void _take_back_shown();
    bool _settle_round();
    void _take_letters();

    Scene& _scene;
    Renderer* _renderer = nullptr;
    glm::vec2 _size{DESIGN_SIZE};
    float _scale = 1;
    std::vector<std::unique_ptr<Root>> _roots;  // from the lowest
    bool _roots_old = false;
    bool _layout_old = true;
    std::vector<const FlatDrawing*> _shown;
    std::uint32_t _sheet_version = 0;  // for which all was drawn
    std::uint32_t _letters_version = Font::letters_version();
    Handle<Control> _focus;
    std::unique_ptr<ScreenInput> _input;
    std::unique_ptr<PageFields> _page_fields;
    std::map<std::string, std::vector<Key>> _actions;
    Lifetime _life;
};
