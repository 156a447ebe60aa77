// The game's files: what was delivered, below the packs that were laid over it.
#include <filesystem>
#include <mutex>

#include "core/arguments.h"
#include "core/files.h"
#include "core/job.h"
#include "file_access.h"
#include "pack.h"

namespace {

namespace fs = std::filesystem;

constexpr std::string_view CLIENT = "client/";

// Beside the program or in a folder above it.
std::string find_assets() {
    if (const std::string named = environment("TEV_ASSETS"); !named.empty()) return named;
    std::error_code error;
    fs::path folder = fs::read_symlink("/proc/self/exe", error);
    while (folder.has_relative_path()) {
        folder = folder.parent_path();
        if (fs::is_directory(folder / "assets", error)) return folder / "assets";
    }
    return "assets";
}

struct Wish {
    std::string path;
    std::function<void(std::optional<std::string>)> done;
};
using Contents = std::vector<std::optional<std::string>>;

// A page may have brought some of them as one file.
std::vector<std::shared_ptr<const Pack>> packs_in(const std::string& root) {
    if (auto pack = Pack::open(root + "/world.pack")) return {std::move(pack)};
    return {};
}

struct Files {
    std::mutex lock;  // of the root and the packs
    std::string root = find_assets();
    std::vector<std::shared_ptr<const Pack>> packs = packs_in(root);  // the last one wins

    std::vector<Wish> wishes;  // not begun yet
    std::vector<Wish> begun;
    std::optional<Job<Contents>> reading;
};

Files& files() {
    static Files all;
    return all;
}

struct Place {
    std::string path;
    std::shared_ptr<const Pack> pack;  // none: the path is native, or "" where none may be
};

Place place_of(std::string_view path) {
    if (path.starts_with(CLIENT)) path.remove_prefix(CLIENT.size());
    const std::lock_guard guard(files().lock);
    for (auto pack = files().packs.rbegin(); pack != files().packs.rend(); ++pack)
        if ((*pack)->has(path)) return {std::string(path), *pack};
    return {path_below(files().root, path), nullptr};
}

}  // namespace

void GameFiles::set_root(std::string folder) {
    const std::lock_guard guard(files().lock);
    files().root = std::move(folder);
}

bool GameFiles::exists(std::string_view path) {
    const Place place = place_of(path);
    std::error_code error;
    return place.pack || fs::is_regular_file(place.path, error);
}

std::optional<std::string> GameFiles::read(std::string_view path) {
    const Place place = place_of(path);
    if (place.pack) return place.pack->read(place.path);
    auto found = NativeFiles::read(place.path);
    if (!found) return std::nullopt;
    return std::move(found.content);
}

std::string GameFiles::native_path(std::string_view path) {
    if (path.starts_with(CLIENT)) path.remove_prefix(CLIENT.size());
    const std::lock_guard guard(files().lock);
    return path_below(files().root, path);
}

void GameFiles::load(std::string path, std::function<void(std::optional<std::string>)> done) {
    files().wishes.push_back({std::move(path), std::move(done)});
}

void GameFiles::poll() {
    auto& [lock, root, packs, wishes, begun, reading] = files();
    if (reading && reading->finished()) {
        Contents contents = reading->take();
        reading.reset();
        const std::vector<Wish> answered = std::exchange(begun, {});
        for (std::size_t i = 0; i < answered.size(); ++i) answered[i].done(std::move(contents[i]));
    }
    if (reading || wishes.empty()) return;
    begun = std::exchange(wishes, {});
    std::vector<std::string> paths;
    for (const Wish& wish : begun) paths.push_back(wish.path);
    reading.emplace([paths = std::move(paths)] {
        Contents contents;
        for (const std::string& path : paths) contents.push_back(read(path));
        return contents;
    });
}

bool GameFiles::lay_over(const std::string& pack_file, std::string_view only_below) {
    auto pack = Pack::open(pack_file);
    if (!pack || !pack->lies_below(only_below)) return false;
    const std::lock_guard guard(files().lock);
    files().packs.push_back(std::move(pack));
    return true;
}
