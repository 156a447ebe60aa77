// What the sign says that the player stands beside: its words, or the spell that it teaches.
#pragma once

#include "client/area/signs.h"
#include "ui/label.h"
#include "ui/layouts.h"

class SignBoard final : public Panel {
public:
    static constexpr float TOP = 52;
    static constexpr double SIGN_SEC = 12;

    SignBoard();
    void show_sign(const SignWords& words, double seconds = SIGN_SEC);
    void hide_sign();

private:
    Label &_title, &_short, &_body;
    Panel& _spells;  // a row for each that was shown
};
