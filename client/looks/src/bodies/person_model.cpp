/*
 * Builds a person out of separate meshes on a tree of joints, and changes its looks as it sits,
 * sleeps, fades, gets muddy or is outlined. The hips carry the legs, the skirt and the upper body,
 * which in turn carries torso, head, arms and what is taken into them, so a turn of one joint
 * takes along what hangs below it. The colours come from _shirt, _pants, _mud and _fade, which
 * _dye() puts together into tints. Outline and veil are copies of the meshes, so a change of a
 * limb's or the hair's mesh has to end in _renew_shells().
 */
#include "person_model.h"

#include <algorithm>
#include <cmath>

#include "client/bodies/held_thing.h"
#include "client/models/face_catalogue.h"
#include "client/models/hair_shape.h"
#include "client/models/head.h"
#include "client/models/kit.h"
#include "client/models/models.h"
#include "client/models/person_shapes.h"
#include "core/random.h"
#include "rules/things/character_seed.h"
#include "rules/things/kinds.h"

namespace {

constexpr float MIN_SIZE = 0.5f, MAX_SIZE = 2, CREATURE_SIZE = 0.6f;
constexpr float NAME_Y = 2.1f, HAIR_CLEAR = 0.14f, HAT_CLEAR = 0.16f;
constexpr float HIP_Y = 0.7f, LEG_X = 0.11f, BELT_Y = 0.96f;
constexpr float HAT_Y = 1.8f;
constexpr glm::vec3 PROP_AT{0.42f, 0, 0.06f};
constexpr glm::vec3 CARRIED_AT{0, 1, 0.42f};
constexpr float CARRIED_SCALE = 0.8f;

constexpr Colour SKIN_TONE{0.86f, 0.68f, 0.53f}, NO_COLOUR{0.5f, 0.5f, 0.5f};
constexpr Colour OWN_SHIRT{0.2f, 0.85f, 0.35f}, CREATURE_SHIRT{0.7f, 0.2f, 0.15f}, PLAIN_PANTS{0.36f, 0.29f, 0.34f};
constexpr Colour MUD{0.335f, 0.235f, 0.145f};
constexpr float MUD_CURVE = 0.55f, MUD_ON_TORSO = 0.35f;
constexpr Colour PALE{1, 0.92f, 0.85f, 0.65f};

MeshNode& limb(Node& parent, const char* name, const std::shared_ptr<Mesh>& mesh, const glm::vec3& at) {
    MeshNode& node = parent.make<MeshNode>(mesh, Kit::material());
    node.set_name(name);
    node.set_position(at);
    return node;
}

// Over the bytes of the id, unlike what seeds deal.
Colour shirt_of_id(const EntityId& id) {
    // Each byte is added to 33 times the hash, and 31 bits are kept; the unsigned product may
    // wrap, which leaves the low bits right. The id "a" gives 5381 * 33 + 97 = 177670, which
    // modulo 360 is 190, a hue of about 0.53. The cast makes bytes over 127 count alike whether
    // char is signed or not.
    std::uint32_t hash = 5381;
    for (const char byte : id) hash = (hash * 33 + static_cast<std::uint8_t>(byte)) & 0x7fffffff;
    return Colour::from_hsv(static_cast<float>(hash % 360) / 360, 0.65f, 0.9f);
}

// The first that applies wins: the colour of the kind, that of creatures, the tint of the seed,
// the green of who is local, and last the hash of the id. A kind's colour that can't be read as
// hex turns grey and doesn't fall through to the others.
Colour shirt_of(const EntityLook& look) {
    const std::string& robe = Kinds::row(look.kind).colour;
    if (!robe.empty()) return Colour::from_hex(robe).value_or(NO_COLOUR);
    if (look.kind == "creature") return CREATURE_SHIRT;
    if (!look.seed.empty()) return CharacterSeed::tint_for(look.seed);
    return look.is_local ? OWN_SHIRT : shirt_of_id(look.id);
}

// Villagers have no seed; each kind of them has its own cut, and who does magic for a living a robe.
const PersonShapes::Cut& cut_of(const EntityLook& look) {
    if (look.kind == "wizard" || look.kind == "witch") return PersonShapes::get().cuts[PersonShapes::ROBE];
    return PersonShapes::get().cut_for(look.kind == "player" ? look.seed : look.kind);
}

}  // namespace

