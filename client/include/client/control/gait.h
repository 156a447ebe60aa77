// How fast the player's own body may go: whether it runs, how long it can, and how soon it may step again.
#pragma once

#include "core/signal.h"
#include "rules/bodies/move_rules.h"
#include "rules/bodies/stamina_rules.h"
#include "rules/spells/statuses.h"

// The area counts the same and has the last word. This count makes the body stop before it would be refused.
class Gait {
public:
    // Each asks for a run by itself.
    enum Wish : unsigned char { STICK = 1, KEY = 2, FINGER = 4 };
    void wish(Wish who, bool on) { _wishes = static_cast<unsigned char>(on ? _wishes | who : _wishes & ~who); }

    bool running() const { return _running; }
    double stamina() const { return _stamina; }
    double pace() const { return _pace_for(_running); }

    // Once a frame, and whenever a wish or the water must count at once.
    void tick(double seconds, bool swims);
    void refresh(bool swims);

    void feel(const Statuses& statuses);  // some change its pace

    bool affords(double cost) const;
    void spend(const MoveRules::Move& move);
    void answered(double stamina, bool running);  // what the area says
    void begin_anew();                            // in another area; stamina stays

    Signal<bool> running_changed;
    Signal<double> stamina_changed;  // in hundredths, for the bar

private:
    double _pace_for(bool running) const;
    void _set_stamina(double stamina);

    unsigned char _wishes = 0;
    bool _running = false;
    bool _was_running = false;  // as the area saw it, or else as it is here
    double _stamina = StaminaRules::STAMINA_MAX;
    double _shown = -1;
    double _pace = StaminaRules::PACE_CAP;  // that the last move has left
    double _since_move_sec = 0;
    double _pace_factor = 1;
};
