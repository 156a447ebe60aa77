// Files that a browser asks for.
#include <filesystem>

#include "net/socket_server.h"

namespace fs = std::filesystem;

// Turns the path a browser asks for into a file on disk, its media type and the headers that go
// with it, or into a 404. The path is resolved against the folder with links followed, and the
// result must still lie under that folder. If a gzip copy lies beside the file and is no older,
// that copy is named instead for a browser that takes it. The answer carries only the file's name;
// its content is not read here.
HttpAnswer HttpAnswer::not_found() {
    HttpAnswer answer;
    answer.status = 404;
    answer.body = "Not found\n";
    return answer;
}

static std::string type_of(const fs::path& file) {
    static const struct {
        const char* ending;
        const char* type;
    } types[] = {
        {".html", "text/html; charset=utf-8"},
        {".js", "text/javascript; charset=utf-8"},
        {".css", "text/css; charset=utf-8"},
        {".json", "application/json"},
        {".wasm", "application/wasm"},
        {".png", "image/png"},
        {".jpg", "image/jpeg"},
        {".svg", "image/svg+xml"},
        {".ico", "image/x-icon"},
        {".txt", "text/plain; charset=utf-8"},
        {".ogg", "audio/ogg"},
        {".mp4", "video/mp4"},
    };
    // The comparison is exact, so ".PNG" is not ".png" and goes out as plain bytes.
    for (const auto& [ending, type] : types)
        if (file.extension() == ending) return type;
    return "application/octet-stream";
}

static bool takes_packed(const HttpQuestion& question) {
    const auto told = question.headers.find("accept-encoding");
    return told != question.headers.end() && told->second.find("gzip") != std::string::npos;
}

HttpAnswer HttpAnswer::from_folder(const std::string& folder, const HttpQuestion& question) {
    const std::string& path = question.path;
    // Links are followed first, so that neither they nor ".." lead out.
    std::error_code failure;
    const fs::path root = fs::canonical(folder, failure);
    if (failure || path.find('\0') != path.npos) return not_found();
    // `relative_path` drops the leading slash; with it, joining would replace the root instead of
    // extending it. `canonical` fails for what doesn't exist, which makes it a 404.
    fs::path file = fs::canonical(root / fs::path(path).relative_path(), failure);
    if (failure) return not_found();
    if (fs::is_directory(file, failure)) file = fs::canonical(file / "index.html", failure);
    // Compared name by name, not letter by letter: for the root /srv/www, the file /srv/www2/a
    // stops at "www" against "www2", so the root's end isn't reached.
    const auto [end, _] = std::mismatch(root.begin(), root.end(), file.begin(), file.end());
    if (failure || end != root.end() || !fs::is_regular_file(file, failure)) return not_found();

    HttpAnswer answer;
    // Taken before `file` may become the packed copy, whose ending would hide the real type.
    answer.type = type_of(file);
    answer.file = file;
    const fs::path packed = answer.file + ".gz";
    // The status is that of the name itself: a link called ".gz" doesn't count, as it could lead
    // out of the folder after the check above.
    const bool has_packed = fs::is_regular_file(fs::symlink_status(packed, failure)) &&
                            fs::last_write_time(packed, failure) >= fs::last_write_time(file, failure);
    // Told with the plain file too, so that caches keep the two forms apart.
    if (has_packed) answer.headers.emplace_back("Vary", "Accept-Encoding");
    if (has_packed && takes_packed(question)) {
        answer.headers.emplace_back("Content-Encoding", "gzip");
        answer.file = packed;
    }
    return answer;
}
