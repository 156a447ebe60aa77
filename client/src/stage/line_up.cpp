/*
 * Builds a small scene with a lawn, puts bodies on it at free positions and photographs them.
 * Callers of LineUp add bodies, may change their form or let time pass, and then shoot, which sets
 * up a new camera for each picture. line_ups wraps a list of such scenes into one set, with a
 * fresh LineUp for each picture, so nothing carries over from one to the next. While that set
 * runs, the table of faces may be replaced so that all characters share one body.
 */
#include "line_up.h"

#include "client/bodies/entity_models.h"
#include "client/control/chase_camera.h"
#include "client/models/face_catalogue.h"
#include "client/rigged/body_set.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/world_look.h"
#include "client/world_names.h"
#include "core/arguments.h"
#include "rules/things/kinds.h"
#include "rules/wire/content_table.h"
#include "scene/shapes.h"

namespace {

// The faces' table, in which every character has that body.
Value everybody_in(const std::string& set) {
    // The table must have "characters", since the result of find is used without a check.
    Value table = ContentFiles::read("ui/data/faces.json");
    for (Value& character : table.entries().find("characters")->items()) character.set("set", set);
    return table;
}

}  // namespace

// _lawn refers into the world of _scene, so _scene has to stay declared before it in the class.
LineUp::LineUp(ShotDevice& device) : _scene(device), _lawn(ShotRigs::world_root(_scene.world)) {
    _lawn.make<MeshNode>(Shapes::plane({80, 80}), PlainMaterial::lit(hex("6fa04e")));
}

// Entities are placed by whole cells, so the node is snapped to cell 0,0 and then hung under a
// plain node that carries the real position and yaw. That is how a body can stand between cells.
// Any id in look is replaced by a running one, which keeps ids distinct within a line-up.
EntityNode& LineUp::put(EntityLook look, const glm::vec2& at, float yaw) {
    look.id = Text::format("shot-%d", _count++);
    EntityNode& node = _lawn.add(EntityModels::make(look));
    node.snap_to_cell({0, 0});
    Node3D& place = _lawn.make<Node3D>();
    place.set_position({at.x, 0, at.y});
    place.set_yaw(yaw);
    node.move_under(place, false);
    return node;
}

PersonNode& LineUp::person(int which, const glm::vec2& at, float yaw, const std::string& kind) {
    // Wraps around the ids of a group, which must not be empty. For which 5 and four ids it takes
    // index 1, and with step 2 index 10 % 4 = 2, so noses run through their list at another pace
    // than eyes and faces repeat less soon.
    const auto pick = [which](std::string_view group, int step = 1) {
        const auto ids = FaceCatalogue::ids(group);
        return ids[static_cast<std::size_t>(which * step) % ids.size()];
    };
    EntityLook look;
    look.kind = kind;
    look.appearance.read(Value::object({{"eyes", pick("eyes")},
                                        {"nose", pick("nose", 2)},
                                        {"mouth", pick("mouth")},
                                        {"hair", pick("hair")},
                                        {"shirt", pick("shirt")},
                                        {"pants", pick("pants")}}));
    if (kind == "player") look.display_name = Text::format("Player %d", which + 1);
    look.seed = Text::format("seed-%d", which);
    // A kind whose node is not a PersonNode makes this cast throw std::bad_cast.
    return dynamic_cast<PersonNode&>(put(std::move(look), at, yaw));
}

EntityNode& LineUp::creature(const char* kind, const glm::vec2& at, float yaw, bool familiar) {
    EntityLook look;
    look.kind = kind;
    look.familiar = familiar;
    return put(std::move(look), at, yaw);
}

void LineUp::change(PersonNode& body, const std::string& form, bool on_wing) {
    // The result is not needed: the form's body set is asked for here so that this happens before
    // set_form.
    BodySets::get(Kinds::row(form).body_set);
    body.set_form(form, on_wing);
}

void LineUp::water(const glm::vec2& at, const glm::vec2& size) {
    _lawn.make<MeshNode>(Shapes::plane(size), PlainMaterial::unlit(Colour{0.2f, 0.5f, 0.8f, 0.7f}, Blending::ALPHA))
        .set_position({at.x, 0.25f, at.y});
}

Picture LineUp::shoot(const glm::vec3& looks_at, const glm::vec3& from, float fov, bool with_names) {
    // from is an offset from looks_at, not a position, and fov is in degrees.
    Camera& camera = _lawn.make<Camera>();
    camera.fov = glm::radians(fov);
    camera.near_plane = 0.1f;
    camera.set_position(looks_at + from);
    camera.look_at(looks_at);
    camera.make_current();
    WorldNames::show_on(&camera, with_names);
    return _scene.shoot(ShotScene::FRAME);
}

Picture LineUp::shoot_as_played() {
    const Picture seen = shoot(glm::vec3(0), ChaseCamera::OFFSET, WorldLook::FOV_DEG);
    // Keeps the middle half of each side: 1280 by 720 would become 640 by 360, cut from 320,180.
    return seen.part({seen.width() / 4, seen.height() / 4, seen.width() / 2, seen.height() / 2});
}

std::function<void(WorldShots&)> line_ups(std::vector<TakenLineUp> all) {
    return [all = std::move(all)](WorldShots& shots) {
        // Declared outside the if so that the replaced table lasts until the final picture is
        // taken.
        std::optional<FaceCatalogue::Instead> dressed;  // all players in one body, to judge that
        if (const std::string set = environment("TEV_SHOTS_BODY"); !set.empty()) {
            if (!BodySets::available(set)) ShotRun::give_up("TEV_SHOTS_BODY: there is no body \"%s\"", set);
            dressed.emplace(everybody_in(set));
        }
        for (const TakenLineUp& one : all)
            shots.take(one.name, [&] {
                LineUp line(shots.device);
                return one.take(line);
            });
    };
}
