// One ingredient of a spell, as a small button: its picture and its name.
#pragma once

#include "screens/spells/fitted_names.h"
#include "ui/button.h"

class IngredientTile final : public Button {
public:
    static constexpr float BADGE = 18;
    static constexpr glm::vec2 STACK_OFFSET{2, 3};  // of the leaf behind one that may be changed

    struct Look {
        bool held = true;
        bool changeable = false;
        bool on_plum = false;
        float px = FittedNames::TILE_NAME_PX;
    };
    IngredientTile(int kw, const glm::vec2& size, const Look& look);

    const int kw;
    const bool changeable;
};
