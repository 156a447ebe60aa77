// The card that opens a fight: both fighters slide in from the sides, and "VERSUS" lands between them.
#pragma once

#include <array>

#include "screens/arena/fight_card.h"
#include "ui/layouts.h"

class VersusCard final : public FightCard {
public:
    explicit VersusCard(const VersusFight& fight, std::int64_t ms = 2500);

    static constexpr glm::vec2 SIDE{1.36f, 1.24f};  // of a slab, in pictures

private:
    struct Side {
        FighterSlab& slab;
        Panel& pill;
        Label& name;
        Control &eye_band, &haze;
        glm::vec2 home{0}, away{0};
    };
    Side _make_side(const Fighter& fighter, bool left);
    void _place(Side& side, bool left) const;
    void _lay_out(const glm::vec2& view) override;
    void _pose(double seconds) override;

    std::array<Side, 2> _sides;
    Label& _versus;
};
