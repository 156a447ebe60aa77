// What lies over the world while the player is in it. It comes and goes in three stages: how the player is, what the
// hands reach for, and what is to be read.
#pragma once

#include <array>

#include "screens/hud/action_buttons.h"
#include "screens/hud/arena_line.h"
#include "screens/hud/carry_menu.h"
#include "screens/hud/connection_pill.h"
#include "screens/hud/dark_veil.h"
#include "screens/hud/hud_notice.h"
#include "screens/hud/performance_line.h"
#include "screens/hud/pickup_flights.h"
#include "screens/hud/quest_cards.h"
#include "screens/hud/quest_line.h"
#include "screens/hud/round_strip.h"
#include "screens/hud/sayings.h"
#include "screens/hud/sign_board.h"
#include "screens/hud/spell_bar.h"
#include "screens/hud/spell_tip.h"
#include "screens/hud/status_row.h"
#include "screens/hud/tag_strip.h"
#include "screens/hud/toast.h"
#include "screens/hud/touch_pad.h"
#include "screens/hud/touch_stick.h"
#include "screens/hud/vitals.h"

class Hud final : public Control {
public:
    explicit Hud(PlayerState* state = nullptr);

    enum Stage : unsigned char { HEART, HANDS, READOUT, STAGES };

private:
    Control &_readout_below, &_hands, &_heart, &_readout;  // from the lowest to the topmost
    const std::array<Control*, STAGES> _stages{&_heart, &_hands, &_readout};

public:
    TouchStick& stick;
    JumpPad& jump;
    PutDownPad& put_down;
    Vitals& vitals;
    StatusRow& statuses;
    ActionButtons& buttons;
    SpellBar& spell_bar;
    PickupFlights& flights;
    CarryMenu& carry;
    RoundStrip& round;
    ArenaLine& arena_line;
    SignBoard& sign;
    QuestLine& quest_line;
    SpellTip& tip;
    QuestCards& quest_cards;
    TagStrip& tag;
    PerformanceLine& performance;
    Toast& toast;
    HudNotice& placing;  // of a spell
    ConnectionPill& pill;
    ConnectionPanel& panel;
    DarkVeil& veil;
    HudNotice& connection;  // also while all else is away, or dark
    Sayings& sayings;

    // How far the top middle is taken, on the screen; 0: nothing stands there.
    float top_taken_until() const;
    void show_top(bool on);  // else something larger is read there

    Control& layer(Stage stage) const { return *_stages[stage]; }

    void hide_stages(double seconds = 0, bool keep_thumbs = false);
    void reveal_stages(bool door = false);

    // The jump goes where it isn't wanted; the pad beside it takes its place.
    void set_jump(std::optional<JumpPad::Does> does);
    void set_swimming(bool on);
    void set_carrying(const std::string& kind);  // "": nothing

protected:
    void on_enter() override;

private:
    std::array<Control*, 3> _top() const { return {&quest_line, &round, &arena_line}; }
    void _fit();
    void _clear_buttons();
    void _place_round();
    void _place_sign();
    void _stack_notices();
    void _place_pads();
    std::vector<Rect> _thumbs() const;
    template <class See>
    void _each_layer(See&& see) const;

    float _low = 0;    // upright, what is said low on the screen stands above the thumbs
    float _above = 0;  // and what stands at its top, above the player's health
    bool _may_jump = false;
    bool _swims = false;
};
