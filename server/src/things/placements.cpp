#include "server/things/placements.h"

#include <algorithm>
#include <unordered_map>

#include "core/log.h"
#include "core/text.h"
#include "rules/things/placement_rules.h"
#include "rules/world/generation.h"
#include "server/area_server.h"
#include "server/realm/sign_quests.h"
#include "server/realm/talks.h"
#include "server/things/shedding.h"

namespace {

ComplexItem thing_of(const Value& placement, const EntityId& id, const Cell& cell) {
    return EntityFactory::from_dict(
        Value::object({{"entityId", id},
                       {"x", cell.x},
                       {"y", cell.y},
                       {"layer", cell.layer},
                       {"kind", placement["objectKind"]},
                       {"facing", placement["facing"]},
                       {"sheds", Generation::placed_sheds(text_of(placement, "objectKind"), placement["generates"])},
                       {"region", placement["region"]},
                       {"title", placement["title"]},
                       {"text", placement["text"]},
                       {"spellId", placement["spellId"]}}));
}

}  // namespace

void Placements::hydrate(const Value& saved) {
    elements_laid = flag_of(saved, "placedApplied");
    // What was hurt when the area went to sleep is hurt still.
    std::unordered_map<EntityId, ComplexItem> before;
    for (const auto& [id, thing] : _area.entities)
        if (id.starts_with(PlacementRules::AUTHORED)) before.emplace(id, thing);
    for (const auto& [id, thing] : before) _area.remove(id);

    int number = 0;
    for (const Value& placement : saved["placements"].items()) {
        const Cell cell{int_of<int>(placement, "x"), int_of<int>(placement, "y"), int_of<int>(placement, "layer")};
        const std::string& kind = text_of(placement, "objectKind");
        if (text_of(placement, "kind") != "object" || kind == "player-home" || !_area.grid.in_bounds(cell)) continue;
        const EntityId id = Text::format("%s%d", PlacementRules::AUTHORED, ++number);
        ComplexItem& thing = _area.add(thing_of(placement, id, cell));
        const auto was = before.find(id);
        if (was != before.end() && was->second.kind == kind && thing.hp_max > 0)
            thing.hp = std::clamp(was->second.hp, 1, thing.hp_max);
        _area.shedding->begin(thing, placement["generates"]);
        if (const std::string& quest = text_of(placement, "quest"); !quest.empty())
            _area.sign_quests->put_up(id, quest);
        if (const std::string& character = text_of(placement, "dialogue"); !character.empty())
            _area.talks->give_character(id, character);
    }
    if (number > 0) Log::line("[world %s] placed: %d object(s)", _area.settings.area_id, number);
}
