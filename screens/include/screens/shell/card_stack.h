// The cards that the player has opened, one from the other, over the dimmed screen: the last lies on top, and two more
// peek out from under it. A tap on none of their buttons puts them all away.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "screens/full_panel.h"
#include "ui/button.h"

class PlayerState;
class SpellCard;

class CardStack final : public FullPanel {
public:
    static constexpr glm::vec2 CARD_PEEK{-14, -14};
    static constexpr std::size_t CARD_PEEK_LEVELS = 2;
    static constexpr double CARD_RISE_SEC = 0.32;
    static constexpr float CARD_BOTTOM_PAD = 96, CARD_SCALE = 0.82f, CARD_MARGIN = 12, HOLDING_GAP = 16;

    explicit CardStack(PlayerState& state);

    void show_element(int kw, const std::optional<glm::vec2>& from = {});  // it rises from there on the screen
    void show_spell(const std::string& spell);
    void go_back() override;  // to the card below, or out
    void close();
    Signal<> closed;

    Signal<const std::string&> cast_requested;

    std::size_t depth() const { return _cards.size(); }
    Rect card_rect(std::size_t from_top = 0) const;  // on the screen

protected:
    void lay_out(const Rect& clear, float scale) override;
    void on_hear(ScreenEvent& event) override;

private:
    struct Place {
        glm::vec2 centre{0};
        float scale = 1;
    };
    struct Card {
        std::string key;  // what it shows
        bool is_element;
        Control* card;
        Control* holding = nullptr;  // how many the player has
        Place from{}, to{};
    };
    void _push(Card card, const std::optional<glm::vec2>& from);
    std::unique_ptr<Control> _holding_panel(int kw, const std::string& name) const;
    void _add_cast(SpellCard& card, const std::string& spell);
    bool _is_on_top(const std::string& key) const { return !_cards.empty() && _cards.back().key == key; }

    void _arrange();
    void _place_under(const Card& top);
    void _place_holding(const Card& top) const;
    Place _now(const Card& card) const;
    void _show_cards();
    void _end_rise();

    PlayerState& _state;
    Control& _board;  // in its own points, which are larger upright
    Button& _back;
    Button& _turn;
    std::vector<Card> _cards;  // from the lowest
    Handle<Control> _chooser;  // of what goes into a spell

    float _risen = 1;
    bool _is_turned = false;  // on its side it fills a small screen
    float _scroll = 0, _farthest = 0;
    std::optional<int> _finger;  // that presses
    glm::vec2 _pressed_at{0};
    float _pressed_scroll = 0;
    bool _is_dragged = false;
};
