#include "client/site/world_files.h"

#include <utility>

#include "client/site/file_fetch.h"
#include "core/files.h"
#include "core/page.h"

namespace {

constexpr const char* PACK = "world.pack";

std::string address() {
    const std::string page = Page::member("location", "pathname").as_text();
    return Page::origin() + page.substr(0, page.rfind('/') + 1) + "assets/" + PACK;
}

}  // namespace

bool WorldFiles::are_here() { return !Page::exists() || GameFiles::exists("far.txt"); }

Task<std::string> WorldFiles::fetch(std::function<void(std::int64_t done, std::int64_t total)> progress) {
    const auto lay = [](const std::string& content) {
        const std::string place = GameFiles::native_path(PACK);
        return NativeFiles::write(place, content) && GameFiles::lay_over(place);
    };
    const FileFetch::Result come = co_await FileFetch::to_file({.url = address(),
                                                                .bytes = Page::member("Module", "worldBytes").as_int(),
                                                                .what = "The world",
                                                                .progress = std::move(progress),
                                                                .take = lay});
    co_return come.error;
}
