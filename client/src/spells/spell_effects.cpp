#include "client/spells/spell_effects.h"

#include "client/area/body_statuses.h"
#include "client/client_main.h"
#include "client/spells/shot_model.h"
#include "client/spells/status_marks.h"

SpellEffects::SpellEffects(ClientMain& client)
    : air(client), casts(client, air), strikes(client, air), brews(client, air) {
    client.statuses->shown.connect([](const BodyStatuses::Wearer& wearer) {
        StatusMarks::apply(wearer.body, wearer.statuses, wearer.is_own, wearer.fade);
    });
}

void SpellEffects::warm_up(SceneDrawer& drawer) {
    Pieces::warm_up(drawer);
    ShotModel::make_ahead();
}
