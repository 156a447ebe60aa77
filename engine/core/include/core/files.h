// The game's own files, and the player's.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What is delivered with the game, by path below `assets` ("ui/data/kinds.json"); a path that begins with
// "client/" is found at the same place without it. A pack laid over the files wins over them.
namespace GameFiles {

void set_root(std::string folder);  // else the environment's TEV_ASSETS, or "assets" beside or above the program
bool exists(std::string_view path);
std::optional<std::string> read(std::string_view path);
bool lay_over(const std::string& pack_file);

}  // namespace GameFiles

// The application's private folder. Writes are whole: a file is replaced at once or not at all.
namespace PlayerFiles {

enum class Failure { NONE, ABSENT, UNREADABLE };

struct Found {
    Failure failure = Failure::ABSENT;
    std::string content;
    explicit operator bool() const { return failure == Failure::NONE; }
};

struct Entry {
    std::string name;
    std::int64_t size = 0;
    std::int64_t changed_ms = 0;  // wall clock
    bool is_folder = false;
};

void set_root(std::string folder);
Found read(std::string_view path);
bool write(std::string_view path, std::string_view content);  // folders on the way are made; only the owner reads
bool exists(std::string_view path);
bool remove(std::string_view path);
std::vector<Entry> list(std::string_view folder);
std::string native_path(std::string_view path);

}  // namespace PlayerFiles

// Any file by its native path, for the server and the tools.
namespace NativeFiles {

PlayerFiles::Found read(const std::string& path);
bool write(const std::string& path, std::string_view content);

}  // namespace NativeFiles
