// The small dark box in which the player picks what goes into one place of a spell. It stands over the tile that it
// changes, and goes with the choice or with a tap beside it.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "ui/layouts.h"

class IngredientTile;
class PlayerState;
class Scroller;

class SpellFillChooser final : public Control {
public:
    // Over the whole screen that the host stands on, with the tile's place there.
    static SpellFillChooser& open(Control& host, PlayerState& state, const std::string& spell, int place,
                                  const Rect& tile);
    SpellFillChooser(PlayerState& state, const std::string& spell, int place, const Rect& tile);

    Signal<int> chosen;  // an element

    const std::map<int, IngredientTile*>& tiles() const { return _tiles; }  // by element
    const Control& box() const { return _box; }

protected:
    void on_enter() override;
    void on_resize() override { _place(); }
    void on_hear(ScreenEvent& event) override;

private:
    void _fill(PlayerState& state, const std::string& spell, int place);
    void _fit(const glm::vec2& room);
    void _place();
    void _paint(Pen& pen) const;

    const Rect _tile;
    bool _is_anchored;
    Panel& _box;
    Control& _notch;  // points at the tile
    Scroller* _window = nullptr;
    Grid* _grid = nullptr;
    std::map<int, IngredientTile*> _tiles;
    Control* _in_use = nullptr;
    std::optional<int> _finger;  // that presses beside the box
};
