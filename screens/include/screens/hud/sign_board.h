// What the sign says that the player stands beside: its words, or the spell that it teaches. It hangs over the player,
// so it can be seen through unless it is being read.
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

    static constexpr double STEPS_SEC = 0.4, FIGHTS_SEC = 2;
    void look_away(double seconds);           // the player does something else
    void set_aiming(bool on) { _aims = on; }  // or looks for a spot in the world

protected:
    void on_step(double seconds) override;

private:
    Column& _rows;
    Label &_title, &_short, &_body;
    Panel& _spells;  // a row for each that was shown
    double _away = 0, _to_read = 0;
    bool _aims = false;
};
