#include "client/spells/battle.h"

#include "client/area/entities.h"
#include "client/area/footing.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/ground/lattice.h"
#include "rules/things/kinds.h"

namespace {

constexpr glm::vec3 HANDS{0, 1.2f, 0};  // of whoever has no place for its strikes

void lunge(EntityNode* who, const glm::vec3& at) {
    if (auto* const body = who ? who->offers<Strikes>() : nullptr) body->attack(at - who->position());
}

void lunge(EntityNode* who, const EntityNode* target) {
    if (who) lunge(who, target ? target->position() : who->position());
}

bool is_creature(const EntityNode& who) {
    return who.kind != "player" && Kinds::row(who.kind).family == Family::CREATURE;
}

}  // namespace

Battle::Battle(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("bolt", [this](const Value& payload) { _strike_from_afar(payload); });
    messages.on("hit", [this](const Value& payload) { _hit(payload); });
    messages.on("tag_swing", [this](const Value& payload) { _swing(payload); });
    messages.on("spell_cast", [this](const Value& payload) { _show_cast(payload); });
}

void Battle::_strike_from_afar(const Value& payload) {
    EntityNode* const striker = _client.entities->seen(text_of(payload, "from"));
    EntityNode* const target = _client.entities->seen(text_of(payload, "to"));
    if (!striker || !target) return;
    if (is_creature(*striker)) lunge(striker, target);
    const auto* const shoots = striker->offers<Shoots>();
    const std::string type = payload["type"].as_text(std::string(LIGHTNING));
    struck({type, shoots ? shoots->bolt_origin() : striker->world_position() + HANDS, *target, payload});
    if (type == LIGHTNING && (!payload.has("damage") || int_of(payload, "damage") > 0)) target->flash();
}

void Battle::_hit(const Value& payload) {
    EntityNode* const target = _client.entities->seen(text_of(payload, "to"));
    lunge(_client.entities->seen(text_of(payload, "from")), target);
    if (target) target->flash();
}

void Battle::_swing(const Value& payload) {
    lunge(_client.entities->node_of(text_of(payload, "from")), _client.entities->node_of(text_of(payload, "to")));
}

void Battle::_show_cast(const Value& payload) {
    const std::string& delivery = text_of(payload, "delivery");
    const bool is_seen = _client.scene->view();
    _client.log("CLIENT_EVENT type=spell_seen spell=%s delivery=%s drawn=%s", text_of(payload, "spellId"), delivery,
                is_seen);
    if (!is_seen) return;
    if (delivery == "ground")
        _reshape(payload);
    else
        cast(payload);
}

void Battle::_reshape(const Value& payload) {
    const AreaGrid& grid = *_client.area.grid;
    const Cell centre(int_of<int>(payload, "x"), int_of<int>(payload, "y"));
    const glm::vec3 at = _client.footing->place_of(centre);
    EntityNode* const caster = _client.entities->seen(text_of(payload, "casterId"));
    lunge(caster, at);
    reshaping({caster, at, dust_reach(int_of<int>(payload, "cells", 1)),
               grid.in_bounds(centre) ? std::optional(GroundMesh::cell_colour(grid, centre)) : std::nullopt});
}

int Battle::dust_reach(int cells) { return cells >= 13 ? 2 : cells >= 2 ? 1 : 0; }
