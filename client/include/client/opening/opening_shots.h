// The film that players see before their first step: over the clouds to the village, around a cauldron, against a
// dragon, and home on wings.
#pragma once

#include "client/stage/film_run.h"

class OpeningShots final : public FilmBoard {
public:
    explicit OpeningShots(FilmStage& on) : FilmBoard(on) {}
    Shots shots() override;

private:
    ShotPlan _islands();
    ShotPlan _arrival();
    ShotPlan _brew();
    ShotPlan _dragon();
    ShotPlan _wings();
    ShotPlan _name();
    ShotPlan _title();
    void _jump(const char* id);
};
