// What stands in view, by name and place on the screen: for tests that play the game by what it says of itself.
#pragma once

#include <string>
#include <vector>

#include "ui/rect.h"

class ClientMain;

struct Landmark {
    std::string name;  // "carry:chest", "tower:…", "me@12,7", "ground:+3,+0" for a cell beside the player
    Rect rect;         // around its point of the screen
};

std::vector<Landmark> landmarks_in_view(const ClientMain& client);
