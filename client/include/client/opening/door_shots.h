// The film for those who set out to find Oba: somebody makes islands on a workbench, and the door to the newest is
// open.
#pragma once

#include "client/stage/film_run.h"

class DoorShots final : public FilmBoard {
public:
    explicit DoorShots(FilmStage& on) : FilmBoard(on) {}
    Shots shots() override;

private:
    ShotPlan _bench();
    ShotPlan _door();
};
