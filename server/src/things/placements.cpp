#include "server/things/placements.h"

#include <algorithm>
#include <unordered_map>

#include "core/log.h"
#include "core/text.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/free_cells.h"
#include "rules/world/generation.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/creatures/beginnings.h"
#include "server/realm/sign_quests.h"
#include "server/realm/talks.h"
#include "server/rounds/game_round.h"
#include "server/things/ground_items.h"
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
    _placements = saved["placements"];
    _takes_roamers = saved["roamers"].is_array();
    const bool were_laid = flag_of(saved, "placedApplied");
    apply(were_laid ? WITHOUT_ELEMENTS : WITH_ELEMENTS);
    elements_laid = true;
}

void Placements::apply(Elements elements) {
    // What was hurt when the area went to sleep is hurt still.
    std::unordered_map<EntityId, ComplexItem> before;
    for (const auto& [id, thing] : _area.entities)
        if (id.starts_with(PlacementRules::AUTHORED)) before.emplace(id, thing);
    for (const auto& [id, thing] : before) _area.remove(id);
    _area.shedding->begin_anew();

    Count count;
    for (const Value& placement : _placements.items()) {
        const Cell cell{int_of<int>(placement, "x"), int_of<int>(placement, "y"), int_of<int>(placement, "layer")};
        const std::string &sort = text_of(placement, "kind"), &kind = text_of(placement, "objectKind");
        if (!_area.grid.in_bounds(cell)) continue;
        if (sort == "spell") ++count.spells;  // the scrolls read their places by themselves
        if (sort == "element" && elements == WITH_ELEMENTS) _lay(placement, cell, count);
        if (sort != "object" || kind == "player-home") continue;
        ++count.objects;
        if (_takes_roamers && !Kinds::row(kind).ranges.empty()) continue;
        const auto was = before.find(Text::format("%s%d", PlacementRules::AUTHORED, count.objects));
        _stand(placement, cell, count.objects, was == before.end() ? nullptr : &was->second);
    }
    if (_placements.size() > 0)
        Log::line("[world %s] placed: %d thing(s) authored — %d ground item(s), %d scroll(s), %d object(s)",
                  _area.settings.area_id, _placements.size(), count.elements, count.spells, count.objects);
}

void Placements::_lay(const Value& placement, const Cell& cell, Count& count) {
    const int kw = int_of<int>(placement, "kw");
    if (!GroundTypes::is_kw(kw) || !_area.ground_items->at(cell).empty()) return;
    const int pile = std::clamp(int_of<int>(placement, "count", 1), 1, _area.settings.ground_item_cap);
    _area.ground_items->place(cell, kw, pile);
    count.elements += pile;
}

void Placements::_stand(const Value& placement, const Cell& cell, int number, const ComplexItem* before) {
    const EntityId id = Text::format("%s%d", PlacementRules::AUTHORED, number);
    ComplexItem& thing = _area.add(thing_of(placement, id, cell));
    _own.set(id, placement);
    const bool stood = before && before->kind == thing.kind;
    if (stood && thing.hp_max > 0) thing.hp = std::clamp(before->hp, 1, thing.hp_max);
    if (Kinds::row(thing.kind).boss) _area.game_round->take_boss(thing, stood ? before->loot : std::vector<int>());
    _area.shedding->begin(thing, placement["generates"]);
    _area.beginnings->place(thing);
    if (const std::string& quest = text_of(placement, "quest"); !quest.empty()) _area.sign_quests->put_up(id, quest);
    if (const std::string& character = text_of(placement, "dialogue"); !character.empty())
        _area.talks->give_character(id, character);
    _bring_pet(thing);
}

// Some characters have a pet of their own. It is no player's.
void Placements::_bring_pet(const ComplexItem& creature) {
    const KindRow& kind = Kinds::row(creature.kind);
    if (kind.family != Family::CREATURE || kind.stays_put() || kind.pet.empty()) return;
    const auto beside = FreeCells::free_neighbour(_area.grid, creature.grid_position, _area.occupied_cells());
    if (!beside) return;
    _area.beginnings->accompany(_area.add(ComplexItem::creature(creature.id + "-pet", *beside, kind.pet)), creature);
}

const Value& Placements::own(const EntityId& thing) const {
    static const Value NOBODY;
    const Value* placement = _own.find(thing);
    return placement ? *placement : NOBODY;
}
