// The page of one spell: what it does, what it costs, and what could go into it. It sends nothing: whoever shows it
// hears what the player wants.
#pragma once

#include <string>
#include <vector>

#include "core/lifetime.h"
#include "rules/spells/spell_recipes.h"
#include "screens/spells/ingredient_tile.h"
#include "ui/label.h"

class PlayerState;

class SpellCard final : public Panel {
public:
    static constexpr float CARD_W = 387;
    static constexpr float NAME_PX = 24;

    SpellCard();

    // What whoever shows it has room for. It counts from the next spell on.
    float width = CARD_W;
    float max_height = 0;      // 0: any
    glm::vec2 cast_room{0};    // of a button beside its name
    SpellFills preview_fills;  // shown in place of the player's own

    void set_spell(const std::string& spell, PlayerState* state);
    const std::string& spell() const { return _spell; }
    const Rect& cast_rect() const { return _cast_rect; }  // where that button goes, from the card's top left

    Signal<int, const glm::vec2&> ingredient_requested;  // an element, and the middle of its tile on the screen
    Signal<int> fill_requested;                          // a place, from 1
    Signal<> laid_out;                                   // all in it is new

    bool press_at(const glm::vec2& at);  // whether a tile is there
    Rect tile_rect(int place) const;     // on the screen
    void pulse(const std::vector<int>& places);
    void dim_sign(bool on);  // while it is carried

    const std::vector<IngredientTile*>& tiles() const { return _tiles; }
    const Label& words() const { return *_blurb; }
    const Control& sign() const { return *_sign; }

private:
    void _add_head(Column& parts, const SpellFills& fills);
    void _add_pills(Row& row, float room, const SpellFills& fills);
    std::string _ready_words(const SpellFills& fills) const;
    void _add_words(Column& words, const SpellFills& fills);
    void _add_tiles(Column& parts, const SpellFills& fills);
    void _press(const IngredientTile& tile);
    void _follow_fills(const std::string& spell);
    bool _is_free() const;

    PlayerState* _state = nullptr;
    std::string _spell;
    WildFills _in_use;
    bool _is_ready = false;
    Rect _cast_rect;
    std::vector<IngredientTile*> _tiles;  // one for each place
    Control* _sign = nullptr;
    Control* _blurb_window = nullptr;
    Label* _blurb = nullptr;
    Label* _strength = nullptr;
    Lifetime _following;
};
