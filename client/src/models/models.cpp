/*
 * Turns a model name such as "creatures/cat" into a newly made scene node. A fixed table of named
 * makers is asked first, then the thing shapes, then the item shapes, and the first that knows the
 * name builds the node. Elements and spells go the same way: their rows supply the name and the
 * colour, and make() does the rest.
 */
#include "client/models/models.h"

#include <algorithm>

#include "chest_model.h"
#include "client/models/kit.h"
#include "client/models/person_things.h"
#include "client/models/portal_node.h"
#include "client/models/tower_model.h"
#include "creature_models.h"
#include "ingredient_patch.h"
#include "items/item_model.h"
#include "objects/signpost.h"
#include "rules/spells/spells.h"
#include "rules/world/trigram_rows.h"
#include "thing_model.h"

namespace {

struct Model {
    std::string_view name;
    std::unique_ptr<Node3D> (*make)(const Colour& colour);
};

std::unique_ptr<Node3D> chest(const Colour& colour) { return std::make_unique<ChestModel>(colour); }
std::unique_ptr<Node3D> patch(const Colour& colour) { return std::make_unique<IngredientPatch>(colour); }
std::unique_ptr<Node3D> land_portal(const Colour&) {
    return std::make_unique<PortalNode>(PortalNode::Look{.land = true});
}
// The mesh is asked for without a colour, so the colour goes on the node as a tint.
std::unique_ptr<Node3D> mitten(const Colour& colour) {
    auto made = std::make_unique<MeshNode>(PersonThings::mitten(), Kit::material());
    made->tint = colour;
    return made;
}
std::unique_ptr<Node3D> lightning_tower(const Colour&) { return std::make_unique<TowerModel>(TowerLook()); }

// Fits a type that needs no arguments to the table's signature; the colour is dropped.
template <class T>
std::unique_ptr<Node3D> object(const Colour&) {
    return std::make_unique<T>();
}

constexpr Model MODELS[] = {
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
    {"creatures/cat", CreatureModels::cat},
    {"creatures/ram", CreatureModels::ram},
    {"creatures/fire_hound", CreatureModels::fire_hound},
    {"creatures/fire_lizard", CreatureModels::fire_lizard},
    {"creatures/sand_lizard", CreatureModels::sand_lizard},
    {"creatures/frill_lizard", CreatureModels::frill_lizard},
    {"creatures/pigeon", CreatureModels::pigeon},
    {"creatures/bat", CreatureModels::bat},
    {"creatures/little_dragon", CreatureModels::little_dragon},
    {"creatures/dragon", CreatureModels::dragon},
    {"creatures/narwhal", CreatureModels::narwhal},
    {"objects/chest", chest},
    {"objects/ingredient_patch", patch},
    {"objects/land_portal", land_portal},
    {"objects/lightning_tower", lightning_tower},
    {"objects/signpost", object<Signpost>},
};

// Gives a pointer into the constant table, which stays good for the whole run, or null for a name
// that is not there.
const Model* find(std::string_view name) {
    const auto* const found =
        std::find_if(std::begin(MODELS), std::end(MODELS), [&](const Model& model) { return model.name == name; });
    return found == std::end(MODELS) ? nullptr : found;
}

}  // namespace

// Asks the same three sources as make(). A source added to one must be added to the other, or
// has() will promise names that make() answers with null.
bool Models::has(std::string_view name) {
    return find(name) || ThingModel::shape_of(name) || ItemModel::shape_of(name);
}

// The order decides who wins if two sources know a name. An unknown name gives null, so callers
// must check the result or ask has() first.
std::unique_ptr<Node3D> Models::make(std::string_view name, const Colour& colour) {
    if (const Model* const model = find(name)) return model->make(colour);
    if (const auto* const shape = ThingModel::shape_of(name)) return std::make_unique<ThingModel>(*shape, colour);
    if (const auto* const shape = ItemModel::shape_of(name)) return std::make_unique<ItemModel>(*shape, colour);
    return nullptr;
}

std::unique_ptr<Node3D> Models::of_element(int kw) {
    const Element* const element = GroundTypes::element_of(kw);
    // An unknown element gives null, as does an element whose model name nobody knows. A colour
    // that cannot be read as hex becomes the default Colour.
    return element ? make(element->model, Colour::from_hex(element->colour).value_or(Colour())) : nullptr;
}

std::unique_ptr<Node3D> Models::of_spell(std::string_view spell) {
    constexpr Colour OF_NO_NATURE{0.78f, 0.45f, 0.85f};
    const SpellRow& row = Spells::spell_of(spell);
    const Trigram nature = trigram_named(row.nature);
    // A spell without a nature gets the light purple, and so does one whose nature has a colour
    // text that cannot be read.
    return make(row.model, nature == Trigram::NONE
                               ? OF_NO_NATURE
                               : Colour::from_hex(GroundTypes::row_of(nature).colour).value_or(OF_NO_NATURE));
}
