#include "server/creatures/hunters.h"

#include "rules/things/complex_item.h"
#include "rules/things/kinds.h"

// Whatever has no other way to spend its time.
bool Hunters::hunts_players(const ComplexItem& creature) {
    const KindRow& kind = Kinds::row(creature.kind);
    const bool has_a_life = kind.wander_radius > 0 || kind.follows || kind.stays_put() || kind.aquatic || kind.guards ||
                            kind.prowl.is_object() || kind.roams.is_object() || kind.potters.is_object();
    return kind.targets.empty() && creature.owner_account_id.empty() && !has_a_life;
}
