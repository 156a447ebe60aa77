// Pictures of people: who they are, how they move, and what befalls them.
#include <array>
#include <cmath>

#include "client/bodies/entity_models.h"
#include "client/models/face_catalogue.h"
#include "client/stage/lookdev_corner.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "core/text.h"
#include "line_up.h"
#include "rules/bodies/rest_rules.h"
#include "rules/things/kinds.h"
#include "rules/wire/content_table.h"

namespace {

using Shots = WorldShots&;

// --- Side by side ---

Picture faces(LineUp& line) {
    // i - 4 centres the nine on 0, from x -3.2 to 3.2.
    for (int i = 0; i < 9; ++i) line.person(i, {static_cast<float>(i - 4) * 0.8f, 0}, 0);
    line.pass(1);
    return line.shoot({0, 1.05f, 0}, {0, 0.35f, 8}, 31);
}

// One person from all sides. The yaw grows by 0.785, an eighth of a turn, so the last of the eight
// stands at 5.495 and a ninth would repeat the first. The row is 7 * 0.9 = 6.3 long, and taking
// off half of that centres it.
Picture around(LineUp& line) {
    for (int i = 0; i < 8; ++i)
        line.person(6, {static_cast<float>(i) * 0.9f - 3.15f, 0}, static_cast<float>(i) * 0.785f);
    line.pass(1);
    return line.shoot({0, 1.05f, 0}, {0, 0.9f, 8}, 31);
}

// All of it, each from before and from behind.
Picture hair(LineUp& line) {
    constexpr int ROW = 11;
    const int count = static_cast<int>(FaceCatalogue::ids("hair").size());
    for (int i = 0; i < count * 2; ++i) {
        // Two places for each style, one behind the other: i 0 and 1 are style 0 in rows 0 and 1,
        // i 22 and 23 are style 11 in rows 2 and 3. Even and odd i differ in yaw, so both sides of
        // a style share a column. The -2.4 below centres four rows, which is room for 22 styles.
        const int which = i / 2, row = which / ROW * 2 + i % 2;
        line.person(which, {static_cast<float>(which % ROW - ROW / 2) * 0.86f, static_cast<float>(row) * 1.6f - 2.4f},
                    i % 2 ? 2.7f : 0.25f);
    }
    line.pass(0.05);
    return line.shoot({0, 1.1f, 0}, {0, 6, 9}, 32, false);
}

// Whoever lives in the villages.
std::vector<std::string> talkers() {
    std::vector<std::string> kinds;
    const Value table = ContentFiles::read("ui/data/kinds.json");
    // Pictures below place people by their index in this list, so a new kind in the table moves
    // those after it along. The player is left out here; busts() and afar() put it in themselves.
    for (const auto& [kind, row] : table["kinds"].entries())
        if (kind != "player" && EntityModels::is_person(kind)) kinds.push_back(kind);
    return kinds;
}

// As they look at the player while they talk.
Picture busts(LineUp& line, std::size_t from) {
    auto kinds = talkers();
    // The player takes the first place, so the list must not be empty. Overwriting keeps its
    // length, and both pictures cut from the same list: from 0 shows 0 to 6, from 6 shows 6 to 12,
    // with number 6 in both.
    kinds[0] = "player";
    for (std::size_t i = 0; i < 7 && from + i < kinds.size(); ++i) {
        EntityLook look;
        look.kind = kinds[from + i];
        look.seed = "seed-4";
        look.part = EntityLook::BUST;
        // Places from the middle of seven, -3 to 3. The yaw has the opposite sign, which turns the
        // outer ones inward: at -3 the bust stands at x -2.7 with yaw 0.36.
        const float aside = static_cast<float>(i) - 3;
        line.put(look, {aside * 0.9f, 0}, -0.12f * aside);
    }
    return line.shoot({0, 1.6f, 0}, {0, 0.1f, 6}, 20);
}
Picture portraits(LineUp& line) { return busts(line, 0); }
Picture more_portraits(LineUp& line) { return busts(line, 6); }

Picture crowd(LineUp& line) {
    // Three rows of nine, centred both ways. Neighbours in a row differ by 1.1 in yaw, about 63
    // degrees.
    for (int i = 0; i < 27; ++i)
        line.person(i, {static_cast<float>(i % 9 - 4) * 1.2f, static_cast<float>(i / 9 - 1) * 1.6f},
                    static_cast<float>(i) * 1.1f);
    line.pass(1);
    return line.shoot_as_played();
}

Picture walkers(LineUp& line) {
    // pass() moves on whoever has been placed so far, which spreads one walk over sixteen places:
    // at the shot the first has walked for 16 * 0.0785 = 1.256 seconds, the last for 0.0785.
    // Outside the loop it would give them all the same moment. The second eight stand nearer the
    // camera and carry the times on.
    for (int i = 0; i < 16; ++i) {
        PersonNode& body =
            line.person(2, {static_cast<float>(i % 8) * 0.95f - 3.3f, i < 8 ? -0.7f : 0.9f}, i < 8 ? 1.57f : 0.5f);
        body.set_treadmill(true);
        line.pass(0.0785);
    }
    return line.shoot({0, 0.9f, 0}, {0, 1.8f, 8}, 30);
}

Picture runners(LineUp& line) {
    for (int i = 0; i < 8; ++i) {
        PersonNode& body = line.person(0, {static_cast<float>(i) * 1.0f - 3.5f, 0}, 1.3f);
        body.set_running(true);
        body.set_treadmill(true);
        line.pass(0.056);
    }
    // Added to everybody's own time, so that even the last to come has run for 0.556 seconds; the
    // first has 0.948.
    line.pass(0.5);
    return line.shoot({0, 1, 0}, {0, 1, 8}, 27);
}

// As others are seen over a line on which every fifth step is told late, a moment later in each column.
Picture latecomers(LineUp& line) {
    constexpr int ROWS = 3, COLUMNS = 14, STEPS = 14;
    constexpr double MOMENT = 0.05, STEP = 0.2, BEFORE = 2.2;
    constexpr float YAW = 1.2f;
    for (int i = 0; i < ROWS * COLUMNS; ++i) {
        const int row = i / COLUMNS, column = i % COLUMNS;
        // Column 0 walks for 1.5 seconds before the picture, column 13 for 2.15, so neighbours are
        // 0.05 seconds apart.
        const double walks_for = BEFORE - MOMENT * (COLUMNS - column);
        // Cells gone by then at one a STEP, with one step taken off: (1.5 - 0.2) / 0.2 = 6.5 in
        // column 0. Starting that far back along its yaw brings a walker up to its own column for
        // the picture.
        const auto back = static_cast<float>((walks_for - STEP) / STEP);
        const glm::vec2 at(static_cast<float>(column) * 1.1f - 7, static_cast<float>(row) * 2.2f - 2);
        PersonNode& body = line.person(row, at - back * glm::vec2(std::sin(YAW), std::cos(YAW)), YAW);
        body.set_following(true);
        // Step n is due n * 0.2 seconds after setting out, but steps 4 and 9 come one STEP late,
        // together with the step after them: step 4 at 1.0 instead of 0.8, just as step 5. Steps
        // due after BEFORE lie beyond the picture.
        for (int step = 0; step < STEPS; ++step)
            body.after(BEFORE - walks_for + STEP * (step + (step % 5 == 4 ? 1 : 0)),
                       [&body, step] { body.set_target_cell({0, step + 1}); });
    }
    line.pass(BEFORE);
    return line.shoot({0, 0.8f, 0.3f}, {0, 7, 14}, 32, false);
}

// The three calls of pass() decide what is seen. Those placed first get 2 seconds to settle into
// pose, mud, tint or fire. The jumper, the striker and the tagged player come after that and are
// caught 0.21 seconds in. The hurt one stands there from early on but loses health just before the
// last pass, so its flash is 0.03 seconds old. A line moved across a pass changes its age in the
// picture.
Picture poses(LineUp& line) {
    const auto at = [](int i) { return glm::vec2(static_cast<float>(i) * 1.15f - 4, 0); };
    PersonNode& sitter = line.person(1, at(0), 0.4f);
    sitter.set_pose("seated", {0, 0.45f, 0}, 0);
    line.person(2, at(1) + glm::vec2(0, -1), 0).set_pose("asleep", {0, 0.1f, -0.6f}, 0);
    PersonNode& muddy = line.person(3, at(2));
    muddy.set_mud(1);
    PersonNode& faded = line.person(4, at(3));
    faded.set_fade(0.6f);
    PersonNode& chosen = line.person(5, at(4));
    chosen.set_outlined(true);
    PersonNode& tinted = line.person(6, at(5));
    tinted.set_tint(TintLook{hex("8fd84a"), hex("2c4a14"), 2, 1});
    PersonNode& burning = line.person(7, at(6));
    burning.set_burning(true);
    PersonNode& hurt = line.person(8, at(7));
    line.pass(2);
    PersonNode& jumper = line.person(0, {-3, 1.2f}, 1.2f);
    jumper.set_target_cell({1, 0});
    jumper.jump();
    PersonNode& striker = line.person(1, {1, 1.2f}, 0.6f);
    striker.attack({0, 0, 1});
    striker.set_tag("it");
    PersonNode& player = line.person(2, {2.2f, 1.2f}, 0);
    player.set_tag("playing");
    player.set_villager(true);
    line.pass(0.18);
    hurt.set_health(7, 20);
    hurt.flash();
    line.pass(0.03);
    return line.shoot({0, 0.9f, 0.3f}, {0, 2.6f, 8.5f}, 33);
}

Picture swimmers(LineUp& line) {
    line.water({0, 0}, {12, 6});
    for (int i = 0; i < 6; ++i) {
        PersonNode& body = line.person(i, {static_cast<float>(i) * 1.6f - 4, 0}, 1.2f);
        // The last swimmer is the one that enters with GO_IN, and with a single pass() after it,
        // it is seen 0.15 seconds in. The first has had six passes, 0.9 seconds. Numbers 4 and 5
        // get no target.
        body.set_swimming(true, SwimLook::SURFACE, i == 5 ? SwimLook::GO_IN : SwimLook::AT_ONCE);
        if (i < 4) body.set_target_cell({0, 3});
        line.pass(0.15);
    }
    return line.shoot({1.4f, 0.4f, 0.3f}, {0, 3, 8}, 36);
}

Picture everybody(LineUp& line, float yaw) {
    const auto kinds = talkers();
    // The first seven stand at z -3, the rest at 0.6, where i % 7 begins again at the left. Two
    // rows give everybody a place of their own for up to 14 kinds.
    for (int i = 0; i < static_cast<int>(kinds.size()); ++i)
        line.person(i, {static_cast<float>(i % 7) * 1.3f - 3.9f, i < 7 ? -3.0f : 0.6f}, yaw,
                    kinds[static_cast<std::size_t>(i)]);
    line.pass(1);
    return line.shoot({0, 1.15f, -0.8f}, {0, 5, 12}, 25, false);
}
Picture others(LineUp& line) { return everybody(line, 0.3f); }
Picture others_behind(LineUp& line) { return everybody(line, 2.75f); }

Picture afar(LineUp& line) {
    auto kinds = talkers();
    // Makes the list exactly 15 long, filled up with players or cut short, so i % 15 stays within
    // it whatever the table holds.
    kinds.resize(15, "player");
    // Fifteen kinds at yaw 0.3, then the same fifteen turned round to 2.9, over three rows of ten.
    for (int i = 0; i < 30; ++i)
        line.person(i, {static_cast<float>(i % 10) * 1.3f - 5.8f, static_cast<float>(i / 10) * 2.0f - 2.4f},
                    i < 15 ? 0.3f : 2.9f, kinds[static_cast<std::size_t>(i % 15)]);
    line.pass(1);
    return line.shoot_as_played();
}

// A leap on the run, a moment earlier in each column.
Picture leapers(LineUp& line) {
    constexpr int MOMENTS = 14;
    // Counts down, so the highest column is placed first and gets the most passes: column 13 has
    // run for 14 * 0.07 = 0.98 seconds at the shot, column 0 for 0.07. The jump comes at 0.2, so
    // columns 0 and 1 are still running up to it and column 2, at 0.21, has just left the ground.
    for (int i = MOMENTS; i-- > 0;) {
        PersonNode& body = line.person(2, {static_cast<float>(i) * 1.1f - 7, -1.5f}, 0);
        body.set_running(true);
        body.set_target_cell({0, 3});
        body.after(0.2, [&body] { body.jump(); });
        line.pass(0.07);
    }
    return line.shoot({0, 0.8f, 0}, {9, 4, 9}, 40, false);
}

// Who has which part in the game of tag.
Picture taggers(LineUp& line) {
    const char* const parts[] = {"it", "playing", "butcher", ""};
    for (int i = 0; i < 4; ++i) line.person(i, {static_cast<float>(i) * 1.4f - 2.1f, 0}).set_tag(parts[i]);
    line.pass(1);
    return line.shoot({0, 1.1f, 0}, {0, 1, 7}, 28);
}

// All with whom one can talk.
Picture mentors(LineUp& line) {
    std::vector<std::string> kinds = talkers();
    std::erase_if(kinds, [](const std::string& kind) { return Kinds::row(kind).dialogue.empty(); });
    // Rounded up so that an odd count still fits two rows: seven kinds give 4, with four at z -1
    // and three at z 1, where 3 would start a third row. An empty list gives 0, but then the loop
    // that divides by it doesn't run.
    const int row = (static_cast<int>(kinds.size()) + 1) / 2;
    for (int i = 0; i < static_cast<int>(kinds.size()); ++i) {
        const std::string& kind = kinds[static_cast<std::size_t>(i)];
        line.person(i, {static_cast<float>(i % row) * 1.6f - static_cast<float>(row - 1) * 0.8f, i / row * 2 - 1}, 0,
                    kind)
            .set_display_name(std::string(Kinds::name_of(kind)));
    }
    line.pass(1);
    return line.shoot({0, 1, 0}, {0, 3, 9}, 36);
}

// The realm's own people, and those who watch over the arenas.
Picture villagers(LineUp& line) {
    const auto file = ShotRigs::read_json(ShotRigs::content_dir() + "/quillhaven.people.json");
    // The next lines read *file, so this counts on end() not coming back.
    if (!file) ShotRun::end();
    int row = 0;
    for (const char* const sort : {"villagers", "watchers"}) {
        const Value::Array& all = (*file)[sort].items();
        // Centres a row of whatever length at 1.3 apart: five people stand from -2.6 to 2.6.
        float x = -0.65f * static_cast<float>(all.size() - 1);
        for (const Value& person : all) {
            EntityLook look;
            look.seed = text_of(person, "seed");
            look.display_name = text_of(person, "name");
            look.appearance.read(person["looks"]);
            // put() gives back a broader type. The cast to a reference throws std::bad_cast if the
            // look didn't make a person, so nothing goes on with a wrong body. Row 0 lands at z
            // -2, row 1 at z 2.
            dynamic_cast<PersonNode&>(line.put(std::move(look), {x, row * 4 - 2}))
                .set_villager(true, row ? "watcher" : "villager");
            x += 1.3f;
        }
        ++row;
    }
    line.pass(1);
    return line.shoot({0, 0.8f, 0}, {0, 7, 9}, 36);
}

// One of them from all sides, and as they look at who talks with them.
std::function<Picture(LineUp&)> character(const char* kind) {
    // Captures the pointer, not the text, so kind has to outlive the returned function; people()
    // passes literals, which do.
    return [kind](LineUp& line) {
        // 1.256 is a fifth of a turn, so five go once round. They end at x 1.1, which leaves the
        // place at 2.3 for the bust.
        for (int i = 0; i < 5; ++i)
            line.person(i, {static_cast<float>(i) * 1.05f - 3.1f, 0}, static_cast<float>(i) * 1.256f, kind);
        EntityLook bust;
        bust.kind = kind;
        bust.part = EntityLook::BUST;
        line.put(std::move(bust), {2.3f, 0}, -0.2f);
        line.pass(1);
        return line.shoot({-0.2f, 1.1f, 0}, {0, 1, 8}, 28, false);
    };
}

// From the leap into death and up again, a moment later in each column. The last ones step away as they rise.
Picture fall(LineUp& line) {
    constexpr int MOMENTS = 20;
    constexpr double MOMENT = 0.1;
    const char* const shapes[] = {"", "ram", "pigeon", "fire-hound", "fire-dragon", "little-dragon"};
    constexpr int ROWS = 6;
    // Counts down with a pass for each column, so column i is (i + 1) * 0.1 seconds into the
    // story: 0.1 at the left, 2 at the right. With lie_down() at 0.25, get_up() at 1 and the step
    // away at 1.4, columns 0 and 1 are still leaping, column 2 has begun to fall, and the rise
    // starts at about column 9.
    for (int i = MOMENTS; i-- > 0;) {
        for (int row = 0; row < ROWS; ++row) {
            PersonNode& body =
                line.person(row, {static_cast<float>(i) * 0.95f - 9, static_cast<float>(row) * 1.9f - 5.4f}, 0);
            // Row 2 is the pigeon, the one shape that is changed with the flag set and doesn't
            // jump. Both tests go by the number, so they must follow if the shapes are put in
            // another order.
            line.change(body, shapes[row], row == 2);
            body.set_target_cell({0, 1});
            if (row != 2) body.jump();
            body.after(0.25, [&body] { body.lie_down(); });
            body.after(1, [&body] { body.get_up(); });
            body.after(1.4, [&body] { body.set_target_cell({0, 2}); });
        }
        line.pass(MOMENT);
    }
    return line.shoot({0.3f, 0.6f, 0.6f}, {0, 9, 14}, 41, false);
}

// --- What people do: a row for each deed, and a moment later in each column ---

struct Deed {
    // deeds() looks for "swim" by this name to lay water under the row.
    std::string_view name;
    double moment;  // seconds between two columns
    // Called once on a body that has been standing until then, at a time that depends on its
    // column.
    std::function<void(PersonNode&)> begin;
};
// deeds() takes the number of rows and their order from here, the first farthest from the camera.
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
constexpr int DEED_MOMENTS = 10;

// From so high over them.
Picture deeds(LineUp& line, float yaw, float steep) {
    // Has to be longer than ten columns of the slowest deed, or the last column would have to
    // begin before time 0. The slowest moment is 0.5, which makes 5 seconds and lets column 9
    // begin at 1.
    constexpr double WHOLE = 6;
    const int rows = static_cast<int>(std::size(DEEDS));
    for (int row = 0; row < rows; ++row) {
        const float z = (static_cast<float>(row) - static_cast<float>(rows) / 2) * 2.7f;
        if (DEEDS[row].name == "swim") line.water({0, z}, {17, 2.4f});
        for (int i = 0; i < DEED_MOMENTS; ++i) {
            PersonNode& body = line.person(row, {static_cast<float>(i) * 1.6f - 7.2f, z}, yaw);
            // Later columns begin earlier, so at the shot column i has been at it for moment * (i
            // + 1): a walker in column 0 for 0.072 seconds, in column 9 for 0.72. The deed is
            // captured as a reference into DEEDS, which lasts for the whole run, whereas row is
            // gone once the loop ends.
            body.after(WHOLE - DEEDS[row].moment * (i + 1), [&body, &deed = DEEDS[row]] { deed.begin(body); });
        }
    }
    line.pass(WHOLE);
    // steep is an angle above the horizon. Sine and cosine make a vector of length 1, so the 70
    // stays the same however steep the view is.
    const Picture seen = line.shoot({0, 0.5f, 0}, glm::vec3(0, std::sin(steep), std::cos(steep)) * 70.0f, 20, false);
    // Keeps the middle half at full height, as the columns reach just from x -7.2 to 7.2. Of a
    // picture 1200 wide, 300 to 900 remain.
    return seen.part({seen.width() / 4, 0, seen.width() / 2, seen.height()});
}
Picture deeds_ahead(LineUp& line) { return deeds(line, 0.5f, 0.75f); }
Picture deeds_behind(LineUp& line) { return deeds(line, 2.6f, 0.75f); }

// A cast by whoever has hair or a hat to swing, a moment later in each column.
Picture casters(LineUp& line) {
    constexpr int PEOPLE = 10, COLUMNS = 10;
    constexpr double MOMENT = 0.05, BEFORE = 0.6;
    for (int i = 0; i < PEOPLE * COLUMNS; ++i) {
        // Two people share a row, the odd one ten columns further right: number 3 stands in the
        // second row from x 0.7 to 14.2. The last two, 8 and 9, are the wizard and the witch.
        const int who = i / COLUMNS, column = i % COLUMNS;
        const glm::vec2 at(static_cast<float>(column + who % 2 * COLUMNS) * 1.5f - 14.3f,
                           static_cast<float>(who / 2) * 5.2f - 9.4f);
        PersonNode& body = line.person(who, at, 1.1f, who == 8 ? "wizard" : who == 9 ? "witch" : "player");
        // Column 0 casts at 0.6, the moment of the picture, and column 9 at 0.15, so it is 0.45
        // seconds into the cast.
        body.after(BEFORE - MOMENT * column, [&body] { body.attack(); });
    }
    line.pass(BEFORE);
    return line.shoot({0, 0.6f, 0}, {0, 40, 90}, 11.5f, false);
}

// In what they sit and sleep in, from before and from behind.
Picture rests(LineUp& line) {
    // A piece is named twice to get a row from before and one from behind: even rows take yaw 0.5,
    // odd ones 2.6. An insertion shifts this for the rows after it.
    const char* const kinds[] = {"bed", "bed", "lounge-chair", "lounge-chair", "kitchen-chair"};
    const auto& people = FaceCatalogue::entries("character");
    const int columns = static_cast<int>(people.size());
    for (int i = 0; i < columns * static_cast<int>(std::size(kinds)); ++i) {
        const int row = i / columns;
        const std::string kind = kinds[row];
        // Row 0 stands at -7.5 instead of the -5.4 that even spacing would give. That leaves 4.5
        // between the two rows of beds, where the other rows are 2.4 apart.
        const glm::vec2 at(static_cast<float>(i % columns) * 1.9f - 7.6f,
                           (row == 0 ? -7.5f : static_cast<float>(row) * 2.4f - 5.4f));
        const float yaw = row % 2 ? 2.6f : 0.5f;
        EntityLook look;
        look.kind = kind;
        line.put(look, at, yaw);
        look.kind = "player";
        look.appearance.read(
            Value::object({{"character", people[static_cast<std::size_t>(i % columns)].id}, {"shirt", "sky"}}));
        // Piece and person are put at the same spot with the same yaw, so what is left is the
        // seat's offset within the piece, taken for one fixed way however the pair is turned.
        const auto [x, height, z] = RestRules::seat_offset(kind, Way::SOUTH);
        dynamic_cast<PersonNode&>(line.put(look, at, yaw))
            .set_pose(Kinds::row(kind).rest, glm::vec3(x, height, z), 0, true);
    }
    line.pass(1);
    return line.shoot({0, 0.2f, 0}, {0, 14, 18}, 33, false);
}

Picture loads(LineUp& line) {
    const char* const things[] = {"chest", "cauldron",      "bed",  "rug-rose-prayer",
                                  "frog",  "kitchen-chair", "lamp", "table"};
    // i % 8 picks person and thing alike, so both rows show the same eight pairs, at yaw 0.4 and
    // again at 1.4.
    for (int i = 0; i < 16; ++i)
        line.person(i % 8, {static_cast<float>(i % 8) * 1.7f - 6, i < 8 ? -1.2f : 1.8f}, i < 8 ? 0.4f : 1.4f)
            .set_carrying(things[i % 8]);
    line.pass(1);
    return line.shoot({0, 0.9f, 0}, {0, 5, 13}, 27, false);
}

// One player's story, row by row: another character with a chest in the arms, a ram, the lake, and a leap into death.
Picture story(LineUp& line) {
    constexpr int COLUMNS = 12, COUNT = 5 * COLUMNS;
    constexpr double MOMENT = 0.15, WHOLE = COUNT * MOMENT;
    Appearance other;
    other.read(Value::object({{"character", "foxglove"}, {"shirt", "sky"}, {"pants", "navy"}}));
    const struct {
        // Seconds from the beginning of the story. An act shows from the first column at or after
        // it: lie_down() at 4.45 is first seen in body 30, at 4.5, the seventh of the third row.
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
    // The same person sixty times, and body i shows the story at i * 0.15 seconds, read like lines
    // of text. Body 25 is at 3.75, shortly after the ram has changed back at 3.6.
    for (int i = 0; i < COUNT; ++i) {
        PersonNode& body = line.person(
            3, {static_cast<float>(i % COLUMNS) * 1.6f - 8.8f, static_cast<float>(i / COLUMNS) * 3.2f - 7}, 1.2f);
        body.set_carrying("chest");
        // The picture is taken at 1 + WHOLE = 10, so an act has happened in body i if its time is
        // at most i * MOMENT. For body 59 the story begins at 1.15, which leaves it over a second
        // with the chest before the first act.
        for (const auto& act : acts) body.after(1 + WHOLE - i * MOMENT + act.at, [&body, &act] { act.happens(body); });
    }
    line.pass(1 + WHOLE);
    return line.shoot({0, 0.2f, 0}, {0, 14, 18}, 36, false);
}

// --- In other shapes ---

constexpr const char* FORMS[] = {"cat",           "ram",          "fire-hound",  "pigeon",      "bat",
                                 "little-dragon", "frog",         "mud-monster", "glombi",      "fire-lizard",
                                 "sand-lizard",   "frill-lizard", "stone-golem", "earth-dragon"};
// Has to match the length of FORMS, which shaped() indexes without a check.
constexpr int FORM_COUNT = 14;

// The body is placed as a person first and changed afterwards, so the same form can be seen on
// different players.
PersonNode& shaped(LineUp& line, int form, int player, const glm::vec2& at, float yaw) {
    PersonNode& body = line.person(player, at, yaw);
    line.change(body, FORMS[form]);
    return body;
}

// Each by two players, from before and from behind.
Picture forms(LineUp& line) {
    // Four bodies to a form: i % 2 picks the player, i / 2 % 2 the side it shows. Form 8 has i 32
    // to 35 and is the second of row 1, with player 2 at x -4.8 and player 5 at -3.75, facing us
    // at z 1 and turned away at 2.6.
    for (int i = 0; i < FORM_COUNT * 4; ++i) {
        const int form = i / 4, row = form / 7;
        const float x = static_cast<float>(form % 7) * 2.1f - 6.9f + static_cast<float>(i % 2) * 1.05f;
        const float z = static_cast<float>(row) * 4 - 3 + static_cast<float>(i / 2 % 2) * 1.6f;
        shaped(line, form, i % 2 ? 5 : 2, {x, z}, i / 2 % 2 ? 2.7f : 0.4f);
    }
    line.pass(0.6);
    return line.shoot({-0.4f, 0.3f, 0}, {0, 8, 12}, 29, false);
}

Picture forms_afar(LineUp& line) {
    // Two players for each form, seven bodies to a row. As seven is odd, a pair can be split: i 6
    // and 7 are both form 3, at the end of one row and the start of the next.
    for (int i = 0; i < FORM_COUNT * 2; ++i)
        shaped(line, i / 2, i % 2 ? 8 : 3,
               {static_cast<float>(i % 7) * 1.5f - 4.5f, static_cast<float>(i / 7) * 1.6f - 3},
               static_cast<float>(i) * 0.9f);
    line.pass(0.6);
    return line.shoot_as_played();
}

// On their way as players' shapes, a moment later in each column. The last ones run.
constexpr std::array<const char*, 6> LARGE = {"fire-dragon", "earth-dragon", "water-dragon",
                                              "fire-hound",  "ram",          "cat"};
constexpr std::array<const char*, 6> SMALL = {"little-dragon", "bat", "pigeon", "frog", "frill-lizard", "mud-monster"};
// Moves the bodies by hand, moment by moment, rather than giving them a goal. They begin so far
// behind their places that the last moment brings them there together, though they set out at
// different times and speeds.
Picture strides(LineUp& line, const std::array<const char*, 6>& shapes, float yaw) {
    constexpr int ROWS = 6, COLUMNS = 10, WALKERS = 6, MOMENTS = 24;
    constexpr float MOMENT = 0.05f;
    struct Walker {
        PersonNode* body;
        // Index of the first moment in which it moves; before that it stands.
        int sets_out;
        float step;
    };
    std::vector<Walker> all;
    for (int i = 0; i < ROWS * COLUMNS; ++i) {
        // Column 0 sets out at moment 6 and column 5 at moment 1; the runners in columns 6 to 9
        // begin again at 6 and go down to 3. So further right in either group means longer on the
        // way.
        const int column = i % COLUMNS, sets_out = WALKERS - column % WALKERS;
        // Distance in one moment: 0.25 for the walkers, 0.4 for the runners.
        const float step = MOMENT * (column < WALKERS ? 5.0f : 8.0f);
        const glm::vec2 place(static_cast<float>(column) * 1.7f - 7.6f, static_cast<float>(i / COLUMNS) * 1.9f - 5);
        // Column 0 moves in moments 6 to 23, that is 18 times 0.25, and so begins 4.5 behind its
        // place. This has to agree with the count in the loop below.
        const float before = step * static_cast<float>(MOMENTS - sets_out);
        PersonNode& body = line.person(i / COLUMNS, place - before * glm::vec2(std::sin(yaw), std::cos(yaw)), yaw);
        line.change(body, shapes[static_cast<std::size_t>(i / COLUMNS)]);
        body.set_running(column >= WALKERS);
        all.push_back({&body, sets_out, step});
    }
    // walk_to() gets the whole way from the start each time, not a further step, so rounding
    // doesn't add up. All are told first and then time passes once, which keeps the columns in
    // step with each other.
    for (int moment = 0; moment < MOMENTS; ++moment) {
        for (const Walker& one : all)
            if (moment >= one.sets_out)
                one.body->walk_to({0, 0, one.step * static_cast<float>(moment - one.sets_out + 1)});
        line.pass(MOMENT);
    }
    return line.shoot({0, 0.3f, 0}, {0, 9, 14}, 36, false);
}
Picture strides_aside(LineUp& line) { return strides(line, LARGE, 1.57f); }
Picture strides_ahead(LineUp& line) { return strides(line, LARGE, 0.4f); }
Picture strides_away(LineUp& line) { return strides(line, LARGE, 2.8f); }
Picture small_strides_aside(LineUp& line) { return strides(line, SMALL, 1.57f); }
Picture small_strides_ahead(LineUp& line) { return strides(line, SMALL, 0.4f); }

// What befalls them: a row for each, and a column for each shape.
Picture forms_living(LineUp& line) {
    // Numbers of the rows, compared with i / FORM_COUNT. A new one needs a larger count in the
    // loop as well, which has the 6 written out.
    enum { CARRIES, LIES, SWIMS, WALKS, STRIKES, BURNS };
    for (int i = 0; i < FORM_COUNT * 6; ++i) {
        const int row = i / FORM_COUNT, form = i % FORM_COUNT;
        const glm::vec2 at(static_cast<float>(form) * 1.25f - 8, static_cast<float>(row) * 1.9f - 5);
        // Laid once for the row, with its first body, and wide enough for all fourteen columns.
        if (row == SWIMS && form == 0) line.water({0, at.y}, {18, 1.8f});
        PersonNode& body = shaped(line, form, form, at, 1.2f);
        if (row == CARRIES) body.set_carrying("chest");
        if (row == LIES) body.lie_down();
        if (row == SWIMS) body.set_swimming(true, SwimLook::SURFACE, SwimLook::AT_ONCE);
        if (row == WALKS) body.set_target_cell({0, 3});
        // Held back so that the strike is 0.15 seconds old in the picture; the other rows have had
        // the full 0.75.
        if (row == STRIKES) body.after(0.6, [&body] { body.attack({0, 0, 1}); });
        if (row == BURNS) body.set_burning(true);
    }
    line.pass(0.75);
    return line.shoot({0, 0.2f, 0}, {0, 9, 12.5f}, 38, false);
}

// --- As it happens ---

constexpr const char* VILLAGE = "village-of-tev";

void take_lookdev(Shots shots) {
    shots.film("lookdev", [](FilmStage& stage) {
        stage.stage(VILLAGE);
        // Characters without a body set of their own are left out. The rest go in with the mask
        // on, for which build() dresses them in a pair of colours.
        std::vector<Lookdev::Option> bodies;
        for (const FaceCatalogue::Entry& character : FaceCatalogue::entries("character"))
            if (!character.set.empty()) bodies.push_back({character.set, character.label, true, {}});
        stage.root->make<LookdevCornerScript>().build([&stage](const Cell& cell) { return stage.ground_y(cell); },
                                                      bodies);
        // Half the bodies along, so nine of them put the camera on column 4.
        const Cell middle = LookdevCornerScript::ORIGIN + Step{static_cast<int>(bodies.size()) / 2, 2};
        stage.fix_camera(players_look(stage.at(middle.x, middle.y), 0.7f));
    });
}

void take_cast(Shots shots) {
    shots.film("cast",
               [](FilmStage& stage) {
                   stage.stage(VILLAGE, {.skip = {"signpost"}});
                   stage.person("ada", {{22, 26}, 90});
                   stage.being("witch", "witch", {{22, 28}, 90});
                   stage.person("ben", {{26, 27}, -90});
                   // The moments at the end are set around the two casts: 0.15 comes just after
                   // the fireball at 0.1, and 0.45 just after the water jet at 0.4.
                   stage.on(0.1, [&stage] { stage.cast("ada", "fireball", {26, 27}, {"ben", 6}, 9); });
                   stage.on(0.4, [&stage] { stage.cast("witch", "water-jet", {26, 27}, {"ben", 4}, 9); });
                   stage.fix_camera(players_look(stage.at(24, 27), 0.35f));
               },
               {0.15, 0.3, 0.45, 0.6, 0.75, 0.95});
}

// The player's own health falls, and that of somebody else.
void take_hurt(Shots shots) {
    // Each moment is taken in a telling of its own, named in hundredths: 0.1 becomes hurt-10.
    // Rounding, rather than cutting, gives the right name even if the product falls a hair short
    // of a whole number.
    for (const double moment : {0.1, 0.3, 0.5})
        shots.tell(Text::format("hurt-%d", std::lround(moment * 100)), VILLAGE, {15, 29},
                   [](ToldWorld& world) {
                       world.body("Ada").cell = {17, 29};
                       world.mine = Value::object({{"hp", 20}, {"hpMax", 20}});
                       world.on(0, [&world] {
                           // Both healths are lowered before the hit is told, so whoever hears of
                           // it finds the new values.
                           world.mine.set("hp", 11);
                           world.body("Ada").hp = 8;
                           world.tell("hit", Value::object({{"from", ToldWorld::ME}, {"to", "Ada"}}));
                       });
                       world.fix_camera(players_look(world.place_of({16, 29}), 0.4f));
                   },
                   {moment});
}

void take_deaths(Shots shots) {
    // line_ups() gives back a function, called here at once, so that the set can go on with a
    // scene of another sort.
    line_ups({{"death", fall}})(shots);
    constexpr Cell SHORE(50, 17);
    shots.tell("death-lava", "ember-wilds", SHORE + Step{-2, 0},
               [&](ToldWorld& world) {
                   // The message below names this same cell, (51, 17); the two have to be changed
                   // together. The first picture, at 0.05, still shows Ada before the death at
                   // 0.1.
                   world.body("Ada").cell = SHORE + Step{1, 0};
                   world.on(0.1, [&world, SHORE] {
                       world.tell(
                           "player_died",
                           Value::object({{"entityId", "Ada"}, {"x", SHORE.x + 1}, {"y", SHORE.y}, {"inLava", true}}));
                   });
                   world.fix_camera(players_look(world.place_of(SHORE), 0.3f));
               },
               {0.05, 0.3, 0.6, 0.9, 1.2, 1.6});
}

// All shapes, and a spell that gives one.
void take_transform(Shots shots) {
    line_ups({{"forms", forms},
              {"forms_afar", forms_afar},
              {"forms_living", forms_living},
              {"strides_aside", strides_aside},
              {"strides_ahead", strides_ahead},
              {"strides_away", strides_away},
              {"small_strides_aside", small_strides_aside},
              {"small_strides_ahead", small_strides_ahead}})(shots);
    shots.tell("transform", ToldWorld::MEADOW, {2, 2},
               [](ToldWorld& world) {
                   world.body("Ada").cell = {12, 12};
                   world.on(0.1, [&world] {
                       world.tell("spell_cast", Value::object({{"castId", "t"},
                                                               {"spellId", "become-cat"},
                                                               {"casterId", "Ada"},
                                                               {"delivery", "self"},
                                                               {"x", 12},
                                                               {"y", 12}}));
                       // The message tells of the cast, but the shape stands in the body's own
                       // record and is changed in the same moment. The picture at 0.05 comes
                       // before both.
                       world.body("Ada").more.set("form", "cat");
                   });
                   world.fix_camera(players_look(world.place_of({12, 12}), 0.4f));
               },
               {0.05, 0.2, 0.3, 0.45, 0.65, 1});
}

}  // namespace

// Pairs the name of a set with the function that takes its pictures. Sets made of line-ups alone
// are written out here; those that need a film or a told world, by themselves or beside line-ups,
// have a function of their own above, except for the single spot. The names inside line_ups()
// belong to the pictures and needn't match the set's.
WorldSets ShotSets::people() {
    return {
        {"wizard", line_ups({{"wizard", character("wizard")}})},
        {"witch", line_ups({{"witch", character("witch")}})},
        {"esmeralda", [](Shots shots) { shots.spot("esmeralda", {VILLAGE, {43, 10}, 0.3f}); }},
        {"cast", take_cast},
        {"faces",
         line_ups({{"faces", faces}, {"hair", hair}, {"portraits", portraits}, {"more_portraits", more_portraits}})},
        {"bodies", line_ups({{"bodies", around},
                             {"poses", poses},
                             {"crowd", crowd},
                             {"others", others},
                             {"others_behind", others_behind},
                             {"afar", afar}})},
        {"lookdev", take_lookdev},
        {"hands", line_ups({{"hands", loads}})},
        {"rest", line_ups({{"rests", rests}})},
        {"bodiesgif", line_ups({{"deeds", deeds_ahead},
                                {"deeds_behind", deeds_behind},
                                {"casts", casters},
                                {"late", latecomers},
                                {"story", story},
                                {"walk", walkers},
                                {"run", runners}})},
        {"villager", line_ups({{"villager", villagers}})},
        {"death", take_deaths},
        {"transform", take_transform},
        {"mentors", line_ups({{"mentors", mentors}})},
        {"swim", line_ups({{"swim", swimmers}})},
        {"runjump", line_ups({{"runjump", leapers}})},
        {"tag", line_ups({{"tag", taggers}})},
        {"hurt", take_hurt}};
}
