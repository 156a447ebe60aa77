// One run of the film stage: a shot as numbered pictures or as stills, a look around an area, or its map as text.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/stage/film_script.h"

class FilmStage;

// How long a shot is, and how long it plays before that, unseen.
struct ShotPlan {
    double len = 3;
    double pre = 0.5;
    bool labels = false;  // names and signs are seen
};

// The shots of a story. Each sets its stage, and plans what happens there.
class FilmBoard {
public:
    using Shots = std::map<std::string, std::function<ShotPlan()>, std::less<>>;
    virtual ~FilmBoard() = default;
    virtual Shots shots() = 0;

protected:
    explicit FilmBoard(FilmStage& on) : stage(on) {}
    FilmStage& stage;
};

using FilmBoards =
    std::map<std::string, std::unique_ptr<FilmBoard> (*)(FilmStage& stage), std::less<>>;  // "": the first

namespace FilmRun {

// As the environment tells it. What it can't understand ends the run.
struct Settings {
    std::string out, board, shot, area, sky;
    int width = 1920, height = 1080, fps = 30, samples = 4;
    bool stills = false, labels = false;
    std::vector<double> at;    // of the stills
    double from = 0, to = -1;  // below 0: to the shot's end
    int step = 1;
    std::optional<FilmScript::Look> camera;
    std::vector<std::pair<std::string, FilmScript::Look>> cameras;  // to look around with
    std::vector<int> heights;

    static Settings read();
};

// Which frames are played, and which of them are saved.
class Frames {
public:
    Frames(const Settings& settings, const ShotPlan& plan);
    int first = 0, last = 0;  // the last isn't played
    bool saves(int frame) const;

private:
    std::vector<int> _stills;
    int _from = 0, _step = 1;
};

int run(const Settings& settings, const FilmBoards& boards);

}  // namespace FilmRun
