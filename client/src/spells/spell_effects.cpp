#include "client/spells/spell_effects.h"

#include "client/area/body_statuses.h"
#include "client/area/entities.h"
#include "client/area/footing.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/models/models.h"
#include "client/spells/shot_model.h"
#include "client/spells/spell_news.h"
#include "client/spells/status_marks.h"
#include "client/theme/tev_ui.h"
#include "rules/spells/spells.h"
#include "text/world_text.h"

SpellEffects::SpellEffects(SpellAir::Place on_stage) : air(std::move(on_stage)), casts(air), strikes(air), brews(air) {}

SpellEffects::SpellEffects(ClientMain& client)
    : SpellEffects(SpellAir::Place{[&client] { return client.scene->view(); },
                                   [&client](const EntityId& id) { return client.entities->seen(id); },
                                   [&client](const Cell& cell) { return client.footing->place_of(cell); }}) {
    client.battle->cast.connect([this](const Value& payload) { casts.cast(payload); });
    client.spells->battle_spell_landed.connect([this](const Value& payload) { casts.land(payload); });
    client.battle->struck.connect([this](const Battle::Bolt& bolt) { strikes.show(bolt); });
    client.battle->reshaping.connect([this](const Battle::Reshaping& cast) { brews.reshape(cast); });
    client.game.messages.on("cauldron_dropped", [this](const Value& payload) { brews.toss(payload); });
    client.game.messages.on("brew_result", [this](const Value& payload) { brews.settle(payload); });
    client.statuses->shown.connect([](const BodyStatuses::Wearer& wearer) {
        StatusMarks::apply(wearer.body, wearer.statuses, wearer.is_own, wearer.fade);
    });
}

void SpellEffects::warm_up(SceneDrawer& drawer) { Pieces::warm_up(drawer); }

void SpellEffects::show_all(Node& in, const glm::vec3& at) {
    PieceList all;
    for (int shape = 0; shape <= Piece::BLOCK; ++shape)
        all.push_back(Piece(static_cast<Piece::Shape>(shape), {}, {}, 0.5f).fades_out(1, 1));
    in.make<Pieces>(std::move(all)).set_position(at);
    for (const SpellRow& spell : Spells::all())
        if (const SpellLook& look = SpellLooks::look_of(spell.id); !look.name.empty())
            in.make<ShotModel>(look, std::string()).set_position(at);
    for (const auto& [model, colour] : {std::pair(StatusMarks::HEART, StatusMarks::HEART_RED),
                                        std::pair(StatusMarks::SHELL, StatusMarks::SHELL_BROWN)})
        in.add(Models::make(model, colour)).set_position(at);
    TextStyle letters;
    letters.font = TevUI::pixel_font();
    in.make<WorldText>("-1", letters).set_position(at);
}
