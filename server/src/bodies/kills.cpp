#include "server/bodies/kills.h"

#include "server/area_server.h"
#include "server/bodies/dying.h"
#include "server/view/broadcaster.h"

void Kills::kill(AreaServer& area, ComplexItem& victim, std::string_view cause) {
    if (!victim.account_id.empty()) return area.dying->die(victim, cause);
    area.broadcaster->placed.note_killed(victim);
    area.remove(victim.id);
}
