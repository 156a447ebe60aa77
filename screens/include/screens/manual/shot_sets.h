// All sets of pictures, for whoever wants to look at a part of the game again: its screens, as their manual shows them,
// and the sets of the world.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "client/stage/world_shots.h"
#include "screens/player_state.h"
#include "ui/layouts.h"

// A run takes one set.
class ScreenShots : public WorldShots {
public:
    ScreenShots();

    void run();                            // the set that is asked for, or else something of everything
    bool take_set(std::string_view name);  // false when there is none

    // --- For the sets ---
    using Build = std::function<void(Panel& ground)>;
    void screen(const std::string& name, const Build& build);
    void page(const std::string& page, const std::string& name = {});  // of the manual
    void card(int kw, bool owned, std::string_view rarity, const std::string& name);

    // Draws a screen until all that is seen of it is there.
    static Picture settled(ShotScene& scene, double seconds = 0);

    PlayerState state;  // of somebody who has played for a while
};

// A set by its name. Screens and world may each have something to show for one.
struct ShotSet {
    std::string_view name;
    std::function<void(ScreenShots& shots)> take;
};
const std::vector<ShotSet>& shot_sets();

void take_world_map(ScreenShots& shots);  // of the game's own areas
