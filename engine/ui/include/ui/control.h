// A control: a box of the 2D screen, with its place, its look and an ear for fingers and the pointer.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "scene/node.h"
#include "scene/tween.h"
#include "ui/box_style.h"
#include "ui/pen.h"
#include "ui/rect.h"
#include "ui/screen_event.h"

class Screen;
struct Sketch;

enum class Align : unsigned char { FILL, BEGIN, CENTRE, END };

// Sizes and places are known at once, also before the first frame and outside any scene.
class Control : public Node {
public:
    explicit Control(std::string name = {});
    ~Control() override;

    // --- Its place, where the parent leaves it to the control ---

    void set_position(const glm::vec2& at);  // of the top left
    void set_size(const glm::vec2& size);    // it is never smaller than its least size
    void set_rect(const Rect& rect);         // from the parent's top left
    void fill(const Sides& insets = 0);      // the parent, and goes with its size
    // A point of the control lies on the same point of the parent, moved by the offset: {1, 0} are the top right
    // corners, {0.5, 0.5} the middles. What the control holds makes it grow away from there.
    void pin(const glm::vec2& share, const glm::vec2& offset = {0, 0});
    // Each edge at a share of the parent's size, moved by an offset. What is too large grows beyond them: to the right
    // and down at 0, to the left and up at 1, both ways at 0.5.
    void set_edges(const Sides& shares, const Sides& offsets, const glm::vec2& grows = {0, 0});

    // --- Its place in a row, column, grid or panel ---

    void set_stretch(float weight);  // it takes its share of the room that is left
    void set_align(Align across, Align down);

    // --- Where it is ---

    const Rect& rect() const;  // in its parent
    glm::vec2 position() const { return rect().at; }
    glm::vec2 size() const { return rect().size; }
    Rect screen_rect() const;  // the box around it on the screen
    glm::vec2 to_screen(const glm::vec2& own_point) const;
    glm::vec2 from_screen(const glm::vec2& point) const;
    Signal<>& resized();  // told once a frame, when the layout is settled

    void set_least_size(const glm::vec2& size);  // whatever it holds
    glm::vec2 least_size() const;                // with what it holds
    float least_width() const;
    float least_height(float width) const;

    // --- How it is shown. The layout knows nothing of it, the pointer follows it ---

    void set_scale(float scale) { set_scale(glm::vec2(scale)); }
    void set_scale(const glm::vec2& scale);
    glm::vec2 scale() const;
    void set_turn(float radians);  // clockwise
    float turn() const;
    void set_pivot(const glm::vec2& share);  // of its size; the middle unless told
    void set_tint(const Colour& tint);       // multiplies all colours of it and of what it holds
    const Colour& tint() const { return _tint; }
    void set_opacity(float opacity) { set_tint(_tint.with_alpha(opacity)); }
    float opacity() const { return _tint.a; }
    void set_own_tint(const Colour& tint);  // of its own drawing alone
    Colour own_tint() const;
    void set_clips(bool on);  // shows and presses of what it holds end at its edges
    bool clips() const { return _clips; }

    void set_box(const BoxStyle& box);  // drawn behind all else; its margins keep room around what it holds
    const BoxStyle& box() const;
    void set_drawing(std::function<void(Pen&)> drawing);  // over its box, under what it holds
    void redraw();

    // --- Fingers and the pointer ---

    enum class Pointer : unsigned char {
        STOPS,   // hears it, and nobody behind does
        PASSES,  // hears it first, then the control that it stands in
        IGNORES  // what lies behind gets it
    };
    void set_pointer(Pointer pointer);
    Pointer pointer() const { return _pointer; }
    void set_deaf(bool on);  // neither it nor anything in it hears the pointer
    bool is_deaf() const { return _deaf; }
    void set_shape(std::function<bool(const glm::vec2&)> holds);  // where it can be hit, by its own points
    bool is_hit(const glm::vec2& own_point) const;
    Signal<ScreenEvent&>& heard();  // all that it hears, before it answers itself

    void set_tip(std::string tip);  // shown beside a pointer that rests on it
    const std::string& tip() const;

    // --- The keyboard ---

    void set_focusable(bool on);
    bool is_focusable() const { return _focusable; }
    void focus();
    void unfocus();
    bool has_focus() const;
    // A press on it, or on what it holds, leaves the focus where it is: buttons that serve a field. Any other press
    // elsewhere ends it.
    void set_keeps_focus(bool on);
    bool is_covered() const;  // something over it hears the presses that it should get; the focus is not for it then

