/*
 * Turns a model's name and a colour into a new node. Names are looked for in a fixed table of
 * makers first, then among rugs, thing shapes and item shapes, and the first source that knows the
 * name builds it. Elements and spells come in through their own methods, which look up a model
 * name and a colour in the rules and then go through the same make.
 */
#include "client/models/models.h"

#include <algorithm>

#include "client/homes/enclosures.h"
#include "client/homes/house_shape.h"
#include "client/models/kit.h"
#include "client/models/person_things.h"
#include "client/models/portal_node.h"
#include "client/models/tower_model.h"
#include "creature_models.h"
#include "creatures/farm_animal.h"
#include "creatures/little_dragon.h"
#include "creatures/pigeon.h"
#include "items/item_model.h"
#include "objects/campfire.h"
#include "objects/chest.h"
#include "objects/ingredient_patch.h"
#include "objects/objects.h"
#include "objects/pigeon_roost.h"
#include "objects/rug.h"
#include "objects/signpost.h"
#include "objects/water_plants.h"
#include "objects/workbench.h"
#include "rules/spells/spells.h"
#include "rules/world/trigram_rows.h"
#include "thing_model.h"

namespace {

// The maker is a plain function pointer, which lets the table be constexpr; whatever a model needs
// besides the colour has to be settled inside its function.
struct Named {
    std::string_view name;
    std::unique_ptr<Node3D> (*make)(const Colour& colour);
};

// That is there, and nothing more.
template <const Objects::Pieces& (*pieces)()>
std::unique_ptr<Node3D> object(const Colour&) {
    // The pieces are asked for only when a model is made, so naming their function in the table
    // builds nothing by itself.
    auto made = std::make_unique<Node3D>("object");
    Objects::add(pieces(), *made);
    return made;
}
// Shares its name with the template above; the argument decides which is meant, a function giving
// pieces or a node type. T must be constructible without arguments, and the colour is dropped.
template <class T>
std::unique_ptr<Node3D> object(const Colour&) {
    return std::make_unique<T>();
}

std::unique_ptr<Node3D> chest(const Colour& colour) { return std::make_unique<Chest>(colour); }
std::unique_ptr<Node3D> land_portal(const Colour&) {
    return std::make_unique<PortalNode>(PortalNode::Look{.land = true});
}
std::unique_ptr<Node3D> mitten(const Colour& colour) {
    auto made = std::make_unique<MeshNode>(PersonThings::mitten(), Kit::material());
    // The mesh is asked for without a colour, and the tint is set on this node alone.
    made->tint = colour;
    return made;
}
std::unique_ptr<Node3D> tower(const Colour&) { return std::make_unique<TowerModel>(TowerLook()); }
std::unique_ptr<Node3D> lightning_tower(const Colour&) { return Objects::baked("models/lightning_tower.glb"); }
std::unique_ptr<Node3D> bazaar_tent(const Colour&) { return Enclosures::build_object("bazaar-tent"); }
std::unique_ptr<Node3D> workshop_hut(const Colour&) { return Enclosures::build_object("workshop-hut"); }
std::unique_ptr<Node3D> player_home(const Colour&) { return HouseShape::build(HouseLook::asleep()); }
std::unique_ptr<Node3D> moon_well(const Colour& colour) {
    // Takes the plain object with its pieces first, then adds the glow to that node, which is why
    // the table names this function and not the template.
    auto well = object<Objects::moon_well>(colour);
    Objects::add_water_glow(*well);
    return well;
}
std::unique_ptr<Node3D> rolled_rug(const Colour& colour) { return Rug::carried(colour); }

// Each name should stand here once, since the search stops at the first match. A name listed here
// also hides the same name among rugs, things and items.
constexpr Named MODELS[] = {
    {"people/witch-hat", PersonThings::witch_hat},
    {"people/wizard-hat", PersonThings::wizard_hat},
    {"people/sun-hat", PersonThings::sun_hat},
    {"people/staff", PersonThings::staff},
    {"people/broom", PersonThings::broom},
    {"people/mitten", mitten},
    {"creatures/pond_frog", CreatureModels::pond_frog},
    {"creatures/glombi", CreatureModels::glombi},
    {"creatures/mud_monster", CreatureModels::mud_monster},
    {"creatures/stone_golem", CreatureModels::stone_golem},
    {"creatures/cat", Animal::make<Cat>},
    {"creatures/ram", Animal::make<Ram>},
    {"creatures/fire_hound", CreatureModels::fire_hound},
    {"creatures/fire_lizard", CreatureModels::fire_lizard},
    {"creatures/sand_lizard", CreatureModels::sand_lizard},
    {"creatures/frill_lizard", CreatureModels::frill_lizard},
    {"creatures/pigeon", Animal::make<Pigeon>},
    {"creatures/bat", CreatureModels::bat},
    {"creatures/little_dragon", Animal::make<LittleDragon>},
    {"creatures/dragon", CreatureModels::dragon},
    {"creatures/narwhal", CreatureModels::narwhal},
    {"objects/bazaar_tent", bazaar_tent},
    {"objects/bushberry_bush", object<Objects::bushberry_bush>},
    {"objects/campfire", object<Campfire>},
    {"objects/chest", chest},
    {"objects/crumbling_outcrop", object<Objects::crumbling_outcrop>},
    {"objects/frogspawn", object<Frogspawn>},
    {"objects/heart_leaf_bush", object<Objects::heart_leaf_bush>},
    {"objects/ingredient_patch", object<IngredientPatch>},
    {"objects/land_portal", land_portal},
    {"objects/lightning_tower", lightning_tower},
    {"objects/lily_pad", object<LilyPad>},
    {"objects/moon_well", moon_well},
    {"objects/oba_bench", object<HeroBench>},
    {"objects/pigeon_roost", object<Roost>},
    {"objects/player_home", player_home},
    {"objects/rugs/rolled", rolled_rug},
    {"objects/signpost", object<Signpost>},
    {"objects/table", object<Objects::table>},
    {"objects/tower", tower},
    {"objects/workshop_hut", workshop_hut},
};

// The result points into the constant table, so it stays valid for the whole run; null means that
// the name is not in the table.
const Named* find(std::string_view name) {
    const auto* const found =
        std::find_if(std::begin(MODELS), std::end(MODELS), [&](const Named& model) { return model.name == name; });
    return found == std::end(MODELS) ? nullptr : found;
}

}  // namespace

