#include "client/area/talks.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "client/area/entities.h"
#include "client/area/ground_under.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/bodies/person_node.h"
#include "client/client_main.h"
#include "client/control/chase_camera.h"
#include "client/control/controls.h"
#include "client/control/talk_targets.h"
#include "client/models/face_catalogue.h"
#include "client/session/account_session.h"
#include "client/things/handling.h"
#include "rules/things/character_seed.h"

namespace {

// The box that a body fills on the screen; nothing for one beside or behind the camera.
std::optional<TalkTargets::TalkBox> box_of(const Camera& camera, const Entity& person) {
    const glm::vec3 feet = person.node->position();
    const glm::vec3 head =
        feet + glm::vec3(0, TalkTargets::BODY_TAP_HEIGHT * TalkTargets::height_of(person.look.kind), 0);
    if (camera.behind(feet) || camera.behind(head)) return std::nullopt;
    const glm::vec3 side = glm::normalize(glm::vec3(camera.world_transform()[0])) * TalkTargets::TALK_BOX_HALF_WIDTH;
    glm::vec2 low(1e9f), high(-1e9f);
    for (const glm::vec3& corner : {feet - side, feet + side, head - side, head + side}) {
        low = glm::min(low, camera.to_screen(corner));
        high = glm::max(high, camera.to_screen(corner));
    }
    return TalkTargets::TalkBox{person.look.id, {low, high - low}, glm::distance(camera.position(), feet)};
}

}  // namespace

Talks::Talks(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("dialogue_line", [this](const Value& payload) { _hear_line(payload); });
    messages.on("dialogue_end", [this](const Value& payload) { _hear_end(payload); });
    messages.on("area_closing", [this](const Value&) { _cancel(); });

    client.controls->taps.set(TapTargets::PERSON,
                              {.is_under = [this](const glm::vec2& at) { return !person_under(at).empty(); },
                               .take = [this](const glm::vec2& at) { return _take_tap(at); }});
}

// --- From the tap to the first word ---

EntityId Talks::person_under(const glm::vec2& at) const {
    const Camera& camera = _client.scene->camera();
    std::vector<TalkTargets::TalkBox> boxes;
    std::vector<TalkTargets::Person> people;
    for (const auto& [id, entity] : _client.entities->all) {
        if (!TalkTargets::can_talk_to(entity.look.kind)) continue;
        const glm::vec2 cell(entity.cell.x, entity.cell.y);
        people.push_back({id, cell, cell, TalkTargets::height_of(entity.look.kind)});
        if (!entity.node) continue;
        people.back().drawn = {entity.node->position().x, entity.node->position().z};
        if (const auto box = box_of(camera, entity)) boxes.push_back(*box);
    }
    const EntityId pressed = TalkTargets::talk_target_on_screen(boxes, at);
    const auto ground = pressed.empty() && !people.empty() ? _client.ground_under->point(at) : std::nullopt;
    if (!ground) return pressed;
    const ChaseView& view = _client.controls->view;
    return TalkTargets::talk_target_at(people, *ground,
                                       ChaseCamera::rise_rows(TalkTargets::BODY_TAP_HEIGHT, view.zoom(), view.tilt()),
                                       static_cast<float>(view.drawn_yaw()));
}

bool Talks::_take_tap(const glm::vec2& at) {
    if (_open || _client.me.is_dead || !_client.body->is_here()) return false;
    const EntityId whom = person_under(at);
    if (whom.empty()) return false;
    if (_asked_ms > 0 && Clock::now_ms() - _asked_ms < TALK_ASK_QUIET_MS) return true;
    _client.handling->dismiss_carryable();

    Controls& controls = *_client.controls;
    const auto place = [this, whom]() -> std::optional<Cell> {
        const Entity* const person = _client.entities->all.find(whom);
        return person && !_client.me.is_dead ? std::optional(person->cell) : std::nullopt;
    };
    controls.errand.begin(place, [this, whom](Errand::End how) {
        _client.controls->outlined.take_off();
        if (how == Errand::End::NO_WAY) _client.log("CLIENT_EVENT type=talk_walk_gave_up entityId=%s", whom);
        if (how == Errand::End::THERE) send_talk_intent(whom);
    });
    if (!controls.errand.is_live()) return true;
    controls.outlined.put_on(_client.entities->node_of(whom));
    _client.log("CLIENT_EVENT type=talk_walk_started entityId=%s cell=%d,%d", whom, place()->x, place()->y);
    return true;
}

void Talks::frame() {
    if (!_open || _left_ms == 0 || Clock::now_ms() - _left_ms < LEAVE_PATIENCE_MS) return;
    _parted_from = _with;
    _close();
    dialogue_end(Value::object({{"exitLine", ""}}));
}

