#include "client/area/talks.h"

#include <utility>

#include "client/area/entities.h"
#include "client/bodies/person_node.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/models/face_catalogue.h"
#include "client/session/account_session.h"
#include "rules/things/character_seed.h"

Talks::Talks(ClientMain& client) : _client(client) {
    GameMessages& messages = client.game.messages;
    messages.on("dialogue_line", [this](const Value& payload) { _hear_line(payload); });
    messages.on("dialogue_end", [this](const Value& payload) { _hear_end(payload); });
    messages.on("area_closing", [this](const Value&) { _cancel(); });
}

// --- What is said ---

void Talks::_hear_line(const Value& told) {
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
    _client.controls->hold_back(Controls::TALK, true);
}

void Talks::_close() {
    _mark_speaker({});
    if (std::exchange(_open, false)) _client.controls->hold_back(Controls::TALK, false);
}

void Talks::_cancel() {
    const bool was_open = _open;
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
    if (debug_dialogue_script.empty()) return _client.game.send("dialogue_leave");
    _close();
    dialogue_end(Value::object({{"exitLine", ""}}));
    return true;
}

bool Talks::_go_on(std::string_view type, const Value& payload) {
    if (debug_dialogue_script.empty()) return _client.game.send(type, payload);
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
