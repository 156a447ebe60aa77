// Saves line-ups of people and creatures as pictures: who they are, how they move, and how they look from the game's
// own camera.
//   people_shots --to=folder --only=walk --size=1600x900 --body=braids
#include <array>
#include <cmath>
#include <functional>

#include "client/bodies/entity_models.h"
#include "client/bodies/person_node.h"
#include "client/models/face_catalogue.h"
#include "client/rigged/body_set.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/stage/shot_scene.h"
#include "client/world_names.h"
#include "core/arguments.h"
#include "rules/things/kinds.h"
#include "rules/things/rest_rules.h"
#include "rules/wire/content_table.h"
#include "scene/shapes.h"

namespace {

// A meadow in the light of noon.
class Stage {
public:
    explicit Stage(ShotDevice& device) : _scene(device), _world(ShotRigs::world_root(_scene.world)) {
        _world.make<MeshNode>(Shapes::plane({80, 80}), PlainMaterial::lit(hex("6fa04e")));
    }

    EntityNode& put(EntityLook look, const glm::vec2& at, float yaw = 0) {
        look.id = "shot-" + std::to_string(_count++);
        EntityNode& node = _world.add(EntityModels::make(look));
        node.snap_to_cell({0, 0});
        Node3D& place = _world.make<Node3D>();
        place.set_position({at.x, 0, at.y});
        place.set_yaw(yaw);
        node.move_under(place, false);
        return node;
    }
    PersonNode& person(int which, const glm::vec2& at, float yaw = 0, const std::string& kind = "player") {
        EntityLook look;
        look.kind = kind;
        const auto pick = [which](std::string_view group, int step) {
            const auto ids = FaceCatalogue::ids(group);
            return ids[static_cast<std::size_t>(which * step) % ids.size()];
        };
        look.appearance.read(Value::object({{"eyes", pick("eyes", 1)},
                                            {"nose", pick("nose", 2)},
                                            {"mouth", pick("mouth", 1)},
                                            {"hair", pick("hair", 1)},
                                            {"shirt", pick("shirt", 1)},
                                            {"pants", pick("pants", 1)}}));
        look.display_name = kind == "player" ? "Player " + std::to_string(which + 1) : "";
        look.seed = "seed-" + std::to_string(which);
        return static_cast<PersonNode&>(put(look, at, yaw));
    }

    // At once: pictures wait for nobody's bones.
    void change(PersonNode& body, const std::string& form, bool on_wing = false) {
        BodySets::get(Kinds::row(form).body_set);
        body.set_form(form, on_wing);
    }

