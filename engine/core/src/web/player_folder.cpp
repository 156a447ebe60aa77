/*
 * Names the folder for the player's files and passes the path of a changed one to the page to
 * keep.
 */
#include <emscripten.h>

#include "file_access.h"

std::string player_folder() { return "/player"; }

EM_JS(void, keep_player_file, (const char* path), { Module.keepPlayerFile(UTF8ToString(path)); });

void player_file_changed(const std::string& path) { keep_player_file(path.c_str()); }