// A height of exactly 1 counts as not given, so a creature with it still gets 0.6. Other heights
// are clamped: 3 becomes 2, and 0.3 becomes 0.5.
float PersonModel::size_of(const std::string& kind) {
    const std::optional<double> height = Kinds::row(kind).height;
    if (height && *height != 1) return std::clamp(static_cast<float>(*height), MIN_SIZE, MAX_SIZE);
    return kind == "creature" ? CREATURE_SIZE : 1;
}

// Members are set up in the order of the class, where each joint comes before what hangs on it,
// since limb() needs a parent that exists. Heights count from the feet; what hangs on upper has
// HIP_Y taken off, because upper itself is lifted by as much.
PersonModel::PersonModel(const EntityLook& look)
    : Node3D("Model"),
      hips(make<Node3D>("Hips")),
      upper(hips.make<Node3D>("UpperBody")),
      torso(limb(upper, "Torso", cut_of(look).torso, {0, -HIP_Y, 0})),
      skirt(limb(hips, "Skirt", cut_of(look).skirt, {0, BELT_Y, 0})),
      head(limb(upper, "Head", PersonShapes::get().head, {0, Head::MIDDLE_Y - HIP_Y, 0.01f})),
      arm_left(
          limb(upper, "ArmLeft", cut_of(look).arm_left, {-PersonShapes::SHOULDER_X, PersonShapes::ARM_Y - HIP_Y, 0})),
      arm_right(
          limb(upper, "ArmRight", cut_of(look).arm_right, {PersonShapes::SHOULDER_X, PersonShapes::ARM_Y - HIP_Y, 0})),
      leg_left(limb(hips, "LegLeft", PersonShapes::get().leg_left, {-LEG_X, HIP_Y, 0})),
      leg_right(limb(hips, "LegRight", PersonShapes::get().leg_right, {LEG_X, HIP_Y, 0})),
      size(size_of(look.kind)),
      stoop(static_cast<float>(Kinds::row(look.kind).stoop)),
      _seed(look.seed),
      _cut(cut_of(look)),
      _has_face(look.kind == "player"),
      _has_robe(!Kinds::row(look.kind).colour.empty()),
      _shirt(shirt_of(look)),
      _pants(PLAIN_PANTS) {
    set_scale(size);
    upper.set_position({0, HIP_Y, 0});
    turn_head(0, 0);
    const KindRow& row = Kinds::row(look.kind);
    upper.set_turn({stoop, 0, 0});
    // wear() ends by dyeing the clothes, but turns away who has no face, so these are dyed here.
    if (_has_face) {
        wear(look.appearance);
    } else {
        head.set_mesh(PersonShapes::get().plain_head);
        _dye();
    }
    // The hat hangs on the head and turns with it; the prop hangs on the model itself, so it stays
    // put when the hips move.
    if (auto hat = Models::make(row.hat, _shirt)) {
        _hat = &head.add(std::move(hat));
        _hat->set_position({0, HAT_Y - Head::MIDDLE_Y, 0});
    }
    if (auto prop = Models::make(row.holds, _shirt)) {
        _prop = &add(std::move(prop));
        _prop->set_position(PROP_AT);
    }
}

void PersonModel::turn_head(float down, float aside) { head.set_turn({down, aside, 0}); }

void PersonModel::show_only(EntityLook::Part part) {
    for (Node* const hidden : std::initializer_list<Node*>{&leg_left, &leg_right, &skirt, _prop})
        if (hidden) hidden->set_visible(part == EntityLook::WHOLE);
    for (MeshNode* const hidden : {&torso, &arm_left, &arm_right}) hidden->set_visible(part != EntityLook::HEAD);
}

void PersonModel::sit(bool on) {
    if (on == _sits) return;
    _sits = on;
    const PersonShapes& shapes = PersonShapes::get();
    skirt.set_mesh(on ? _cut.lap : _cut.skirt);
    leg_left.set_mesh(on ? shapes.bent_left : shapes.leg_left);
    leg_right.set_mesh(on ? shapes.bent_right : shapes.leg_right);
    _renew_shells();
}

