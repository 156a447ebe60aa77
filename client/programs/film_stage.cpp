// Films shots of staged areas frame by frame, without a realm:
//   TR_BOARD=opening TR_SHOT=islands TR_OUT=folder film_stage
// TR_SHOT=scout looks around an area, and =map writes down its ground. Which pictures are saved, and how, other names
// of the environment say: see `FilmRun::Settings`.
#include "client/opening/door_shots.h"
#include "client/opening/opening_shots.h"

namespace {

template <class Board>
std::unique_ptr<FilmBoard> make(FilmStage& stage) {
    return std::make_unique<Board>(stage);
}

}  // namespace

int main() {
    return FilmRun::run(FilmRun::Settings::read(),
                        {{"", make<OpeningShots>}, {"opening", make<OpeningShots>}, {"door", make<DoorShots>}});
}