    void water(const glm::vec2& at, const glm::vec2& size) {
        _world
            .make<MeshNode>(Shapes::plane(size), PlainMaterial::unlit(Colour{0.2f, 0.5f, 0.8f, 0.7f}, Blending::ALPHA))
            .set_position({at.x, 0.25f, at.y});
    }
    void pass(double seconds) { _scene.pass(seconds); }
    Picture shoot(const glm::vec3& looks_at, const glm::vec3& from, float fov, bool with_names = true) {
        Camera& camera = _world.make<Camera>();
        camera.fov = glm::radians(fov);
        camera.near_plane = 0.1f;
        camera.set_position(looks_at + from);
        camera.look_at(looks_at);
        camera.make_current();
        WorldNames::show_on(&camera, with_names);
        return _scene.shoot(ShotScene::FRAME);
    }

private:
    ShotScene _scene;
    Node3D& _world;
    int _count = 0;
};

constexpr glm::vec3 CHASE{0, 9, 7};

struct Shot {
    std::string_view name;
    Picture (*take)(Stage& stage);
};

Picture faces(Stage& stage) {
    for (int i = 0; i < 9; ++i) stage.person(i, {static_cast<float>(i - 4) * 0.8f, 0}, 0);
    stage.pass(1);
    return stage.shoot({0, 1.05f, 0}, {0, 0.35f, 8}, 27);
}

Picture around(Stage& stage) {
    for (int i = 0; i < 8; ++i)
        stage.person(6, {static_cast<float>(i) * 0.9f - 3.15f, 0}, static_cast<float>(i) * 0.785f);
    stage.pass(1);
    return stage.shoot({0, 1.05f, 0}, {0, 0.9f, 8}, 27);
}

// All of it, each from before and from behind.
Picture hair(Stage& stage) {
    constexpr int ROW = 11;
    const int count = static_cast<int>(FaceCatalogue::ids("hair").size());
    for (int i = 0; i < count * 2; ++i) {
        const int which = i / 2, row = which / ROW * 2 + i % 2;
        stage.person(which, {static_cast<float>(which % ROW - ROW / 2) * 0.86f, static_cast<float>(row) * 1.6f - 2.4f},
                     i % 2 ? 2.7f : 0.25f);
    }
    stage.pass(0.05);
    return stage.shoot({0, 1.1f, 0}, {0, 6, 9}, 32, false);
}

// Whoever lives in the villages.
std::vector<std::string> villagers() {
    std::vector<std::string> kinds;
    const Value table = ContentFiles::read("ui/data/kinds.json");
    for (const auto& [kind, row] : table["kinds"].entries())
        if (kind != "player" && EntityModels::is_person(kind)) kinds.push_back(kind);
    return kinds;
}

// As they look at the player while they talk.
Picture busts(Stage& stage, std::size_t from) {
    auto kinds = villagers();
    kinds[0] = "player";
    for (std::size_t i = 0; i < 7 && from + i < kinds.size(); ++i) {
        EntityLook look;
        look.kind = kinds[from + i];
        look.seed = "seed-4";
        look.part = EntityLook::BUST;
        const float aside = static_cast<float>(i) - 3;
        stage.put(look, {aside * 0.9f, 0}, -0.12f * aside);
    }
    return stage.shoot({0, 1.6f, 0}, {0, 0.1f, 6}, 20);
}
Picture portraits(Stage& stage) { return busts(stage, 0); }
Picture more_portraits(Stage& stage) { return busts(stage, 6); }

Picture crowd(Stage& stage) {
    for (int i = 0; i < 27; ++i)
        stage.person(i, {static_cast<float>(i % 9 - 4) * 1.2f, static_cast<float>(i / 9 - 1) * 1.6f},
                     static_cast<float>(i) * 1.1f);
    stage.pass(1);
    return stage.shoot({0, 0, 0}, CHASE, 75);
}

Picture walk(Stage& stage) {
    for (int i = 0; i < 16; ++i) {
        PersonNode& body =
            stage.person(2, {static_cast<float>(i % 8) * 0.95f - 3.3f, i < 8 ? -0.7f : 0.9f}, i < 8 ? 1.57f : 0.5f);
        body.set_treadmill(true);
        stage.pass(0.0785);
    }
    return stage.shoot({0, 0.9f, 0}, {0, 1.8f, 8}, 30);
}

Picture run(Stage& stage) {
    for (int i = 0; i < 8; ++i) {
        PersonNode& body = stage.person(0, {static_cast<float>(i) * 1.0f - 3.5f, 0}, 1.3f);
        body.set_running(true);
        body.set_treadmill(true);
        stage.pass(0.056);
    }
    stage.pass(0.5);
    return stage.shoot({0, 1, 0}, {0, 1, 8}, 27);
}

Picture poses(Stage& stage) {
    const auto at = [](int i) { return glm::vec2(static_cast<float>(i) * 1.15f - 4, 0); };
    PersonNode& sitter = stage.person(1, at(0), 0.4f);
    sitter.set_pose("seated", {0, 0.45f, 0}, 0);
    stage.person(2, at(1) + glm::vec2(0, -1), 0).set_pose("asleep", {0, 0.1f, -0.6f}, 0);
    PersonNode& muddy = stage.person(3, at(2));
    muddy.set_mud(1);
    PersonNode& faded = stage.person(4, at(3));
    faded.set_fade(0.6f);
    PersonNode& chosen = stage.person(5, at(4));
    chosen.set_outlined(true);
    PersonNode& tinted = stage.person(6, at(5));
    tinted.set_tint(TintLook{hex("8fd84a"), hex("2c4a14"), 2, 1});
    PersonNode& burning = stage.person(7, at(6));
    burning.set_burning(true);
    PersonNode& hurt = stage.person(8, at(7));
    stage.pass(2);
    PersonNode& jumper = stage.person(0, {-3, 1.2f}, 1.2f);
    jumper.set_target_cell({1, 0});
    jumper.jump();
    PersonNode& striker = stage.person(1, {1, 1.2f}, 0.6f);
    striker.attack({0, 0, 1});
    striker.set_tag("it");
    PersonNode& player = stage.person(2, {2.2f, 1.2f}, 0);
    player.set_tag("playing");
    player.set_villager(true);
    stage.pass(0.18);
    hurt.set_health(7, 20);
    hurt.flash();
    stage.pass(0.03);
    return stage.shoot({0, 0.9f, 0.3f}, {0, 2.6f, 8.5f}, 33);
}

Picture swim(Stage& stage) {
    stage.water({0, 0}, {12, 6});
    for (int i = 0; i < 6; ++i) {
        PersonNode& body = stage.person(i, {static_cast<float>(i) * 1.6f - 4, 0}, 1.2f);
        body.set_swimming(true, SwimLook::SURFACE, i == 5 ? SwimLook::GO_IN : SwimLook::AT_ONCE);
        if (i < 4) body.set_target_cell({0, 3});
        stage.pass(0.15);
    }
    return stage.shoot({0, 0.4f, 0.3f}, {0, 3, 8}, 33);
}

Picture line_up(Stage& stage, float yaw) {
    const auto kinds = villagers();
    for (int i = 0; i < static_cast<int>(kinds.size()); ++i)
        stage.person(i, {static_cast<float>(i % 7) * 1.3f - 3.9f, i < 7 ? -3.0f : 0.6f}, yaw,
                     kinds[static_cast<std::size_t>(i)]);
    stage.pass(1);
    return stage.shoot({0, 1.15f, -0.8f}, {0, 5, 12}, 25, false);
}
Picture others(Stage& stage) { return line_up(stage, 0.3f); }
Picture others_behind(Stage& stage) { return line_up(stage, 2.75f); }

Picture afar(Stage& stage) {
    auto kinds = villagers();
    kinds.resize(15, "player");
    for (int i = 0; i < 30; ++i)
        stage.person(i, {static_cast<float>(i % 10) * 1.3f - 5.8f, static_cast<float>(i / 10) * 2.0f - 2.4f},
                     i < 15 ? 0.3f : 2.9f, kinds[static_cast<std::size_t>(i % 15)]);
    stage.pass(1);
    return stage.shoot({0, 0, 0}, CHASE, 75);
}

EntityNode& creature(Stage& stage, const char* kind, const glm::vec2& at, float yaw, bool familiar = false) {
    EntityLook look;
    look.kind = kind;
    look.familiar = familiar;
    return stage.put(look, at, yaw);
}

Picture creatures(Stage& stage) {
    const char* const kinds[] = {"frog",         "glombi",        "mud-monster", "cat",         "ram",
                                 "fire-hound",   "pigeon",        "bat",         "fire-lizard", "sand-lizard",
                                 "frill-lizard", "little-dragon", "narwhal"};
    for (int i = 0; i < 13; ++i)
        creature(stage, kinds[i], {static_cast<float>(i % 7) * 1.1f - (i < 7 ? 3.3f : 2.75f), i < 7 ? -0.6f : 1.1f},
                 0.5f);
    stage.pass(0.7);
    return stage.shoot({0, 0.5f, 0.3f}, {0, 2.6f, 6.5f}, 32);
}

// Those with clips of their own, a moment earlier in each column: on their way, and, in the last rows, as they strike.
Picture animals(Stage& stage) {
    const char* const kinds[] = {"pigeon", "cat", "ram", "little-dragon", "ram", "little-dragon"};
    constexpr int ROWS = 6, COLUMNS = 9;
    constexpr float APART_SECONDS = 0.067f, PACE = 4.6f, YAW = 1.1f;
    for (int i = 0; i < COLUMNS; ++i) {
        for (int row = 0; row < ROWS; ++row) {
            const bool strikes = row >= 4;
            const float back = strikes ? 0 : static_cast<float>(COLUMNS - i) * APART_SECONDS * PACE;
            const glm::vec2 at(static_cast<float>(i) * 1.3f - 5.2f, static_cast<float>(row) * 1.25f - 3.4f);
            EntityLook look;
            look.kind = kinds[row];
            look.familiar = true;
            look.show_health_bar = false;
            EntityNode& body = stage.put(look, at - back * glm::vec2(std::sin(YAW), std::cos(YAW)), YAW);
            if (strikes)
                body.offers<Strikes>()->attack();
            else
                body.set_target_cell({0, 5});
        }
        stage.pass(APART_SECONDS);
    }
    return stage.shoot({0, 0.3f, 0}, {0, 6, 12}, 34);
}

Picture giants(Stage& stage) {
    creature(stage, "stone-golem", {-5.6f, 0}, 0.3f);
    creature(stage, "earth-dragon", {-3.2f, -1}, 0.5f);
    creature(stage, "fire-dragon", {5, -3}, -0.7f);
    creature(stage, "wind-dragon", {0.6f, -4.5f}, 0.2f);
    creature(stage, "water-dragon", {3.4f, 0.8f}, -0.3f, true);
    creature(stage, "fire-hound", {-0.9f, 1.6f}, 0.6f);
    stage.person(2, {1.2f, 1.2f});
    stage.pass(0.4);
    return stage.shoot({0, 1.3f, 0}, {0, 3, 9.5f}, 44);
}

// --- In other shapes ---

constexpr const char* FORMS[] = {"cat",           "ram",          "fire-hound",  "pigeon",      "bat",
                                 "little-dragon", "frog",         "mud-monster", "glombi",      "fire-lizard",
                                 "sand-lizard",   "frill-lizard", "stone-golem", "earth-dragon"};
constexpr int FORM_COUNT = 14;

PersonNode& shaped(Stage& stage, int form, int player, const glm::vec2& at, float yaw) {
    PersonNode& body = stage.person(player, at, yaw);
    stage.change(body, FORMS[form]);
    return body;
}

// Each by two players, from before and from behind.
Picture forms(Stage& stage) {
    for (int i = 0; i < FORM_COUNT * 4; ++i) {
        const int form = i / 4, row = form / 7;
        const float x = static_cast<float>(form % 7) * 2.1f - 6.9f + static_cast<float>(i % 2) * 1.05f;
        const float z = static_cast<float>(row) * 4 - 3 + static_cast<float>(i / 2 % 2) * 1.6f;
        shaped(stage, form, i % 2 ? 5 : 2, {x, z}, i / 2 % 2 ? 2.7f : 0.4f);
    }
    stage.pass(0.6);
    return stage.shoot({-0.4f, 0.3f, 0}, {0, 8, 12}, 29, false);
}

Picture forms_afar(Stage& stage) {
    for (int i = 0; i < FORM_COUNT * 2; ++i)
        shaped(stage, i / 2, i % 2 ? 8 : 3,
               {static_cast<float>(i % 7) * 1.5f - 4.5f, static_cast<float>(i / 7) * 1.6f - 3},
               static_cast<float>(i) * 0.9f);
    stage.pass(0.6);
    return stage.shoot({0, 0, 0}, CHASE, 75);
}

// On their way as players' shapes, a moment later in each column. The last ones run.
constexpr std::array<const char*, 6> LARGE = {"fire-dragon", "earth-dragon", "water-dragon",
                                              "fire-hound",  "ram",          "cat"};
constexpr std::array<const char*, 6> SMALL = {"little-dragon", "bat", "pigeon", "frog", "frill-lizard", "mud-monster"};
Picture strides(Stage& stage, const std::array<const char*, 6>& shapes, float yaw) {
    constexpr int ROWS = 6, COLUMNS = 10, WALKERS = 6, MOMENTS = 24;
    constexpr float MOMENT = 0.05f;
    struct Walker {
        PersonNode* body;
        int sets_out;
        float step;
    };
    std::vector<Walker> all;
    for (int i = 0; i < ROWS * COLUMNS; ++i) {
        const int column = i % COLUMNS, sets_out = WALKERS - column % WALKERS;
        const float step = MOMENT * (column < WALKERS ? 5.0f : 8.0f);
        const glm::vec2 place(static_cast<float>(column) * 1.7f - 7.6f, static_cast<float>(i / COLUMNS) * 1.9f - 5);
        const float before = step * static_cast<float>(MOMENTS - sets_out);
        PersonNode& body = stage.person(i / COLUMNS, place - before * glm::vec2(std::sin(yaw), std::cos(yaw)), yaw);
        stage.change(body, shapes[static_cast<std::size_t>(i / COLUMNS)]);
        body.set_running(column >= WALKERS);
        all.push_back({&body, sets_out, step});
    }
    for (int moment = 0; moment < MOMENTS; ++moment) {
        for (const Walker& one : all)
            if (moment >= one.sets_out)
                one.body->walk_to({0, 0, one.step * static_cast<float>(moment - one.sets_out + 1)});
        stage.pass(MOMENT);
    }
    return stage.shoot({0, 0.3f, 0}, {0, 9, 14}, 36, false);
}
Picture strides_aside(Stage& stage) { return strides(stage, LARGE, 1.57f); }
Picture strides_ahead(Stage& stage) { return strides(stage, LARGE, 0.4f); }
Picture strides_away(Stage& stage) { return strides(stage, LARGE, 2.8f); }
Picture small_strides_aside(Stage& stage) { return strides(stage, SMALL, 1.57f); }
Picture small_strides_ahead(Stage& stage) { return strides(stage, SMALL, 0.4f); }

// What befalls them: a row for each, and a column for each shape.
Picture forms_living(Stage& stage) {
    enum { CARRIES, LIES, SWIMS, WALKS, STRIKES, BURNS };
    for (int i = 0; i < FORM_COUNT * 6; ++i) {
        const int row = i / FORM_COUNT, form = i % FORM_COUNT;
        const glm::vec2 at(static_cast<float>(form) * 1.25f - 8, static_cast<float>(row) * 1.9f - 5);
        if (row == SWIMS && form == 0) stage.water({0, at.y}, {18, 1.8f});
        PersonNode& body = shaped(stage, form, form, at, 1.2f);
        if (row == CARRIES) body.set_carrying("chest");
        if (row == LIES) body.lie_down();
        if (row == SWIMS) body.set_swimming(true, SwimLook::SURFACE, SwimLook::AT_ONCE);
        if (row == WALKS) body.set_target_cell({0, 3});
        if (row == STRIKES) body.after(0.6, [&body] { body.attack({0, 0, 1}); });
        if (row == BURNS) body.set_burning(true);
    }
    stage.pass(0.75);
    return stage.shoot({0, 0.2f, 0}, {0, 9, 12.5f}, 38, false);
}

// From the leap into death and up again, a moment later in each column. The last ones step away as they rise.
Picture fall(Stage& stage) {
    constexpr int MOMENTS = 20;
    constexpr double MOMENT = 0.1;
    const char* const shapes[] = {"", "ram", "pigeon", "fire-hound", "fire-dragon", "little-dragon"};
    constexpr int ROWS = 6;
    for (int i = MOMENTS; i-- > 0;) {
        for (int row = 0; row < ROWS; ++row) {
            PersonNode& body =
                stage.person(row, {static_cast<float>(i) * 0.95f - 9, static_cast<float>(row) * 1.9f - 5.4f}, 0);
            stage.change(body, shapes[row], row == 2);
            body.set_target_cell({0, 1});
            if (row != 2) body.jump();
            body.after(0.25, [&body] { body.lie_down(); });
            body.after(1, [&body] { body.get_up(); });
            body.after(1.4, [&body] { body.set_target_cell({0, 2}); });
        }
        stage.pass(MOMENT);
    }
    return stage.shoot({0.3f, 0.6f, 0.6f}, {0, 9, 14}, 36, false);
}

// --- What people do: a row for each deed, and a moment later in each column ---

struct Deed {
    std::string_view name;
    double moment;  // seconds between two columns
    std::function<void(PersonNode&)> begin;
};
const Deed DEEDS[] = {
    {"stand", 0.5, [](PersonNode&) {}},
    {"walk", 0.072, [](PersonNode& body) { body.set_treadmill(true); }},
    {"run", 0.05, [](PersonNode& body) { body.set_running(true), body.set_treadmill(true); }},
    {"jump", 0.05, [](PersonNode& body) { body.jump(); }},
    {"cast", 0.05, [](PersonNode& body) { body.attack(); }},
    {"carry", 0.072, [](PersonNode& body) { body.set_carrying("chest"), body.set_treadmill(true); }},
    {"sit", 0.5, [](PersonNode& body) { body.set_pose("seated", {0, 0.45f, 0}, 0, true); }},
    {"sleep", 0.12, [](PersonNode& body) { body.set_pose("asleep", {0, 0.37f, -0.8f}, 0); }},
    {"fall", 0.1, [](PersonNode& body) { body.lie_down(); }},
    {"rise", 0.1, [](PersonNode& body) { body.lie_down(true), body.get_up(); }},
    {"crawl", 0.16, [](PersonNode& body) { body.offers<Emerges>()->emerge_from({0, 0, -0.8f}); }},
    {"swim", 0.18,
     [](PersonNode& body) {
         body.set_swimming(true, SwimLook::SURFACE, SwimLook::AT_ONCE);
         body.set_treadmill(true);
     }},
};
constexpr int MOMENTS = 10;

// From so high over them.
Picture deeds(Stage& stage, float yaw, float steep) {
    constexpr double WHOLE = 6;
    const int rows = static_cast<int>(std::size(DEEDS));
    for (int row = 0; row < rows; ++row) {
        const float z = (static_cast<float>(row) - static_cast<float>(rows) / 2) * 2.7f;
        if (DEEDS[row].name == "swim") stage.water({0, z}, {17, 2.4f});
        for (int i = 0; i < MOMENTS; ++i) {
            PersonNode& body = stage.person(row, {static_cast<float>(i) * 1.6f - 7.2f, z}, yaw);
            body.after(WHOLE - DEEDS[row].moment * (i + 1), [&body, &deed = DEEDS[row]] { deed.begin(body); });
        }
    }
    stage.pass(WHOLE);
    return stage.shoot({0, 0.5f, 0}, glm::vec3(0, std::sin(steep), std::cos(steep)) * 70.0f, 20, false);
}
Picture deeds_ahead(Stage& stage) { return deeds(stage, 0.5f, 0.75f); }
Picture deeds_behind(Stage& stage) { return deeds(stage, 2.6f, 0.75f); }

// In what they sit and sleep in.
Picture rests(Stage& stage) {
    const char* const kinds[] = {"kitchen-chair", "lounge-chair", "bed"};
    for (int i = 0; i < 18; ++i) {
        const std::string kind = kinds[i % 9 / 3];
        const glm::vec2 at(static_cast<float>(i % 9) * 1.8f - 7.2f, i < 9 ? -1.6f : 2);
        const float yaw = i < 9 ? 0.5f : 2.4f;
        EntityLook look;
        look.kind = kind;
        stage.put(look, at, yaw);
        const auto [x, height, z] = RestRules::seat_offset(kind, Way::SOUTH);
        const glm::vec3 seat(x, height, z);
        stage.person(i, at, yaw).set_pose(Kinds::row(kind).rest, seat, 0, true);
    }
    stage.pass(1);
    return stage.shoot({0, 0.4f, 0}, {0, 9, 14}, 31, false);
}

Picture loads(Stage& stage) {
    const char* const things[] = {"chest", "cauldron",      "bed",  "rug-rose-prayer",
                                  "frog",  "kitchen-chair", "lamp", "table"};
    for (int i = 0; i < 16; ++i)
        stage.person(i % 8, {static_cast<float>(i % 8) * 1.7f - 6, i < 8 ? -1.2f : 1.8f}, i < 8 ? 0.4f : 1.4f)
            .set_carrying(things[i % 8]);
    stage.pass(1);
    return stage.shoot({0, 0.9f, 0}, {0, 5, 13}, 27, false);
}

// One player's story, row by row: another character with a chest in the arms, a ram, the lake, and a leap into death.
Picture story(Stage& stage) {
    constexpr int COLUMNS = 12, COUNT = 5 * COLUMNS;
    constexpr double MOMENT = 0.15, WHOLE = COUNT * MOMENT;
    Appearance other;
    other.read(Value::object({{"character", "foxglove"}, {"shirt", "sky"}, {"pants", "navy"}}));
    const struct {
        double at;
        std::function<void(PersonNode&)> happens;
    } acts[] = {
        {0.3, [&other](PersonNode& body) { body.set_appearance(other); }},
        {0.9, [](PersonNode& body) { body.set_carrying(""); }},
        {1.2, [](PersonNode& body) { body.set_form("ram", false); }},
        {1.5, [](PersonNode& body) { body.set_target_cell({0, 1}); }},
        {1.8, [](PersonNode& body) { body.set_swimming(true); }},
        {2.1, [](PersonNode& body) { body.set_target_cell({0, 0}); }},
        {3.0, [](PersonNode& body) { body.set_swimming(false), body.set_target_cell({0, 1}); }},
        {3.6, [](PersonNode& body) { body.set_form("", false); }},
        {4.2, [](PersonNode& body) { body.set_target_cell({0, 0}), body.jump(); }},
        {4.45, [](PersonNode& body) { body.lie_down(); }},
        {6, [](PersonNode& body) { body.get_up(); }},
        {7.2, [](PersonNode& body) { body.set_running(true), body.set_target_cell({0, 3}); }},
    };
    for (int i = 0; i < COUNT; ++i) {
        PersonNode& body = stage.person(
            3, {static_cast<float>(i % COLUMNS) * 1.6f - 8.8f, static_cast<float>(i / COLUMNS) * 3.2f - 7}, 1.2f);
        body.set_carrying("chest");
        for (const auto& act : acts) body.after(1 + WHOLE - i * MOMENT + act.at, [&body, &act] { act.happens(body); });
    }
    stage.pass(1 + WHOLE);
    return stage.shoot({0, 0.2f, 0}, {0, 14, 18}, 36, false);
}

constexpr Shot SHOTS[] = {{"deeds", deeds_ahead},
                          {"deeds_behind", deeds_behind},
                          {"rests", rests},
                          {"loads", loads},
                          {"story", story},
                          {"creatures", creatures},
                          {"animals", animals},
                          {"giants", giants},
                          {"faces", faces},
                          {"around", around},
                          {"hair", hair},
                          {"portraits", portraits},
                          {"more_portraits", more_portraits},
                          {"crowd", crowd},
                          {"walk", walk},
                          {"run", run},
                          {"poses", poses},
                          {"swim", swim},
                          {"others", others},
                          {"others_behind", others_behind},
                          {"afar", afar},
                          {"forms", forms},
                          {"forms_afar", forms_afar},
                          {"forms_living", forms_living},
                          {"strides_aside", strides_aside},
                          {"strides_ahead", strides_ahead},
                          {"strides_away", strides_away},
                          {"small_strides_aside", small_strides_aside},
                          {"small_strides_ahead", small_strides_ahead},
                          {"fall", fall}};

// The faces' table, in which every character has that body.
Value everybody_in(const std::string& set) {
    Value table = ContentFiles::read("ui/data/faces.json");
    for (Value& character : table.entries().find("characters")->items()) character.set("set", set);
    return table;
}

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    std::optional<FaceCatalogue::Instead> dressed;
    if (const std::string set = arguments.get("body", ""); !set.empty()) dressed.emplace(everybody_in(set));
    const std::string folder = ShotRun::folder("--to", arguments.get("to"));
    const auto size = ShotRun::wholes("--size", Text::replace(arguments.get("size", "1600x900"), "x", ","), 2, 2);
    ShotDevice device(size[0], size[1]);
    const std::string only = arguments.get("only");
    bool is_known = only.empty();
    for (const Shot& shot : SHOTS) {
        if (!only.empty() && only != shot.name) continue;
        is_known = true;
        Stage stage(device);
        const std::string file = folder + "/" + std::string(shot.name) + ".png";
        ShotRun::save(file, shot.take(stage));
        Log::line("%s: %d calls for %d things", file, device.renderer.counts().draw_calls,
                  device.renderer.counts().visuals);
    }
    if (!is_known) ShotRun::give_up("there is no shot %s", only);
    return 0;
}