void PersonModel::sleep(bool on) {
    if (on == _sleeps) return;
    _sleeps = on;
    for (MeshNode* const covered : {&skirt, &leg_left, &leg_right, &arm_left, &arm_right}) covered->set_visible(!on);
    // A painted face is put to sleep by a value of its shader; a plain head has no such value and
    // gets another mesh.
    if (_face)
        _face->values.set("asleep", on ? 1 : 0);
    else
        head.set_mesh(on ? PersonShapes::get().sleeping_head : PersonShapes::get().plain_head);
    // Made at the first sleep and kept. _dye() passes over it until then, so a new one needs a
    // round of its own.
    if (on && !_blanket) {
        _blanket = &torso.make<MeshNode>(PersonShapes::get().blanket, Kit::material());
        _blanket->set_name("Blanket");
        _dye();
    }
    if (_blanket) _blanket->set_visible(on);
    _renew_shells();
}

void PersonModel::wear(const Appearance& appearance) {
    if (!_has_face) return;
    const Appearance whole = FaceCatalogue::resolve(appearance, _seed);
    _paint_face(whole);
    // A robe keeps the colour of its kind. With neither a seed nor an appearance there is nothing
    // to choose clothes by, and the colour from shirt_of() stays, such as the green of who is
    // local.
    if (!_has_robe && !(_seed.empty() && appearance.empty())) {
        _shirt = FaceCatalogue::colour_of("shirt", whole.of("shirt"));
        _pants = FaceCatalogue::colour_of("pants", whole.of("pants"));
    }
    _dye();
}

void PersonModel::_paint_face(const Appearance& whole) {
    if (!_face) {
        // One shader is loaded for all; the material is made for each person, as it holds that
        // person's own pictures and blink.
        static const auto shader = Shader::load("shaders/head_face.glsl", Shader::Kind::LIT);
        _face = std::make_shared<ShaderMaterial>(shader);
        _face->values.set("skin_color", SKIN_TONE);
        _face->values.set("blink_at", Random::from_text(_seed).real(0, 10));
        head.set_material(_face);
    }
    for (const std::string_view part : FaceCatalogue::PART_KEYS) {
        const std::string& id = whole.of(part);
        const std::shared_ptr<Texture> picture = FaceCatalogue::texture_for(part, id);
        // A part that loses its picture keeps the old one in its _tex value, so this 0 is what
        // marks it as gone.
        _face->values.set("has_" + std::string(part), picture ? 1 : 0);
        _face->values.set(std::string(part) + "_rect", FaceCatalogue::rect_of(part, id));
        if (picture) _face->values.set(std::string(part) + "_tex", picture);
    }

    const HairShape* const shape = HairShape::of(whole.of("hair"));
    if (shape && !_hair) {
        _hair = &head.make<MeshNode>();
        _hair->set_name("HairCard");
        // A node made after set_fade() has missed its walk, so the alpha is set here.
        _hair->tint.a = 1 - _fade;
    }
    if (_hair) _hair->set_visible(shape != nullptr);
    if (!shape) return;
    const glm::vec4 rect = FaceCatalogue::rect_of("hair", whole.of("hair"));
    _hair->set_mesh(shape->mesh);
    _hair->set_material(shape->material);
    _hair_rim = shape->rim;
    _hair_veil = shape->veil;
    // The rect counts in head diameters, so it is scaled to become a place under the head.
    _hair->set_position(glm::vec3(rect.x, rect.y, 0) * Head::DIAMETER);
    _renew_shells();
}

// Colours go by node, so that all of them can share one material.
void PersonModel::_dye() {
    // The curve lifts small amounts, so that a little mud already shows: 0.25 to the power of 0.55
    // is about 0.47. The legs take that share, torso and skirt 0.35 of it, about 0.16, and the
    // arms none.
    const float mud = std::pow(_mud, MUD_CURVE);
    const auto dye = [this](MeshNode& part, const Colour& colour) { part.tint = colour.with_alpha(1 - _fade); };
    dye(torso, _shirt.mixed(MUD, mud * MUD_ON_TORSO));
    dye(skirt, _shirt.mixed(MUD, mud * MUD_ON_TORSO));
    dye(arm_left, _shirt);
    dye(arm_right, _shirt);
    if (_blanket) dye(*_blanket, _shirt.mixed({1, 0.95f, 0.85f}, 0.3f));
    dye(leg_left, _pants.mixed(MUD, mud));
    dye(leg_right, _pants.mixed(MUD, mud));
}

void PersonModel::set_mud(float amount) {
    amount = std::clamp(amount, 0.0f, 1.0f);
    if (amount == _mud) return;
    _mud = amount;
    _dye();
}

