// Sets of pictures, for whoever wants to look at a part of the game again: its screens, as their manual shows them, and
// areas from their content files.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "client/stage/shot_scene.h"
#include "rules/world/cell.h"
#include "screens/player_state.h"
#include "ui/layouts.h"

// A run takes one set. What it is to picture, the environment says.
class ScreenShots {
public:
    ScreenShots();  // ends the run without a folder for its pictures

    void take();  // the set that is asked for, or else something of everything

    // --- For the sets ---
    using Build = std::function<void(Panel& ground)>;
    void shoot(const std::string& name, const Build& build);
    void shoot_page(const std::string& page, const std::string& name = {});  // of the manual
    void shoot_card(int kw, bool owned, std::string_view rarity, const std::string& name);
    // What a player there would see, or from farther away; at an hour, or under the painted sky.
    struct Spot {
        std::string_view area;
        Cell at;
        float zoom = 1;
        double warm = -1, cold = -1;  // where the sky's lamps are
    };
    void shoot_area(const Spot& spot, const std::string& name);

    // Draws a screen or a world until all that is seen of it is there.
    static Picture settled(ShotScene& scene, double seconds = 0);

    PlayerState state;  // of somebody who has played for a while

private:
    void _save(const std::string& name, ShotScene& scene) const;

    const std::string _folder;
    const double _scale, _settle;
    ShotDevice _device;
};

// A set by its name.
struct ShotSet {
    std::string_view name;
    void (*take)(ScreenShots& shots);
};
const std::vector<ShotSet>& shot_sets();
