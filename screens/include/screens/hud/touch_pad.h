// A round button for the right thumb: larger to the touch than to the eye, and pressed as soon as it is met.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "client/things/wings.h"
#include "ui/control.h"

class TouchPad : public Control {
public:
    static constexpr float BUTTON_PAD = 104, BUTTON_RADIUS = 32;

    explicit TouchPad(std::string name);

    Signal<> pressed;
    bool owns_touch(int finger) const { return _finger == finger; }
    void let_go();

protected:
    void on_enter() override;
    void on_hear(ScreenEvent& event) override;
    void on_shown(bool shown) override;
    void paint(Pen& pen) override;
    virtual void paint_sign(Pen& pen, const glm::vec2& middle, const Colour& ink) = 0;
    virtual bool burns() const { return false; }

private:
    std::optional<int> _finger;
};

// What Space does, too: a jump, or what wings do in its place.
class JumpPad final : public TouchPad {
public:
    using Does = JumpDoes;
    JumpPad() : TouchPad("jump") {}
    void set_does(Does does);
    Does does() const { return _does; }

protected:
    void paint_sign(Pen& pen, const glm::vec2& middle, const Colour& ink) override;

private:
    Does _does = Does::JUMP;
};

// Puts down what the player carries. It warns when that would burn.
class PutDownPad final : public TouchPad {
public:
    PutDownPad() : TouchPad("put_down") {}
    void set_carries(const std::string& kind);
    void set_burns(bool on);

protected:
    void paint_sign(Pen& pen, const glm::vec2& middle, const Colour& ink) override;
    bool burns() const override { return _burns; }

private:
    bool _is_chest = true;
    bool _burns = false;
};