bool Talks::send_talk_intent(const EntityId& whom) {
    if (whom.empty()) return false;
    _asked_ms = std::max<std::int64_t>(Clock::now_ms(), 1);
    _parted_from.clear();
    _client.controls->outlined.put_on(_client.entities->node_of(whom));
    const Entity* const person = _client.entities->all.find(whom);
    _client.log("CLIENT_EVENT type=talk_intent entityId=%s dist=%d", whom,
                person ? chebyshev(person->cell, _client.me.cell) : -1);
    return play_script() || _client.game.send("talk_intent", Value::object({{"entityId", whom}}));
}

// --- What is said ---

void Talks::_hear_line(const Value& told) {
    if (!_open && !_parted_from.empty() && text_of(told, "characterId") == _parted_from) return;
    _asked_ms = 0;
    _answered = false;
    _client.controls->outlined.take_off();
    Value line = told;
    const auto fill_in = [&](const char* key, const std::string& known) {
        if (text_of(line, key).empty()) line.set(key, known);
    };
    const EntityId speaker = text_of(line, "entityId");
    _mark_speaker(speaker);
    if (const Entity* const known = _client.entities->all.find(speaker)) {
        const EntityLook& look = known->look;
        fill_in("kind", look.kind);
        fill_in("seed", look.seed);
        if (!line.has("appearance"))
            line.set("appearance", look.appearance.empty() ? Value::object() : look.appearance.wire());
    }
    fill_in("playerColour", "#" + player_tint().to_hex());
    _with = text_of(line, "characterId");
    if (!_open) _open_talk();
    dialogue_line(line);
}

void Talks::_hear_end(const Value& told) {
    if (_open && !_ends_this(told)) return;
    _asked_ms = 0;
    _client.controls->outlined.take_off();
    _close();
    dialogue_end(told);
}

// One that names nobody is the area's word that it knows of no talk, or the answer to a tap on somebody else.
bool Talks::_ends_this(const Value& end) const {
    const std::string& character = text_of(end, "characterId");
    const EntityId& asked = text_of(end, "entityId");
    return character.empty() ? asked.empty() || asked == _speaker : character == _with;
}

// The player stands still and listens.
void Talks::_open_talk() {
    _open = true;
    _left_ms = 0;
    _client.controls->hold_back(Controls::TALK, true);
}

void Talks::_close() {
    _mark_speaker({});
    if (std::exchange(_open, false)) _client.controls->hold_back(Controls::TALK, false);
}

void Talks::_cancel() {
    const bool was_open = _open;
    _asked_ms = 0;
    _parted_from.clear();
    _client.controls->outlined.take_off();
    _close();
    if (was_open) dialogue_cancelled();
}

void Talks::_mark_speaker(const EntityId& id) {
    if (id == _speaker) return;
    const auto tell = [this](const EntityId& who, bool talks) {
        if (auto* const person = dynamic_cast<PersonNode*>(_client.entities->node_of(who))) person->set_talking(talks);
    };
    tell(std::exchange(_speaker, id), false);
    tell(id, true);
}

// --- What the player answers ---

bool Talks::send_dialogue_choose(int index, int pick) {
    Value choice = Value::object({{"index", index}});
    if (pick > 0) choice.set("pick", pick);
    return _go_on("dialogue_choose", choice);
}

bool Talks::send_dialogue_advance() { return _go_on("dialogue_advance"); }

bool Talks::send_dialogue_leave() {
    if (debug_dialogue_script.empty()) {
        if (_left_ms == 0) _left_ms = std::max<std::int64_t>(Clock::now_ms(), 1);
        return _client.game.send("dialogue_leave");
    }
    _close();
    dialogue_end(Value::object({{"exitLine", ""}}));
    return true;
}

bool Talks::_go_on(std::string_view type, const Value& payload) {
    if (!_open || _answered) return false;
    _answered = true;  // a script's next line comes at once
    if (debug_dialogue_script.empty()) return _answered = _client.game.send(type, payload);
    _say_next();
    return true;
}

bool Talks::play_script() {
    if (debug_dialogue_script.empty()) return false;
    _next_said = 0;
    _say_next();
    return true;
}

void Talks::_say_next() {
    if (_next_said >= debug_dialogue_script.size())
        return _client.game.messages.tell("dialogue_end", Value::object({{"characterId", _with}, {"exitLine", ""}}));
    const Value said = debug_dialogue_script[_next_said++];
    _client.game.messages.tell(said["type"].as_text("dialogue_line"), said);
}

// That of the shirt; grey for somebody without a look.
Colour Talks::player_tint() const {
    const PlayerAccount& account = _client.session.account();
    Appearance picked;
    picked.read(account.appearance);
    if (account.character_seed.empty() && picked.empty()) return CharacterSeed::tint_for("");
    return FaceCatalogue::colour_of("shirt", FaceCatalogue::resolve(picked, account.character_seed).of("shirt"));
}
