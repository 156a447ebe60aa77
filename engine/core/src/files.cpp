#include "core/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "core/text.h"

namespace {

namespace fs = std::filesystem;

// A path below a folder that can't leave it: "" when it would.
std::string below(const std::string& root, std::string_view path) {
    for (const std::string& part : Text::split(path, "/"))
        if (part == ".." || part.find('\0') != std::string::npos || part.find('\\') != std::string::npos) return "";
    if (root.empty() || path.starts_with('/')) return "";
    return path.empty() ? root : root + "/" + std::string(path);
}

std::string env(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

bool write_whole(const std::string& path, std::string_view content, mode_t mode) {
    static std::atomic<unsigned> count = 0;
    const std::string part = Text::format("%s.%d-%u.part", path, getpid(), ++count);
    const int file = ::open(part.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (file < 0) return false;
    bool done = true;
    while (done && !content.empty()) {
        const ssize_t written = ::write(file, content.data(), content.size());
        if (written > 0)
            content.remove_prefix(static_cast<std::size_t>(written));
        else
            done = written < 0 && errno == EINTR;
    }
    done = done && ::fsync(file) == 0;
    done = ::close(file) == 0 && done;
    done = done && std::rename(part.c_str(), path.c_str()) == 0;
    if (!done) ::unlink(part.c_str());
    return done;
}

std::string game_root;
std::string player_root;

}  // namespace

PlayerFiles::Found NativeFiles::read(const std::string& path) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return {errno == ENOENT || errno == ENOTDIR ? PlayerFiles::Failure::ABSENT : PlayerFiles::Failure::UNREADABLE,
                ""};
    PlayerFiles::Found found{PlayerFiles::Failure::NONE, ""};
    struct stat about{};
    if (::fstat(file, &about) == 0 && about.st_size > 0) found.content.reserve(static_cast<std::size_t>(about.st_size));
    char buffer[65536];
    for (;;) {
        const ssize_t count = ::read(file, buffer, sizeof buffer);
        if (count > 0) {
            found.content.append(buffer, static_cast<std::size_t>(count));
        } else if (count == 0 || errno != EINTR) {
            if (count < 0) found = {PlayerFiles::Failure::UNREADABLE, ""};
            break;
        }
    }
    ::close(file);
    return found;
}

bool NativeFiles::write(const std::string& path, std::string_view content) { return write_whole(path, content, 0666); }

void GameFiles::set_root(std::string folder) { game_root = std::move(folder); }

bool GameFiles::exists(std::string_view path) { return read(path).has_value(); }

std::optional<std::string> GameFiles::read(std::string_view path) {
    if (game_root.empty()) game_root = env("TEV_ASSETS").empty() ? "assets" : env("TEV_ASSETS");
    if (path.starts_with("client/")) path.remove_prefix(7);
    const std::string native = below(game_root, path);
    if (native.empty()) return std::nullopt;
    auto found = NativeFiles::read(native);
    if (!found) return std::nullopt;
    return std::move(found.content);
}

bool GameFiles::lay_over(const std::string&) { return false; }

void PlayerFiles::set_root(std::string folder) { player_root = std::move(folder); }

std::string PlayerFiles::native_path(std::string_view path) {
    if (player_root.empty()) player_root = env("HOME") + "/.local/share/quillhaven";
    return below(player_root, path);
}

PlayerFiles::Found PlayerFiles::read(std::string_view path) {
    const std::string native = native_path(path);
    return native.empty() ? Found{} : NativeFiles::read(native);
}

bool PlayerFiles::write(std::string_view path, std::string_view content) {
    const std::string native = native_path(path);
    if (native.empty() || path.empty()) return false;
    std::error_code error;
    fs::create_directories(fs::path(native).parent_path(), error);
    return write_whole(native, content, 0600);
}

bool PlayerFiles::exists(std::string_view path) {
    const std::string native = native_path(path);
    std::error_code error;
    return !native.empty() && fs::exists(native, error);
}

bool PlayerFiles::remove(std::string_view path) {
    const std::string native = native_path(path);
    std::error_code error;
    return !native.empty() && !path.empty() && fs::remove(native, error);
}

std::vector<PlayerFiles::Entry> PlayerFiles::list(std::string_view folder) {
    std::vector<Entry> entries;
    const std::string native = native_path(folder);
    std::error_code error;
    for (fs::directory_iterator at(native, error), end; !error && at != end; at.increment(error)) {
        struct stat about{};
        if (::stat(at->path().c_str(), &about) != 0) continue;
        const std::int64_t changed = std::int64_t{about.st_mtim.tv_sec} * 1000 + about.st_mtim.tv_nsec / 1'000'000;
        entries.push_back({at->path().filename().string(), about.st_size, changed, S_ISDIR(about.st_mode)});
    }
    return entries;
}
