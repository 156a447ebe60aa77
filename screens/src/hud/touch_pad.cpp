/*
 * Round touch buttons, one for the jump and one for putting down what is carried. The base pad
 * holds at most one finger: a press on the pad sets it and sends pressed, and the end of that same
 * finger anywhere on the screen clears it. Painting draws the disc by that state and leaves the
 * sign to paint_sign, which the pads fill in.
 */
#include "screens/hud/touch_pad.h"

#include <utility>

#include "scene/platform.h"
#include "screens/hud/touch_look.h"
#include "ui/screen.h"

using namespace TouchLook;

namespace {

constexpr Colour FLAME_FILL{0.86f, 0.32f, 0.08f, 0.38f}, FLAME_RIM{1, 0.55f, 0.15f, 1}, FLAME_HEART{1, 0.86f, 0.45f, 1};

void arrow(Pen& pen, const glm::vec2& tip, float way, const Colour& ink) {  // way: 1 points down
    pen.line(tip - glm::vec2(0, way * 20), tip, ink, STROKE);
    // The head lies 8 back from the tip against the way, so the one sign turns both shaft and
    // head.
    pen.polyline({tip + glm::vec2(-8, -way * 8), tip, tip + glm::vec2(8, -way * 8)}, ink, STROKE);
}

}  // namespace

TouchPad::TouchPad(std::string name) : Control(name) {
    marks.set("census", name);
    set_least_size(glm::vec2(BUTTON_PAD));
    set_pointer(Pointer::STOPS);
    // Only the circle inside the square hears a press; its corners let it by.
    set_shape([](const glm::vec2& at) { return glm::distance(at, glm::vec2(BUTTON_PAD / 2)) <= BUTTON_PAD / 2; });
}

void TouchPad::on_enter() {
    // Heard from the screen and not from the pad, since a finger may slide off before it lifts.
    screen()->watched.connect(*this, [this](const ScreenEvent& event) {
        const bool ends = event.type == InputEvent::Type::TOUCH_UP || event.type == InputEvent::Type::TOUCH_CANCEL ||
                          (event.type == InputEvent::Type::POINTER_UP && event.button == PointerButton::LEFT);
        // Other fingers may lift without ending this press, so the number has to match the one
        // held.
        if (ends && !event.echo && _finger == finger_of(event)) let_go();
    });
    // Once the window loses focus or the app pauses, the lift may not arrive, so the pad lets go
    // by itself.
    Platform::current().focused.connect(*this, [this](bool on) {
        if (!on) let_go();
    });
    Platform::current().paused.connect(*this, [this] { let_go(); });
}

void TouchPad::on_hear(ScreenEvent& event) {
    // The finger is optional, so finger 0 counts as held as well. A second finger changes nothing
    // until the first is gone.
    if (!event.presses() || _finger) return;
    _finger = finger_of(event);
    redraw();
    // Sent last, when the finger is already held: a listener that hides the pad gets it let go
    // properly.
    pressed();
}

void TouchPad::on_shown(bool shown) {
    if (!shown) let_go();
}

void TouchPad::let_go() {
    // Safe to call at any time; without a held finger it doesn't even redraw.
    if (std::exchange(_finger, std::nullopt)) redraw();
}

void TouchPad::paint(Pen& pen) {
    const glm::vec2 middle = pen.size() / 2.0f;
    // Burning wins over being held: the flame colours stay, and a press doesn't light the disc.
    const bool lit = _finger.has_value() && !burns();
    shaded_disc(pen, middle, BUTTON_RADIUS,
                burns() ? FLAME_FILL
                : lit   ? LIT
                        : FILL,
                burns() ? FLAME_RIM
                : lit   ? LIT_RIM
                        : RIM);
    paint_sign(pen, middle, WHITE.with_alpha(lit ? 1 : 0.88f));
}

// --- The jump ---

void JumpPad::set_does(Does does) {
    if (std::exchange(_does, does) != does) redraw();
}

void JumpPad::paint_sign(Pen& pen, const glm::vec2& middle, const Colour& ink) {
    if (_does == Does::LAND) {
        arrow(pen, middle + glm::vec2(0, 9), 1, ink);
    } else {
        arrow(pen, middle + glm::vec2(0, -13), -1, ink);
    }
    // A jump and a landing get a line for the ground; flying gets wings in its place.
    if (_does != Does::FLY)
        return pen.line(middle + glm::vec2(-12, 14), middle + glm::vec2(12, 14), ink.with_alpha(ink.a * 0.6f), STROKE);
    for (const float side : {-1.0f, 1.0f})  // a wing of three feathers
        for (const float feather : {0.0f, 1.0f, 2.0f})
            pen.polyline(
                {middle + glm::vec2(side * 5, 4 + feather), middle + glm::vec2(side * (13 - feather), feather * 4),
                 middle + glm::vec2(side * (21 - feather * 4), -9 + feather * 6)},
                ink, 2.5f);
}

// --- What is carried ---

void PutDownPad::set_carries(const std::string& kind) {
    set_visible(!kind.empty());
    // Carrying nothing ends the burning, so the next thing carried doesn't start out in flames.
    if (kind.empty()) _burns = false;
    // Empty hands count as a chest, the look that the hidden pad falls back to.
    const bool is_chest = kind.empty() || kind == "chest";
    if (std::exchange(_is_chest, is_chest) != is_chest) redraw();
}

void PutDownPad::set_burns(bool on) {
    if (std::exchange(_burns, on) != on) redraw();
}

void PutDownPad::paint_sign(Pen& pen, const glm::vec2& middle, const Colour& ink) {
    if (_burns) {
        const auto flame = [&](float size, const Colour& colour) {
            const auto at = [&](float x, float y) {
                // The shift keeps a smaller flame low: its foot lies at 16 for size 1 and at 15.1
                // for size 0.55, so the heart sits at the bottom of the flame.
                return middle + glm::vec2(x, y) * size + glm::vec2(0, 14 * (1 - size));
            };
            pen.polygon({at(0, -20), at(7, -9), at(11, -12), at(14, 2), at(9, 13), at(0, 16), at(-9, 13), at(-14, 2),
                         at(-8, -4), at(-6, -10)},
                        colour);
        };
        flame(1, FLAME_RIM);
        return flame(0.55f, FLAME_HEART);
    }
    const Rect body{middle + glm::vec2(-13, -8), {26, 14}};
    pen.frame(body, ink, 2.5f);
    if (_is_chest) {
        pen.polyline({body.at, body.at + glm::vec2(3, -7), body.at + glm::vec2(23, -7), body.at + glm::vec2(26, 0)},
                     ink, 2.5f);
        pen.rect({middle + glm::vec2(-2.5f, -10), {5, 7}}, LIT_RIM);
    } else {
        for (const float x : {-4.5f, 4.5f})
            pen.line(middle + glm::vec2(x, -8), middle + glm::vec2(x, 6), ink.with_alpha(ink.a * 0.6f), 2);
    }
    pen.polyline({middle + glm::vec2(-6, 12), middle + glm::vec2(0, 18), middle + glm::vec2(6, 12)}, ink, 2.5f);
}