    Screen* screen() const;                       // on which it is shown
    Control* above() const { return _above; }     // the control that it stands in
    const std::vector<Control*>& inside() const;  // from the lowest to the topmost
    Control* hit(const glm::vec2& screen_point);  // it or what it holds, whatever hears the pointer there

protected:
    // What it holds, without its margins. `arrange` gives each control in it its place.
    virtual float measure_width() const { return 0; }
    virtual float measure_height(float width) const { return (void)width, 0.0f; }
    virtual void arrange(const Rect& room);
    void remeasure();  // what it holds has changed
    void rearrange();  // what it holds stands differently
    void arrange_now() const { _settle_inside(); }

    // For those that arrange what they hold.
    static void place(Control& control, const Rect& room);  // aligned within it
    static void place_exactly(Control& control, const Rect& rect);
    void place_by_edges(Control& control);
    static bool has_own_place(const Control& control) { return control._has_own_place; }
    static bool is_arranged(const Control& control) { return control.visible() && !control._has_own_place; }
    static float stretch_of(const Control& control) { return control._stretch; }
    static float width_within(const Control& control, float width);  // that it takes there

    virtual void paint(Pen& pen) { (void)pen; }
    virtual void on_resize() {}
    virtual void on_hear(ScreenEvent& event) { (void)event; }
    virtual bool hears_through() const { return false; }     // fingers and the wheel on whatever it holds
    virtual void on_pointer_over(bool over) { (void)over; }  // the pointer, never a finger
    virtual void on_focus(bool focused) { (void)focused; }
    virtual void on_letters() {}        // some came that were missing: what is written is measured again
    virtual Sides room_around() const;  // the margins of its box, unless told otherwise

private:
    friend class Screen;
    friend class ScreenDrawing;
    friend class ScreenInput;

    struct Extras;
    struct Turned {
        glm::vec2 scale{1};
        glm::vec2 pivot{0.5f};
        float turn = 0;
    };

    void _moved_over() override;
    void _world_changed(View* was) override;
    void _hiding_changed() override;

    virtual bool _is_layer() const { return false; }
    Extras& _more();
    Turned& _turning();
    glm::mat3 _placement() const;  // from its own points to those of its parent
    glm::mat3 _to_screen() const;
    Rect _rect_in(const glm::vec2& parent_size) const;
    void _settle() const;
    void _settle_here() const;  // when all above it have settled
    void _arrange_inside() const;
    void _settle_inside() const {
        _settle();
        _arrange_inside();
    }
    void _set_rect(const Rect& rect);
    void _set_edges(const Sides& shares, const Sides& offsets, const glm::vec2& grows);
    void _edges_changed();
    glm::vec2 _wished() const;
    void _picture_changed();  // it looks or stands differently, but draws the same
    void _layout_changed();
    void _record(float scale);
    Control* _hit(const glm::vec2& own_point);

    Control* _above = nullptr;
    Screen* _screen = nullptr;  // of one that stands in no other
    mutable std::vector<Control*> _inside;
    mutable bool _inside_old = true;

    Sides _shares, _offsets;
    glm::vec2 _grows{0};
    glm::vec2 _least{0};
    float _stretch = 0;
    Align _across = Align::FILL, _down = Align::FILL;

    mutable Rect _rect;
    mutable float _least_width = -1;
    mutable float _height_for = -1, _least_height = 0;
    mutable bool _placed = false;    // one that stands in no other
    mutable bool _arranged = false;  // what stands in it
    glm::vec2 _told_size{-1};

    Colour _tint;
    std::shared_ptr<const BoxStyle> _box;
    std::unique_ptr<Extras> _extras;
    std::unique_ptr<Turned> _turned;
    std::unique_ptr<Sketch> _sketch;
    bool _sketch_old = true;
    bool _clips = false;
    bool _deaf = false;
    bool _focusable = false;
    bool _keeps_focus = false;
    bool _has_own_place = false;
    Pointer _pointer = Pointer::IGNORES;
};

namespace Drive {

Driven<glm::vec2> position(Control& control);
Driven<glm::vec2> scale(Control& control);
Driven<float> turn(Control& control);
Driven<float> opacity(Control& control);
Driven<Colour> tint(Control& control);

}  // namespace Drive
