#include "client/control/covers.h"

#include <algorithm>
#include <utility>

#include "client/area/deaths.h"
#include "client/client_main.h"
#include "client/control/controls.h"

Covers::Covers(ClientMain& client) : _client(client) {
    client.deaths->local_died.connect([this](bool) { clear(); });
}

bool Covers::open(Who who, std::function<void()> put_away) {
    if (is_open(TALK) || (is_open(CAULDRON) && who != TALK)) return is_open(who);
    _open[who] = std::move(put_away);
    _clear_for(who);
    return true;
}

void Covers::closed(Who who) {
    _open[who].reset();
    _tell();
}

void Covers::_clear_for(Who who) {
    for (int other = BOOK; other < CAULDRON; ++other) {
        if (other == who) continue;
        const auto put_away = std::exchange(_open[other], std::nullopt);
        if (put_away) (*put_away)();
    }
    _tell();
}

bool Covers::any() const {
    return std::any_of(_open.begin(), _open.end(), [](const auto& one) { return one.has_value(); });
}

void Covers::_tell() {
    _client.controls->hold_back(Controls::COVER, any());
    changed();
}
