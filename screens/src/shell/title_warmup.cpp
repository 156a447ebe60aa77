/*
 * Uses the time on the title to get the first area ready. After sign-in it asks the realm to warm
 * the area, whose floor is then polled for in frame, and it draws the area's materials ahead under
 * the root. Pressing start keeps finished materials and drops unfinished ones; release_body lets
 * go of them altogether.
 */
#include "screens/shell/title_warmup.h"

#include "client/ground/floor_cache.h"
#include "client/session/account_session.h"
#include "client/session/area_requests.h"
#include "core/clock.h"
#include "core/log.h"

void TitleWarmup::signed_in() {
    // The realm is asked once in this object's life, but the drawing starts over at each sign-in
    // until materials exist, so that it suits the account signed in last.
    if (!std::exchange(_asked, true)) _tasks.start(_warm_realm());
    _drawing.end();
    if (!_has_drawn && !_materials) _drawing.start(_draw_ahead());
}

void TitleWarmup::start_pressed() {
    _drawing.end();
    if (_materials && !_materials->done()) _materials->free_now();
}

void TitleWarmup::release_body() {
    if (_materials) _materials->free_now();
}

// The title has its own first frames behind it by then.
Task<> TitleWarmup::_draw_ahead() {
    co_await Wait::ms(400);
    const PlayerAccount& account = _session.account();
    MaterialWarmup::Player player{account.character_seed, account.display_name, {}};
    player.appearance.read(account.appearance);
    _materials = _root.make<MaterialWarmup>(std::move(player));
    _materials->finished.connect(_life, [this](double ms) {
        _has_drawn = true;
        Log::line("[title] the first area's things were drawn ahead in %.0f ms", ms);
    });
}

void TitleWarmup::frame() {
    if (_builds_floor) _builds_floor = !_session.floors->poll();
}

Task<> TitleWarmup::_warm_realm() {
    const std::int64_t began_ms = Clock::now_ms();
    Value held = Value::array();
    // The digests of the floors held here go along with the request. The answer may then come
    // without its ground, and prepare gets an empty list.
    for (const std::string& digest : _session.floors->held_digests()) held.push(digest);
    const DirectorAnswer answer = co_await _session.areas->warm_area(_area_id, std::move(held));
    if (!answer.is("area_warmed")) {
        Log::line("[title] warm_area: %s", answer.for_log());
        co_return;
    }
    const Value& area = answer.payload;
    keep_sky(area["sky"]);
    const bool sent = area.has("ground");
    _session.floors->prepare(text_of(area, "digest"), int_of<int>(area, "gridWidth"), int_of<int>(area, "gridHeight"),
                             int_of<int>(area, "gridLayers", 1),
                             sent ? AreaGrid::decode_ground(area["ground"]) : std::vector<int>());
    _builds_floor = true;
    Log::line("[title] warm_area %s: %s in %d ms (ground %s)", text_of(area, "areaId"), text_of(area, "process"),
              Clock::now_ms() - began_ms, sent ? "sent" : "held here");
}

void TitleWarmup::keep_sky(const Value& sky) {
    if (!sky.is_object()) return;
    _sky = sky;
    _sky_at_ms = Clock::wall_ms();
}

Value TitleWarmup::sky_now() const {
    Value sky = _sky;
    // Moves the kept time on by what has passed since: a nowMs of 5000 kept at 20000 and asked for
    // at 23000 gives 8000.
    if (const auto now_ms = sky["nowMs"].whole()) sky.set("nowMs", *now_ms + Clock::wall_ms() - _sky_at_ms);
    return sky;
}
