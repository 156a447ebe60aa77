// The tables that the game is delivered with.
#pragma once

namespace Content {

// Reads and checks them all, and ends the program with a sentence when the game can't be played with them. Each
// program calls it before it listens or shows anything.
void load();

}  // namespace Content
