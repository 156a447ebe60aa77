/*
 * Fetches documents and files over HTTP in coroutines that poll their request once a frame.
 * Documents stay in memory, while a file outside a page grows on disk under an interim name and
 * gets its real one only when it is whole. Failures come back as values: an error and status, an
 * empty object, or a sentence for the player.
 */
#include "client/site/file_fetch.h"

#include <algorithm>
#include <utility>

#include "client/site/game_site.h"
#include "core/clock.h"
#include "core/files.h"
#include "core/json.h"
#include "core/page.h"
#include "core/text.h"
#include "net/http_get.h"

namespace {

constexpr std::int64_t REPORT_MS = 200;
// 4 << 20 is 4194304 bytes.
constexpr std::size_t LARGEST_DOCUMENT = 4 << 20;

// Nothing leads away from the site that was asked.
HttpGet::Request ask(const std::string& url) {
    HttpGet::Request request;
    request.url = url;
    // The origin is copied into the function, which runs during polling, when url may be gone.
    // is_ours also lets through https hosts of the game's own domain.
    request.may_go_to = [origin = GameSite::origin_of(url)](const std::string& to) {
        return GameSite::is_ours(to, origin);
    };
    return request;
}

// Why it can't be kept; "" when it has come whole.
std::string fault_of(const HttpGet& get, const FileFetch::Wish& wish) {
    // to_file makes a known size the request's limit, so a file larger than told ends as
    // TOO_LARGE. That is reported as a wrong size, not as a failed connection.
    const bool outgrew = get.error() == Net::Error::TOO_LARGE && wish.bytes > 0;
    if (get.error() == Net::Error::BAD_ADDRESS) return Text::format("The download could not start (%d).", get.error());
    if ((get.error() != Net::Error::NONE && !outgrew) || get.status() != 200)
        return Text::format("The download failed (%d, HTTP %d).", get.error(), get.status());
    if (outgrew || (wish.bytes > 0 && get.received() != wish.bytes)) return "The download came through short.";
    return {};
}

// A page has it in memory.
bool keep(const HttpGet& get, const FileFetch::Wish& wish) {
    if (wish.take) return wish.take(get.body());
    if (Page::exists()) return PlayerFiles::write(wish.path, get.body());
    // The size on disk is compared first, so a file that was not fully written doesn't get the
    // final name.
    return PlayerFiles::size_of(wish.grows_at) == get.received() && PlayerFiles::move(wish.grows_at, wish.path);
}

}  // namespace

Task<FileFetch::Document> FileFetch::document(std::string url, std::int64_t timeout_ms, Headers headers) {
    HttpGet::Request request = ask(url);
    request.headers = std::move(headers);
    request.timeout_ms = timeout_ms;
    request.largest = LARGEST_DOCUMENT;
    HttpGet get(std::move(request));
    while (!get.poll()) co_await Wait::next_frame();
    co_return Document{get.error(), get.status(), get.take_body()};
}

// Callers can read fields without checking: a failure, unreadable text and JSON that isn't an
// object all give an empty object.
Task<Value> FileFetch::json(std::string url, std::int64_t timeout_ms) {
    const Document answer = co_await document(std::move(url), timeout_ms);
    Value value = answer.ok() ? Json::read(answer.body).value_or(nullptr) : Value();
    co_return value.is_object() ? value : Value::object();
}

Task<FileFetch::Result> FileFetch::to_file(Wish wish) {
    const std::string not_kept = Text::format("%s could not be kept on this device.", wish.what);
    HttpGet::Request request = ask(wish.url);
    request.standstill_ms = wish.standstill_ms;
    request.largest = static_cast<std::size_t>(wish.bytes > 0 ? std::min(wish.bytes, LARGEST) : LARGEST);
    if (!Page::exists() && !wish.take) {
        // Starts the file empty, since keep compares its size with the bytes received. It also
        // shows before the download whether the device can be written to.
        if (!PlayerFiles::write(wish.grows_at, "")) co_return Result{false, not_kept};
        request.to_file = PlayerFiles::native_path(wish.grows_at);
    }

    HttpGet get(std::move(request));
    // Makes the first report due at once: even at time 0 the difference is 200.
    std::int64_t reported_ms = -REPORT_MS;
    while (!get.poll()) {  // in each frame, or little comes through
        if (wish.progress && Clock::now_ms() - reported_ms >= REPORT_MS) {
            reported_ms = Clock::now_ms();
            wish.progress(get.received(), wish.bytes > 0 ? wish.bytes : get.announced());
        }
        co_await Wait::next_frame();
    }

    std::string fault = fault_of(get, wish);
    // keep runs only when nothing is wrong so far. A disk error replaces the download's message,
    // since the network wasn't the cause.
    if (get.error() == Net::Error::NOT_WRITTEN || (fault.empty() && !keep(get, wish))) fault = not_kept;
    if (!fault.empty() && !wish.take) PlayerFiles::remove(wish.grows_at);
    co_return Result{fault.empty(), fault};
}
