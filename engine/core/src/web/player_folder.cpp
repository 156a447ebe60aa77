#include <emscripten.h>

#include "file_access.h"

std::string player_folder() { return "/player"; }

EM_JS(void, keep_player_files, (), { Module.keepPlayerFiles(); });

void player_files_changed() { keep_player_files(); }
