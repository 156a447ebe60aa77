// Whole reads and writes of files by their native path.
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>

#include "core/files.h"
#include "core/text.h"
#include "file_access.h"

// An empty result means refused: an absolute path, a '\0', which would cut the path short for the
// system, or a part that is "..". A name like "a..b" passes, since whole parts are compared.
std::string path_below(const std::string& folder, std::string_view path) {
    if (path.starts_with('/') || path.find('\0') != std::string_view::npos) return "";
    for (const std::string& part : Text::split(path, "/"))
        if (part == "..") return "";
    return path.empty() ? folder : folder + "/" + std::string(path);
}

bool put_in_place(const std::string& from, const std::string& path) {
#ifdef __EMSCRIPTEN__
    // A file that is replaced in the browser's memory comes back when the new one is removed.
    if (::access(from.c_str(), F_OK) == 0) ::unlink(path.c_str());
#endif
    return std::rename(from.c_str(), path.c_str()) == 0;
}

bool write_whole(const std::string& path, std::string_view content, int permissions) {
    static std::atomic<unsigned> count = 0;
    // Written beside its target, so that the rename stays within one file system. Process and
    // count keep writers from sharing a name, and O_EXCL fails if it exists.
    const std::string part = Text::format("%s.%d-%d%s", path, getpid(), ++count, UNFINISHED);
    const int file = ::open(part.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, permissions);
    if (file < 0) return false;
    bool done = true;
    while (done && !content.empty()) {
        // May take only some of the bytes, so the loop goes on with the rest; an interrupted call
        // is repeated.
        const ssize_t written = ::write(file, content.data(), content.size());
        if (written > 0)
            content.remove_prefix(static_cast<std::size_t>(written));
        else
            done = written < 0 && errno == EINTR;
    }
    // Before the rename, or the path could name content that has not reached the disk.
    done = done && ::fsync(file) == 0;
    // close comes first in the condition, so it runs after a failure too.
    done = ::close(file) == 0 && done;
    done = done && put_in_place(part, path);
    if (done) return true;
    // unlink may change errno, which the caller may want to read.
    const int failure = errno;
    ::unlink(part.c_str());
    errno = failure;
    return false;
}

PlayerFiles::Found NativeFiles::read(const std::string& path) {
    using PlayerFiles::Failure;
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return errno == ENOENT || errno == ENOTDIR ? Failure::ABSENT : Failure::UNREADABLE;
    std::string content;
    struct stat about{};
    // count steers the loop: above 0 goes on, 0 is the end, below 0 a failure. A directory can be
    // opened, but counts as unreadable.
    ssize_t count = ::fstat(file, &about) == 0 && !S_ISDIR(about.st_mode) ? 1 : -1;
    if (count > 0) content.resize(static_cast<std::size_t>(about.st_size) + 1);  // one more, to meet the end at once
    std::size_t size = 0;
    while (count > 0) {
        // For a file that is longer than fstat said. The size is at least 1, so doubling always
        // makes room.
        if (size == content.size()) content.resize(size * 2);
        do count = ::read(file, content.data() + size, content.size() - size);
        while (count < 0 && errno == EINTR);
        if (count > 0) size += static_cast<std::size_t>(count);
    }
    ::close(file);
    if (count < 0) return Failure::UNREADABLE;
    content.resize(size);
    return content;
}

bool NativeFiles::write(const std::string& path, std::string_view content) { return write_whole(path, content, 0666); }
