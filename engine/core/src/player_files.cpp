#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>

#include "core/files.h"
#include "file_access.h"

namespace {

std::string& root() {
    static std::string folder = player_folder();
    return folder;
}

// 0, or why one of them can't be made.
int make_folders(const std::string& path) {
    int failure = 0;
    for (std::size_t end = path.find('/', 1); end != std::string::npos; end = path.find('/', end + 1)) {
        if (::mkdir(path.substr(0, end).c_str(), 0700) == 0 || errno == EEXIST)
            failure = 0;
        else if (failure == 0)
            failure = errno;
    }
    return failure;
}

}  // namespace

void PlayerFiles::set_root(std::string folder) { root() = std::move(folder); }

std::string PlayerFiles::native_path(std::string_view path) { return path_below(root(), path); }

PlayerFiles::Found PlayerFiles::read(std::string_view path) {
    const std::string native = native_path(path);
    return native.empty() ? Failure::UNREADABLE : NativeFiles::read(native);
}

bool PlayerFiles::write(std::string_view path, std::string_view content) {
    const std::string native = native_path(path);
    if (native.empty()) return false;
    const int no_folder = make_folders(native);
    if (!write_whole(native, content, 0600)) {
        if (no_folder) errno = no_folder;
        return false;
    }
    player_file_changed(native);
    return true;
}

bool PlayerFiles::exists(std::string_view path) {
    const std::string native = native_path(path);
    std::error_code error;
    return !native.empty() && std::filesystem::exists(native, error);
}

std::int64_t PlayerFiles::size_of(std::string_view path) {
    std::error_code error;
    const std::string native = native_path(path);
    if (native.empty() || !std::filesystem::is_regular_file(native, error)) return -1;
    const auto size = std::filesystem::file_size(native, error);
    return error ? -1 : static_cast<std::int64_t>(size);
}

bool PlayerFiles::move(std::string_view from, std::string_view to) {
    const std::string old_place = native_path(from), place = native_path(to);
    if (old_place.empty() || place.empty()) return false;
    make_folders(place);
    if (!put_in_place(old_place, place)) return false;
    player_file_changed(old_place);
    player_file_changed(place);
    return true;
}

bool PlayerFiles::remove(std::string_view path) {
    const std::string native = native_path(path);
    if (native.empty() || std::remove(native.c_str()) != 0) return false;
    player_file_changed(native);
    return true;
}

std::vector<PlayerFiles::Entry> PlayerFiles::list(std::string_view folder) {
    std::vector<Entry> entries;
    const std::string native = native_path(folder);
    std::error_code error;
    for (std::filesystem::directory_iterator at(native, error), end; !error && at != end; at.increment(error)) {
        struct stat about{};
        const std::string name = at->path().filename().string();
        if (name.ends_with(UNFINISHED) || ::stat(at->path().c_str(), &about) != 0) continue;
        const std::int64_t changed = std::int64_t{about.st_mtim.tv_sec} * 1000 + about.st_mtim.tv_nsec / 1'000'000;
        entries.push_back({name, about.st_size, changed, S_ISDIR(about.st_mode)});
    }
    std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });
    return entries;
}
