#include "client/spells/spell_effects.h"

#include "client/area/body_statuses.h"
#include "client/client_main.h"
#include "client/models/models.h"
#include "client/spells/shot_model.h"
#include "client/spells/status_marks.h"
#include "client/theme/tev_ui.h"
#include "rules/spells/spells.h"
#include "text/world_text.h"

SpellEffects::SpellEffects(ClientMain& client)
    : air(client), casts(client, air), strikes(client, air), brews(client, air) {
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
