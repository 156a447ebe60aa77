// The path of a folder that this run has for itself: tests run side by side.
#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

inline std::filesystem::path own_folder(const std::string& name) {
    return std::filesystem::temp_directory_path() / (name + "-" + std::to_string(getpid()));
}