bool Models::has(std::string_view name) {
    // These are the same four sources that make tries. A source added to one must be added to the
    // other, or has would disagree with what can be made.
    return find(name) || Rug::has(name) || ThingModel::shape_of(name) || ItemModel::shape_of(name);
}

std::unique_ptr<Node3D> Models::make(std::string_view name, const Colour& colour) {
    // The order decides who builds a name that several sources know. "objects/rugs/rolled" is
    // found in the table, so it becomes the carried rug before Rug is even asked.
    if (const Named* const model = find(name)) return model->make(colour);
    if (Rug::has(name)) return std::make_unique<Rug>(name, colour);
    if (const auto* const shape = ThingModel::shape_of(name)) return std::make_unique<ThingModel>(*shape, colour);
    if (const auto* const shape = ItemModel::shape_of(name)) return std::make_unique<ItemModel>(*shape, colour);
    // An unknown name gives null and no placeholder, so callers must check; of_element and
    // of_spell pass this null on.
    return nullptr;
}

std::unique_ptr<Node3D> Models::of_element(int kw) {
    const Element* const element = GroundTypes::element_of(kw);
    // An element without a readable colour is still made, in the default Colour. Null comes back
    // if kw has no element or its model is unknown.
    return element ? make(element->model, Colour::from_hex(element->colour).value_or(Colour())) : nullptr;
}

std::unique_ptr<Node3D> Models::of_spell(std::string_view spell) {
    constexpr Colour OF_NO_NATURE{0.78f, 0.45f, 0.85f};
    const SpellRow& row = Spells::spell_of(spell);
    const Trigram nature = trigram_named(row.nature);
    // NONE is sorted out first, so no ground row is looked up for a spell without a nature. A
    // ground colour that cannot be read falls back to the same violet.
    return make(row.model, nature == Trigram::NONE
                               ? OF_NO_NATURE
                               : Colour::from_hex(GroundTypes::row_of(nature).colour).value_or(OF_NO_NATURE));
}
