// The game's own files, and the player's.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// What is delivered with the game, by path below `assets` ("ui/data/kinds.json"); a path that begins with
// "client/" is found at the same place without it. A pack laid over the files wins over them.
namespace GameFiles {

void set_root(std::string folder);  // else the environment's TEV_ASSETS, or "assets" beside or above the program
bool exists(std::string_view path);
std::optional<std::string> read(std::string_view path);  // from any thread
std::string native_path(std::string_view path);          // where it is sought below all packs

// Reads in the background; the answer comes from a later `poll`, in the order of asking.
void load(std::string path, std::function<void(std::optional<std::string>)> done);
void poll();  // once a frame

// From now on the pack's files stand before all others. False when it is none, or holds anything else than what lies
// `only_below` that folder ("bodies/"); then nothing changes.
bool lay_over(const std::string& pack_file, std::string_view only_below = {});
bool write_pack(const std::string& pack_file, const std::vector<std::pair<std::string, std::string>>& files);

}  // namespace GameFiles

// The application's private folder; a path that would leave it is refused. Writes are whole: a file is replaced at
// once or not at all.
namespace PlayerFiles {

enum class Failure { NONE, ABSENT, UNREADABLE };

struct Found {
    Found() = default;
    Found(Failure why) : failure(why) {}
    Found(std::string text) : failure(Failure::NONE), content(std::move(text)) {}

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

void set_root(std::string folder);  // else the place that the platform keeps for it
Found read(std::string_view path);
// Folders on the way are made; only the owner reads. `errno` says why not.
bool write(std::string_view path, std::string_view content);
bool exists(std::string_view path);
std::int64_t size_of(std::string_view path);  // -1 when there is no such file
bool remove(std::string_view path);
bool move(std::string_view from, std::string_view to);  // in place of what is there, at once
std::vector<Entry> list(std::string_view folder);       // by name
std::string native_path(std::string_view path);         // "" for a path that would leave the folder

}  // namespace PlayerFiles

// Any file by its native path, for the server and the tools.
namespace NativeFiles {

PlayerFiles::Found read(const std::string& path);
bool write(const std::string& path, std::string_view content);

}  // namespace NativeFiles
