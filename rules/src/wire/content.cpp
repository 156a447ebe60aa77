#include "rules/wire/content.h"

#include "rules/people/watcher_rules.h"
#include "rules/rounds/duel_rules.h"
#include "rules/sky/hour_table.h"
#include "rules/sky/sky_rules.h"
#include "rules/spells/spell_table.h"
#include "rules/things/kinds.h"
#include "rules/wire/quests.h"
#include "rules/world/ground_types.h"

void Content::load() {
    ContentTable<ElementTable>::get();
    ContentTable<KindTable>::get();
    ContentTable<SpellTable>::get();
    ContentTable<QuestTable>::get();
    ContentTable<HourTable>::get();
    ContentTable<SkyThings>::get();
    ContentTable<DuelTimes>::get();
    ContentTable<WatcherTable>::get();
    if (Kinds::row("player").hp_max == 0) ContentFiles::refuse(KindTable::FILE, "the kind player has no health");
}
