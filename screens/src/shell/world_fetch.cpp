/*
 * Gets the world's files and then, on detailed graphics, the character pack, and tells its
 * progress in words and a share. world_came fires between the two, also when the files were here
 * already, so nothing that needs only the world waits for the pack. _insist tries without end
 * until a fetch reports no fault.
 */
#include "screens/shell/world_fetch.h"

#include <utility>

#include "client/session/device_choices.h"
#include "client/site/world_files.h"
#include "core/lifetime.h"
#include "core/log.h"

void WorldFetch::begin() { _tasks.start(_fetch()); }

Task<> WorldFetch::_fetch() {
    if (!WorldFiles::are_here())
        co_await _insist("world", "world", [this] {
            return WorldFiles::fetch([this](std::int64_t bytes, std::int64_t all) { _tell(bytes, all); });
        });
    world_came();
    if (!_people.mount_if_cached() && GraphicsTier::detailed()) {
        const Lifetime meanwhile;  // the account's page fetches them too, and that keeps nobody out
        _people.progressed.connect(meanwhile, [this](std::int64_t bytes, std::int64_t all) { _tell(bytes, all); });
        co_await _insist("people", "character pack", [this]() -> Task<std::string> {
            const CharacterPack::Fetched fetched = co_await _people.download();
            co_return fetched.ok ? "" : fetched.error.empty() ? "the fetch failed" : fetched.error;
        });
    }
    // Clears the words, but only if a fetch has put some up.
    if (!_what.empty()) told("", -1);
}

// The fetch is held by value: a lambda that is a coroutine reads its captures from the closure,
// which has to live through the tries.
Task<> WorldFetch::_insist(std::string what, const char* name, Fetch fetch) {
    _what = std::move(what);
    for (int attempt = 1;; ++attempt) {
        _share = 0;
        told(Text::format("Fetching the %s…", _what), _share);
        const std::string fault = co_await fetch();
        if (fault.empty()) co_return;
        const int delay_sec = CharacterPack::retry_delay(attempt);
        Log::warning("%s: %s (try %d; again in %d s)", name, fault, attempt, delay_sec);
        told(Text::format("The %s could not be fetched — trying again in %d s…", _what, delay_sec), -1);
        co_await Wait::ms(std::int64_t{delay_sec} * 1000);
    }
}

void WorldFetch::_tell(std::int64_t bytes, std::int64_t all) {
    const std::string done = CharacterPack::megabytes(bytes);
    // With no total known the last share stands; otherwise 25 of 100 bytes gives 0.25.
    if (all <= 0) return told(Text::format("Fetching the %s… %s", _what, done), _share);
    _share = static_cast<float>(bytes) / static_cast<float>(all);
    told(Text::format("Fetching the %s… %s of %s", _what, done, CharacterPack::megabytes(all)), _share);
}
