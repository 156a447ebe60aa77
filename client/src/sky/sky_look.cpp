#include "client/sky/sky_look.h"

#include "client/area/arrival.h"
#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/homes/enclosures.h"
#include "client/opening/opening.h"
#include "client/session/device_choices.h"
#include "core/text.h"
#include "rules/sky/sky_rules.h"
#include "scene/scene.h"

namespace {

std::string painted_look() {
    const std::string look = SkyPref::look();
    return SkyPainted::has(look) ? look : "";
}

}  // namespace

SkyLook::SkyLook(ClientMain& client) : _client(client), _atmosphere(client.scene->world().make<Atmosphere>()) {
    _atmosphere->set_enabled(SkyPref::on());
    _atmosphere->look_changed.connect(_life, [this](const HourFrame&, bool) { _say_sky_seen(); });
    HeardMessages& messages = client.game.messages;
    messages.on("hello_ack", [this](const Value& payload) { _handle_hello_ack(payload); });
    messages.on("sky_lights", [this](const Value& payload) {
        if (SkyThingsNode* const things = _sky_things()) things->set_lights(payload);
    });
    messages.on("sky_fall", [this](const Value& payload) {
        if (SkyThingsNode* const things = _sky_things()) things->fall(payload);
    });
}

SkyLook::~SkyLook() {
    if (_backdrop) _backdrop->free_now();
    if (_view) _view->surroundings.background = Surroundings::Background::COLOUR;
}

void SkyLook::show_in(View& view) {
    _view = view;
    SkyBackdrop& backdrop = view.make<SkyBackdrop>();
    backdrop.set_painted(painted_look());
    SkyBackdrop::use_as_background(view.surroundings);
    _backdrop = backdrop;
    _atmosphere->setup(view, _client.scene->camera(), &backdrop);
    if (SceneDrawer* const drawer = view.scene() ? view.scene()->drawer() : nullptr) {
        _atmosphere->warm_up(*drawer);
        SkyThingsNode::warm_up(*drawer);
    }
}

void SkyLook::_handle_hello_ack(const Value& payload) {
    _sky_seen_wanted = flag_of(payload, "skySeen");
    _sky_seen_said = false;
    _atmosphere->set_mood(_client.area.slug, _is_room());
    _atmosphere->set_clock(payload["sky"]);
}

void SkyLook::place() {
    _atmosphere->set_mood(_client.area.slug, _is_room());
    _atmosphere->set_place(_client.area.grid, _client.arrival->area_id_shown(), _client.scene->view());
}

void SkyLook::show_place() {
    const double seconds = _client.opening->opening_running() ? OpeningRules::DESCENT / 2 : 0;
    if (_backdrop) _backdrop->set_room(_is_room() ? _client.area.enclosure : "", seconds);
}

bool SkyLook::_is_room() const { return Enclosures::is_room_kind(_client.area.enclosure); }

// --- What the player chose ---

std::string SkyLook::next_sky_look() {
    SkyPref::set_look(SkyPainted::next(SkyPref::look()));
    if (_backdrop) _backdrop->set_painted(painted_look());
    _atmosphere->set_enabled(SkyPref::on());
    return SkyPref::look();
}

std::string SkyLook::sky_word() const {
    if (!_atmosphere->last) return "";
    if (const std::string painted = painted_look(); !painted.empty())
        return Text::format("sky: %s (hold)", SkyPainted::word(painted));
    if (!_atmosphere->enabled()) return "sky: the old night (hold)";
    if (_atmosphere->sky_source() == "none") return "no sky from this realm";
    if (_atmosphere->sky_source() == "day") return "always day in this realm";
    const SkyClock::Hour& hour = _atmosphere->last->hour;
    if (hour.hexagram <= 0) return "sky day (hold)";
    const char* const eclipse = hour.eclipse.kind == SkyClock::EclipseKind::DARK    ? " dark"
                                : hour.eclipse.kind == SkyClock::EclipseKind::FLARE ? " flare"
                                                                                    : "";
    return Text::format("sky %d%s (hold)", hour.hexagram, eclipse);
}

// --- What the area hears of it ---

bool SkyLook::sees_night() const {
    return _atmosphere->enabled() && _atmosphere->last && _atmosphere->sky_source() == "cycle" && !_is_room() &&
           SkyRules::is_dark(_atmosphere->last->hour.frame.fireflies.value_or(0));
}

// A word that didn't go out is said again with the next look.
void SkyLook::_say_sky_seen() {
    const bool night = sees_night();
    if (!_sky_seen_wanted || night == _sky_seen_said) return;
    if (_client.game.send("sky_seen", Value::object({{"night", night}}))) _sky_seen_said = night;
}

// --- What comes out of it ---

SkyThingsNode* SkyLook::_sky_things() {
    AreaView* const area = _client.scene->view();
    if (!area) return nullptr;
    if (!_things || _things->parent() != area) {
        SkyThingsNode& things = area->make<SkyThingsNode>();
        things.ground_at = [this](const Cell& cell) { return _client.footing->place_of(cell); };
        things.body_at = [this]() -> std::optional<glm::vec3> {
            const PersonNode* const body = _client.body->node();
            return body ? std::optional(body->world_position()) : std::nullopt;
        };
        _things = things;
    }
    return _things.get();
}
