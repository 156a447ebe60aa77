// What the player can do while the realm is away or full: run and leap, until there is a way in.
#pragma once

#include <array>

#include "screens/runner/runner_stage.h"
#include "ui/button.h"
#include "ui/label.h"

class OfflineRunner final : public Control {
public:
    explicit OfflineRunner(const AccountSession* session = nullptr);  // whose character runs

    Signal<> closed;  // by one of its buttons
    Signal<> another_realm_asked;
    bool went_in() const { return _went_in; }

    // The realm can't be reached, or answers again.
    void set_realm_back(bool on);
    // It is full, or a place has opened.
    void set_full(bool on);
    void set_place_open(bool on);
    bool is_full_mode() const { return _full; }

    void advance(double seconds);
    void debug_advance(double seconds, double step = 1.0 / 60);  // even while it is paused
    bool paused = false;

private:
    Control &_sky, &_page;
    Control& _band;  // of the screen, in which all else stands

public:
    RunnerSim sim;
    RunnerStage& stage;

    static Rect stage_rect(const glm::vec2& screen);
    static Rect play_rect(const glm::vec2& screen);

protected:
    void on_enter() override;
    void on_leave() override;
    void on_resize() override;
    void on_step(double seconds) override;
    void on_hear(ScreenEvent& event) override;

private:
    void _save_best();
    void _offer_way_back(bool on);
    void _turn_to_night(double seconds);
    void _show_night();
    void _mirror();
    void _tell_score();

    Label &_score, &_over, &_again, &_hint;
    Button &_way_back, &_back;
    Button& _other_realm;  // while there is no way back into this one, for whoever is elsewhere
    const bool _is_elsewhere;
    std::array<int, 2> _told_score{-1, -1};  // the best, and this run's
    bool _full = false, _went_in = false;
    double _night = 0, _night_from = 0, _night_to = 0, _night_sec = 0;  // from 0, day, to 1
};
