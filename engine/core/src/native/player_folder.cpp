/*
 * Places the player's folder below XDG_DATA_HOME, or below HOME if that is no absolute path.
 */
#include "core/arguments.h"
#include "file_access.h"

std::string player_folder() {
    const std::string data = environment("XDG_DATA_HOME");
    return (data.starts_with('/') ? data : environment("HOME") + "/.local/share") + "/quillhaven";
}

void player_file_changed(const std::string&) {}
