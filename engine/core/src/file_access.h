// What the game's files and the player's have in common.
#pragma once

#include <string>
#include <string_view>

inline constexpr std::string_view UNFINISHED = ".unfinished";  // the ending of a file that is being written

// "" when the path would leave the folder.
std::string path_below(const std::string& folder, std::string_view path);

// Writes beside the file first and then replaces it.
bool write_whole(const std::string& path, std::string_view content, int permissions);
bool put_in_place(const std::string& from, const std::string& path);

// Where the platform keeps the player's files, and what it must do when one of them has changed or gone.
std::string player_folder();
void player_file_changed(const std::string& path);
