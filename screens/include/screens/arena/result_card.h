// The card that closes a fight: the winner rises, and the words below name him. Without a winner only they show.
#pragma once

#include "screens/arena/fight_card.h"

class ResultCard final : public FightCard {
public:
    explicit ResultCard(const FightResult& result, std::int64_t ms = ArenaCards::RESULT_MS);

    const std::string& words() const { return _words.text(); }

private:
    void _lay_out(const glm::vec2& view) override;
    void _pose(double seconds) override;

    FighterSlab* const _slab;  // nothing: nobody has won
    Label& _words;
    glm::vec2 _home{0};
    float _below = 0;  // the screen
};
