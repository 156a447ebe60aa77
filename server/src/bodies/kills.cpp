/*
 * Ends whatever has been killed: a player's body goes to Dying, while anything else leaves the
 * area, with drops and word to the round only if the cause counts as a death.
 */
#include "server/bodies/kills.h"

#include <array>

#include "core/lists.h"
#include "server/area_server.h"
#include "server/bodies/dying.h"
#include "server/creatures/kind_targets.h"
#include "server/rounds/game_round.h"
#include "server/things/drops.h"
#include "server/view/broadcaster.h"

void Kills::kill(AreaServer& area, ComplexItem& victim, std::string_view cause) {
    if (!victim.account_id.empty()) return area.dying->die(victim, cause);
    constexpr std::array<std::string_view, 3> NO_DEATH = {"reset", "expired", "removed"};
    // Victim is still read after remove(), so erased entities stay readable until this goes out of
    // scope.
    const auto readable = area.entities.keep_erased();
    area.broadcaster->placed.note_killed(victim);
    area.remove(victim.id);
    if (!holds(NO_DEATH, cause)) {
        area.drops->fall_from(victim);
        area.game_round->saw_fall(victim, cause);
    }
    KindTargets::keep(area);
}
