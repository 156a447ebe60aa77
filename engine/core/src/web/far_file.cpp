/*
 * Fetches files over the web that far.txt lists and that GameFiles can't find yet, and writes them
 * to their native place. fetch_far_file makes a single try and hands over the bytes or nothing.
 * bring_far_file is for callers who need the file in place: it queues their callback by path in
 * asked(), and insist_on repeats the fetch until it succeeds, writes the file and then runs the
 * queue.
 */
#include "core/far_file.h"

#include <emscripten.h>

#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "core/files.h"
#include "core/text.h"

namespace {

using Done = std::function<void(std::optional<std::string>)>;

// They are listed in a file that comes with the world.
const std::set<std::string, std::less<>>& listed() {
    static std::set<std::string, std::less<>> all;
    // An empty set also means "not read yet", so while the list can't be read, the next call tries
    // again.
    if (all.empty())
        if (const auto list = GameFiles::read("far.txt"))
            for (const std::string_view path : Text::split(*list, "\n")) all.emplace(path);
    return all;
}

// Callbacks by path, in the order of asking. An empty queue means that no fetch is under way for
// that path.
std::map<std::string, std::vector<std::function<void()>>>& asked() {
    static std::map<std::string, std::vector<std::function<void()>>> all;
    return all;
}

// However often the line is lost meanwhile.
void insist_on(const std::string& path) {
    constexpr int AGAIN_MS = 5000;
    // The timer carries one bare pointer, so the path travels as a string on the heap, and the
    // unique_ptr frees it here.
    const auto again = [](void* lost) { insist_on(*std::unique_ptr<std::string>(static_cast<std::string*>(lost))); };
    fetch_far_file(path, [path, again](const std::optional<std::string>& file) {
        if (!file) return emscripten_async_call(again, new std::string(path), AGAIN_MS);
        const std::filesystem::path place = GameFiles::native_path(path);
        std::error_code fault;
        std::filesystem::create_directories(place.parent_path(), fault);
        NativeFiles::write(place, *file);
        // The queue is emptied before the calls run, so a callback that asks for the same path
        // again starts a new fetch and doesn't disturb this loop.
        for (const auto& call : std::exchange(asked()[path], {})) call();
    });
}

}  // namespace

void fetch_far_file(const std::string& path, Done done) {
    const auto loaded = [](void* waiting, void* bytes, int size) {
        // Just one of loaded and failed is called for a fetch, and that one takes back the Done
        // made below and frees it. The bytes last only for this call, hence the copy into a
        // string.
        const std::unique_ptr<Done> call(static_cast<Done*>(waiting));
        (*call)(std::string(static_cast<const char*>(bytes), static_cast<std::size_t>(size)));
    };
    const auto failed = [](void* waiting) {
        const std::unique_ptr<Done> call(static_cast<Done*>(waiting));
        (*call)(std::nullopt);
    };
    emscripten_async_wget_data(("assets/" + path).c_str(), new Done(std::move(done)), loaded, failed);
}

bool is_far_file(std::string_view path) { return listed().contains(path) && !GameFiles::exists(path); }

void bring_far_file(const std::string& path, std::function<void()> done) {
    std::vector<std::function<void()>>& waiting = asked()[path];
    waiting.push_back(std::move(done));
    // Only the first to ask starts the fetch; a second finds the size at 2 and waits for the same
    // one.
    if (waiting.size() == 1) insist_on(path);
}
