// The game's files: what was delivered, below the packs that were laid over it.
#include <fcntl.h>
#include <unistd.h>

#include <filesystem>
#include <map>
#include <mutex>

#include "core/arguments.h"
#include "core/files.h"
#include "core/job.h"
#include "core/json.h"
#include "core/text.h"
#include "file_access.h"

namespace {

namespace fs = std::filesystem;

// A pack: a head, the length of its index in decimal digits and a line's end, the index, and the files one after
// another. The index is JSON: each path with its place behind the index and its length.
constexpr std::string_view HEAD = "QUILLPACK 1 ";
constexpr std::int64_t LONGEST_INDEX = 64 << 20;

class Pack {
public:
    explicit Pack(const std::string& path) : _file(::open(path.c_str(), O_RDONLY | O_CLOEXEC)) {}
    ~Pack() {
        if (_file >= 0) ::close(_file);
    }
    Pack(const Pack&) = delete;
    Pack& operator=(const Pack&) = delete;

    // False unless every file that the index names lies within the pack.
    bool open() {
        const std::int64_t size = _file < 0 ? -1 : ::lseek(_file, 0, SEEK_END);
        if (size < 0) return false;
        const std::string head = _part(0, std::min<std::int64_t>(size, 40)).value_or("");
        const std::size_t line = head.find('\n');
        if (!head.starts_with(HEAD) || line == std::string::npos) return false;
        const std::int64_t length = Text::to_int(head.substr(HEAD.size(), line - HEAD.size())).value_or(-1);
        const auto begin = static_cast<std::int64_t>(line) + 1;
        if (length < 0 || length > LONGEST_INDEX || length > size - begin) return false;
        const auto index = Json::read(_part(begin, length).value_or(""));
        if (!index || !index->is_object()) return false;
        const std::int64_t room = size - begin - length;
        for (const auto& [path, place] : index->entries()) {
            const std::int64_t at = place["at"].as_int(-1), bytes = place["size"].as_int(-1);
            if (at < 0 || bytes < 0 || at > room || bytes > room - at) return false;
            _places[path] = {begin + length + at, bytes};
        }
        return true;
    }

    bool has(std::string_view path) const { return _places.find(path) != _places.end(); }

    std::optional<std::string> read(std::string_view path) const {
        const auto& [at, size] = _places.find(path)->second;
        return _part(at, size);
    }

private:
    std::optional<std::string> _part(std::int64_t at, std::int64_t size) const {
        std::string content(static_cast<std::size_t>(size), '\0');
        for (std::size_t done = 0; done < content.size();) {
            const ssize_t count = ::pread(_file, content.data() + done, content.size() - done, at + std::int64_t(done));
            if (count <= 0) return std::nullopt;
            done += static_cast<std::size_t>(count);
        }
        return content;
    }

    int _file;  // stays open: the pack may be deleted while it is in use
    std::map<std::string, std::pair<std::int64_t, std::int64_t>, std::less<>> _places;
};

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

struct Files {
    std::mutex lock;  // of the root and the packs
    std::string root = find_assets();
    std::vector<std::shared_ptr<const Pack>> packs;  // the last one wins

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
    if (path.starts_with("client/")) path.remove_prefix(7);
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

bool GameFiles::lay_over(const std::string& pack_file) {
    auto pack = std::make_shared<Pack>(pack_file);
    if (!pack->open()) return false;
    const std::lock_guard guard(files().lock);
    files().packs.push_back(std::move(pack));
    return true;
}

bool GameFiles::write_pack(const std::string& pack_file,
                           const std::vector<std::pair<std::string, std::string>>& contents) {
    Value index = Value::object();
    std::string body;
    for (const auto& [path, content] : contents) {
        index.set(path, Value::object({{"at", body.size()}, {"size", content.size()}}));
        body += content;
    }
    const std::string places = Json::write(index);
    return NativeFiles::write(pack_file, Text::format("%s%d\n%s", HEAD, places.size(), places) + body);
}
