#include "client/area/land_view.h"

#include <utility>

#include "client/area/entities.h"
#include "core/text.h"
#include "rules/homes/land_rules.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "scene/shapes.h"
#include "scene/visual.h"

namespace {

constexpr std::string_view MAP_ID_PREFIX = "land-";

bool is_portal(const Entity& thing) { return !thing.kind->door.empty(); }
bool may_be_lifted(const Entity& thing) { return thing.may_be_carried || thing.may_be_rescued; }

}  // namespace

LandView::TapChoices LandView::tap_choices(const Entity& thing, const Visit& visit, std::string rest) {
    TapChoices choices;
    if (is_portal(thing)) {
        choices.go_through = choices.pick_up = portal_is_mine(thing, visit.account);
        choices.walk_on = !choices.go_through;
        return choices;
    }
    choices.pick_up = may_be_lifted(thing);
    choices.open = choices.pick_up && thing.kind->container;
    choices.rest = std::move(rest);
    choices.remove = removable(thing, visit);
    return choices;
}

bool LandView::portal_is_mine(const Entity& thing, const AccountId& account) {
    return is_portal(thing) && !account.empty() && thing.made_by == account;
}

// What can be lifted is carried away instead.
bool LandView::removable(const Entity& thing, const Visit& visit) {
    return !is_portal(thing) && !may_be_lifted(thing) && !thing.is_afloat &&
           LandRules::may_remove(visit.land_of, visit.account, {thing.look.id, thing.owner, thing.is_pet});
}

std::string LandView::remove_label(const Entity& thing) {
    const std::string& spell = text_of(thing.look.tower, "spell");
    const std::string_view name = Spells::has_spell(spell) ? Spells::name_of(spell) : Kinds::name_of(thing.look.kind);
    return name.empty() ? REMOVE_LABEL : Text::format("%s %s", REMOVE_LABEL, name);
}

std::unique_ptr<Node3D> LandView::remove_ring() {
    auto ring = std::make_unique<MeshNode>(Shapes::torus(0.62f, 0.78f, 32, 6), PlainMaterial::unlit({1, 1, 1}));
    ring->set_name("remove_ring");
    ring->set_scale({1, 0.25f, 1});
    return ring;
}

Value LandView::door_meta(const Entity& portal) {
    return Value::object({{"destName", portal.look.label}, {"destSpecial", portal.kind->door}});
}

bool LandView::is_land(const Value& area) {
    return text_of(area, "areaType") == "land" || text_of(area, "id").starts_with(MAP_ID_PREFIX);
}

bool LandView::is_yours(const Value& area) { return is_land(area) && text_of(area, "ownerLabel") == "yours"; }

std::string LandView::map_id_of(const std::string& area_id) {
    return area_id.empty() ? "" : std::string(MAP_ID_PREFIX) + area_id;
}
