/*
 * Keeps many files in one and reads them singly. Pack::open reads the index into _places, turning
 * each place into one from the start of the file, and read then fetches just those bytes through
 * _part. The descriptor stays open as long as the Pack lives. GameFiles::write_pack writes the
 * layout that _read_index expects, so the two must change together.
 */
#include "pack.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>

#include "core/files.h"
#include "core/json.h"
#include "core/text.h"

namespace {
// Behind it stand the length of the index and a line's end, then the index, then the files one after another. The index
// is JSON: each path with its place behind the index and its size.
constexpr std::string_view HEAD = "QUILLPACK 1 ";
constexpr std::int64_t LARGEST_INDEX = 4 << 20;
}  // namespace

std::shared_ptr<const Pack> Pack::open(const std::string& path) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return nullptr;
    const std::shared_ptr<Pack> pack(new Pack(file));
    // If the index fails, the last pointer goes and the destructor closes the file.
    return pack->_read_index() ? pack : nullptr;
}

Pack::~Pack() { ::close(_file); }

std::optional<std::string> Pack::read(std::string_view path) const {
    const auto place = _places.find(path);
    if (place == _places.end()) return std::nullopt;
    return _part(place->second.first, place->second.second);
}

bool Pack::lies_below(std::string_view folder) const {
    // Compares plain text: "art" also covers "artists/a", "art/" does not. A pack without files
    // gives true.
    return std::all_of(_places.begin(), _places.end(),
                       [&](const auto& file) { return std::string_view(file.first).starts_with(folder); });
}

bool Pack::_read_index() {
    const std::int64_t size = ::lseek(_file, 0, SEEK_END);
    // HEAD takes 12 bytes and the largest length 7 digits, so the line's end lies well within 40.
    const std::string head = _part(0, std::min<std::int64_t>(size, 40)).value_or("");
    const std::size_t line = head.find('\n');
    if (!head.starts_with(HEAD) || line == std::string::npos) return false;
    const std::int64_t length = Text::to_int(head.substr(HEAD.size(), line - HEAD.size())).value_or(-1);
    const std::int64_t begin = static_cast<std::int64_t>(line) + 1;
    // Checked before _part sets aside that much memory.
    if (length < 0 || length > std::min(size - begin, LARGEST_INDEX)) return false;
    const auto index = Json::read(_part(begin, length).value_or(""));
    if (!index || !index->is_object()) return false;

    const std::int64_t room = size - begin - length;
    for (const auto& [path, place] : index->entries()) {
        const std::int64_t at = place["at"].as_int(-1), bytes = place["size"].as_int(-1);
        // Compares with room - at, as at + bytes could overflow. With room 100, 20 bytes at 90 are
        // refused, since 20 > 10.
        if (at < 0 || bytes < 0 || at > room || bytes > room - at) return false;
        // With a first line of 15 bytes and an index of 23, the file at 0 begins at byte 38.
        _places[path] = {begin + length + at, bytes};
    }
    return true;
}

std::optional<std::string> Pack::_part(std::int64_t at, std::int64_t size) const {
    if (size < 0) return std::nullopt;
    std::string content(static_cast<std::size_t>(size), '\0');
    for (std::size_t done = 0; done < content.size();) {
        const off_t place = at + static_cast<std::int64_t>(done);
        // pread leaves the shared file position alone, so reads do not disturb each other.
        const ssize_t count = ::pread(_file, content.data() + done, content.size() - done, place);
        // 0 means that the file ended too early.
        if (count <= 0) return std::nullopt;
        done += static_cast<std::size_t>(count);
    }
    return content;
}

bool GameFiles::write_pack(const std::string& pack_file,
                           const std::vector<std::pair<std::string, std::string>>& files) {
    Value index = Value::object();
    std::string body;
    for (const auto& [path, content] : files) {
        // Must come before the content is added: files of 3 and 5 bytes get the places 0 and 3.
        index.set(path, Value::object({{"at", body.size()}, {"size", content.size()}}));
        body += content;
    }
    const std::string places = Json::write(index);
    return NativeFiles::write(pack_file, Text::format("%s%d\n%s", HEAD, places.size(), places) + body);
}
