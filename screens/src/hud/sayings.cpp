/*
 * Keeps sayings in a queue until each has been readable for its full time. say adds one, or renews
 * the time of one with the same words, and steps once with zero seconds so it can appear at once.
 * on_step serves the front one and stops stepping when none is left.
 */
#include "screens/hud/sayings.h"

#include <algorithm>
#include <limits>

#include "screens/hud/hud.h"

Sayings::Sayings(Hud& hud) : Node("Sayings"), _hud(hud) {}

void Sayings::say(const std::string& words, double seconds, const std::string& detail) {
    const auto same =
        std::find_if(_waiting.begin(), _waiting.end(), [&words](const Saying& one) { return one.words == words; });
    if (same == _waiting.end())
        _waiting.push_back({words, detail, seconds});
    else
        same->left_sec = seconds;  // told once more, after a lost connection
    set_stepping(true);
    on_step(0);
}

bool Sayings::_can_be_read() const {
    const Control& readout = _hud.layer(Hud::READOUT);
    return readout.shown() && readout.opacity() >= 1 && !_hud.veil.visible() && !_hud.is_covered();
}

void Sayings::on_step(double seconds) {
    constexpr double LEAST_SEC = 2;  // a glimpse tells nothing
    constexpr double UNTIL_READ = std::numeric_limits<double>::infinity();
    if (_waiting.empty()) return set_stepping(false);
    Saying& now = _waiting.front();
    // The saying stays in the queue with the time it has left and comes back later.
    if (!_can_be_read()) return _hud.toast.take_back(now.words);  // it would shine through
    if (!_hud.toast.says(now.words)) {
        if (_hud.toast.is_busy()) return;
        // One interrupted with 0.5 seconds left gets 2 again.
        now.left_sec = std::max(now.left_sec, LEAST_SEC);
        // Shown without an end, because the countdown below decides when it goes.
        return _hud.toast.show(now.words, UNTIL_READ, now.detail);
    }
    now.left_sec -= seconds;
    if (now.left_sec > 0) return;
    _hud.toast.take_back(now.words);
    _waiting.pop_front();
}
