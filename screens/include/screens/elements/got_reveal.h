// The moment in which the player gets something: its card rises over the dimmed screen, among sparks, until a tap ends
// it. Whoever shows it hears of that, and takes it away.
#pragma once

#include <memory>
#include <string>

#include "ui/control.h"

class ElementCard;
class Label;

class GotReveal final : public Control {
public:
    static constexpr float RISE_SECONDS = 0.55f;
    static constexpr int SPARK_COUNT = 14;
    static constexpr float SPARK_SECONDS = 0.8f;
    static constexpr float CARD_SCALE = 0.82f;              // at most, of all but the elements' cards
    static constexpr float TOP_ROOM = 48, BOTTOM_PAD = 96;  // around a card that scrolls
    static constexpr float UNDER_TITLE = 66, MARGIN = 12;   // above and below an element's card, which never does
    static constexpr float SIDE_GAP = 16;

    // What stands beside the card, or below it where the screen is narrow, comes with it.
    GotReveal(std::unique_ptr<Control> card, std::string title, std::unique_ptr<Control> beside = nullptr);

    Signal<> dismissed;

    struct Sizes {
        glm::vec2 screen, card, beside{0};
        bool is_element = false;
    };
    struct Places {
        float scale = 1;  // of the card
        Rect card, beside;
        float overflow = 0;  // how far it scrolls
    };
    static Places places(const Sizes& sizes, float risen, float scrolled);  // risen from 0 to 1

protected:
    void on_enter() override;
    void on_step(double seconds) override;
    void on_resize() override { _arrange(); }
    void on_hear(ScreenEvent& event) override;

private:
    void _arrange();
    void _dismiss();
    void _paint_sparks(Pen& pen) const;

    Control& _room;  // upright all of it is larger
    Label& _title;
    Control& _sparks;
    Control& _card;
    Control* _beside = nullptr;
    float _age = 0;  // seconds
    float _scrolled = 0;
    int _finger;         // that presses
    float _at = 0;       // its height
    float _dragged = 0;  // how far it went up and down
    bool _is_dismissed = false;
};
