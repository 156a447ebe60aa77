// The player at their cauldron: the bag at the left, and at the right the view of the pot, with what has gone into it.
// What is shown there is what the area has told; the panel itself only asks.
#pragma once

#include <functional>
#include <set>
#include <string>

#include "rules/spells/brew_rules.h"
#include "screens/elements/bag_tiles.h"
#include "screens/full_panel.h"

class CauldronPanel final : public FullPanel {
public:
    static constexpr float POUCH_SHARE = 0.42f, POUCH_MIN_W = 316, POUCH_MAX_W = 380;
    static constexpr float EDGE = 10, CHIP = 40, CHIP_GAP = 6;
    static constexpr double REFUSAL_SEC = 3;

    explicit CauldronPanel(PlayerState& state, BrewRules::Tosses tosses = {});

    std::function<Rect()> pot_rect;  // the rim on the screen; empty while nobody sees it

    void set_seq(const BrewRules::Tosses& tosses);
    void show_refusal(const std::string& message, int kw = 0);
    void want_drop(int kw);
    void request_close();  // asks first when something would be lost
    bool is_done() const { return BrewRules::read(_tosses).is_done(); }

    Signal<int> drop_requested;
    Signal<> close_requested;

    static std::string first_drop_words(const std::string& name);
    static std::string leave_words(std::size_t count);

    std::vector<int> chip_kws() const;
    std::string message_text() const;
    std::string asking() const;  // "first-drop", "leave" or nothing
    Control* question() const { return _question.get(); }
    bool ring_showing() const { return _ring.visible(); }
    const BagSide& pouch() const { return _bag; }
    const DropZone& zone() const { return _zone; }

protected:
    void lay_out(const Rect& clear, float scale) override;
    void go_back() override { request_close(); }

private:
    void _build_pouch();
    void _build_zone();
    void _fill_pouch();
    void _place_chips();
    void _show_target(bool on);

    PlayerState& _state;
    BrewRules::Tosses _tosses;
    bool _may_drop;           // the player knows that nothing comes out again
    std::set<int> _in_pouch;  // since the panel opened: what is used up keeps its place
    float _scale = 1;

    DropZone& _zone;
    Control& _glow;  // over it, while something is on its way
    Control& _ring;  // around the rim
    Row& _chips;
    Label& _message;
    std::shared_ptr<Timer> _message_end;
    Panel& _pouch;
    BagSide& _bag;
    Label& _hint;
    Label& _hint_below;  // the heading, where there is no room beside it
    Handle<Control> _question;
};
