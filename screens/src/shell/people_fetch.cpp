/*
 * Mounts the character pack from the cache or, on the detailed graphics tier, downloads it in the
 * background. The download is tried until it succeeds, and told() passes on words and a share for
 * showing progress.
 */
#include "screens/shell/people_fetch.h"

#include "client/session/device_choices.h"
#include "core/lifetime.h"
#include "core/log.h"

void PeopleFetch::begin() {
    if (!_people.mount_if_cached() && GraphicsTier::detailed()) _tasks.start(_fetch());
}

Task<> PeopleFetch::_fetch() {
    // Ends with this coroutine, and the progress connection with it.
    const Lifetime meanwhile;  // the account's page fetches them too, and that keeps nobody out
    _people.progressed.connect(meanwhile, [this](std::int64_t bytes, std::int64_t all) { _tell(bytes, all); });
    for (int attempt = 1;; ++attempt) {
        _share = 0;
        told("Fetching the people…", _share);
        const CharacterPack::Fetched fetched = co_await _people.download();
        if (fetched.ok) break;
        const int delay_sec = CharacterPack::retry_delay(attempt);
        Log::warning("character pack: %s (try %d; again in %d s)",
                     fetched.error.empty() ? "the fetch failed" : fetched.error, attempt, delay_sec);
        // A share of -1 goes with words that have no progress to show.
        told(Text::format("The people could not be fetched — trying again in %d s…", delay_sec), -1);
        co_await Wait::ms(std::int64_t{delay_sec} * 1000);
    }
    told("", -1);
}

void PeopleFetch::_tell(std::int64_t bytes, std::int64_t all) {
    const std::string done = CharacterPack::megabytes(bytes);
    // Without a known total the last share stands; dividing by it would be meaningless. Otherwise
    // 30 of 120 bytes give 0.25.
    if (all <= 0) return told(Text::format("Fetching the people… %s", done), _share);
    _share = static_cast<float>(bytes) / static_cast<float>(all);
    told(Text::format("Fetching the people… %s of %s", done, CharacterPack::megabytes(all)), _share);
}