void PersonModel::set_fade(float fade) {
    fade = std::clamp(fade, 0.0f, 1.0f);
    if (fade == _fade) return;
    _fade = fade;
    // Comes before the walk, so that new shells get the same alpha as the body.
    _renew_shells();
    _fade_below(*this);
}

// What copies the meshes follows them.
void PersonModel::_renew_shells() {
    Outline3D::clear(_veils);
    // set_outlined() tells by _outline whether there is an outline and does nothing if there is,
    // so the old shells have to go first.
    if (!_outline.empty()) {
        Outline3D::clear(_outline);
        set_outlined(true);
    }
    // The veil is for what is partly faded: 0.5 gets one, 0 and 1 do without.
    if (_fade <= 0 || _fade >= 1) return;
    _veils = Outline3D::cover(*this, Outline3D::veil());
    _paint_hair_shell(_veils, _hair_veil);
}

void PersonModel::_fade_below(Node& root) const {
    root.walk([this](Node& node) {
        if (auto* const visual = dynamic_cast<Visual*>(&node)) visual->tint.a = 1 - _fade;
        return true;
    });
}

void PersonModel::set_pale(bool on) {
    for (MeshNode* const part : {&torso, &skirt, &arm_left, &arm_right}) part->flash = on ? PALE : PALE.with_alpha(0);
}

void PersonModel::set_outlined(bool on) {
    if (on == !_outline.empty()) return;
    if (!on) return Outline3D::clear(_outline);
    _outline = Outline3D::apply(*this);
    _paint_hair_shell(_outline, _hair_rim);
}

// It leaves the face free.
void PersonModel::_paint_hair_shell(const Outline3D::Shells& shells, const std::shared_ptr<Material>& paint) const {
    // A shell hangs on the node it covers, so its parent tells which ones belong to the hair. The
    // cast relies on these being mesh nodes.
    for (const Handle<Node>& shell : shells)
        if (shell->parent() == _hair) static_cast<MeshNode&>(*shell).set_material(paint);
}

void PersonModel::set_tint(const std::optional<TintLook>& look) {
    if (!_coat.wear(look, size)) return;
    for (MeshNode* const part : {&torso, &skirt, &head, &arm_left, &arm_right, &leg_left, &leg_right})
        _coat.cover(*part);
    // The hair isn't covered by the coat but takes the colour as its tint; without a look it goes
    // back to the default colour, and keeps the fade either way.
    if (_hair) _hair->tint = (look ? look->colour : Colour()).with_alpha(1 - _fade);
}

void PersonModel::take(std::unique_ptr<Node3D> thing, std::string_view kind) {
    if (_carried) _carried->free_now();
    if (!thing) return;
    const HeldThing::Hold hold = HeldThing::hold(*thing, kind, CARRIED_AT, CARRIED_SCALE);
    // CARRIED_AT counts from the feet while upper sits at the hips: a hold at a height of 1
    // becomes 0.3.
    thing->set_position(hold.at - glm::vec3(0, HIP_Y, 0));
    thing->set_yaw(hold.yaw);
    thing->set_scale(hold.scale);
    _carried = upper.add(std::move(thing));
    // The new thing comes with an alpha of its own, which is left alone as long as nothing is
    // faded.
    if (_fade > 0) _fade_below(upper);
}

// Takes the part's bounds under the head as if the head were upright. A hat at 1.8 that reaches
// 0.2 higher gives 2, times the size. The 0 for a missing or hidden part drops out of the maximum
// its callers take.
float PersonModel::_top_of(const Node3D* part) const {
    if (!part || !part->visible()) return 0;
    return (Head::MIDDLE_Y + part->bounds().moved(part->transform()).high.y) * size;
}

float PersonModel::name_height() const {
    float height = NAME_Y * size;
    if (_hair && _hair->visible()) height = std::max(height, _top_of(_hair) + HAIR_CLEAR);
    // The gap over a hat grows with big bodies but doesn't shrink with small ones: at size 0.6 a
    // hat top of 1.2 gives 1.36, which beats the 1.26 from NAME_Y.
    if (_hat) height = std::max(height, _top_of(_hat) + HAT_CLEAR * std::max(size, 1.0f));
    return height;
}

PersonNode::TalkFrame PersonModel::talk_frame() const {
    const float top = std::max({1.84f * size, _top_of(_hair), _top_of(_hat)});
    return {top + 0.1f * size, 0.98f * size, 1.56f * size, 0.12f * size, 1.6f * size};
}
