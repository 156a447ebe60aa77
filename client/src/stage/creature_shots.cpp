// Pictures of creatures: side by side, and one at a time, as they live.
#include <cmath>

#include "client/stage/world_shots.h"
#include "core/text.h"
#include "line_up.h"
#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"

namespace {

using Shots = WorldShots&;

// --- Side by side ---

Picture small_ones(LineUp& line) {
    const char* const kinds[] = {"frog",         "glombi",        "mud-monster", "cat",         "ram",
                                 "fire-hound",   "pigeon",        "bat",         "fire-lizard", "sand-lizard",
                                 "frill-lizard", "little-dragon", "narwhal"};
    for (int i = 0; i < 13; ++i)
        line.creature(kinds[i], {static_cast<float>(i % 7) * 1.1f - (i < 7 ? 3.3f : 2.75f), i < 7 ? -0.6f : 1.1f},
                      0.5f);
    line.pass(0.7);
    return line.shoot({0, 0.5f, 0.3f}, {0, 2.6f, 6.5f}, 32);
}

// Those with clips of their own, a moment earlier in each column: on their way, and, in the last rows, as they strike.
Picture animals(LineUp& line) {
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
            EntityNode& body = line.put(look, at - back * glm::vec2(std::sin(YAW), std::cos(YAW)), YAW);
            if (strikes)
                body.offers<Strikes>()->attack();
            else
                body.set_target_cell({0, 5});
        }
        line.pass(APART_SECONDS);
    }
    return line.shoot({0, 0.3f, 0}, {0, 6, 12}, 34);
}

Picture dragons(LineUp& line) {
    line.creature("stone-golem", {-5.6f, 0}, 0.3f);
    line.creature("earth-dragon", {-3.2f, -1}, 0.5f);
    line.creature("fire-dragon", {5, -3}, -0.7f);
    line.creature("wind-dragon", {0.6f, -4.5f}, 0.2f);
    line.creature("water-dragon", {3.4f, 0.8f}, -0.3f, true);
    line.creature("fire-hound", {-0.9f, 1.6f}, 0.6f);
    line.person(2, {1.2f, 1.2f});
    line.pass(0.4);
    return line.shoot({0, 1.3f, 0}, {0, 3, 9.5f}, 44);
}

// Those that somebody has made, each a little before its maker.
Picture familiars(LineUp& line) {
    int count = 0;
    for (const std::string& kind : Kinds::all_kinds()) {
        if (!Kinds::row(kind).has_familiar) continue;
        const glm::vec2 at(static_cast<float>(count % 7) * 1.7f - 5.1f, count / 7 * 3 - 1);
        line.person(count++, at + glm::vec2(-0.5f, -0.9f), 0.3f);
        line.creature(kind.c_str(), at, 0.3f, true);
    }
    line.pass(0.7);
    return line.shoot({0, 0.6f, 0}, {0, 6, 9}, 38, false);
}

// By their natures, whose marks stand beside their names.
Picture natures(LineUp& line) {
    std::map<std::string, int> columns;
    std::map<std::string, int> seen;
    for (const std::string& kind : Kinds::all_kinds()) {
        const KindRow& row = Kinds::row(kind);
        if (row.family != Family::CREATURE || row.nature.empty() || !row.dialogue.empty() || kind == "player") continue;
        const int column = columns.try_emplace(row.nature, static_cast<int>(columns.size())).first->second;
        EntityLook look;
        look.kind = kind;
        look.display_name = Kinds::name_of(kind);
        line.put(std::move(look),
                 {static_cast<float>(column) * 2.4f - 7.2f, static_cast<float>(seen[row.nature]++) * -2.4f + 3}, 0.3f);
    }
    line.pass(0.7);
    return line.shoot({0, 0.5f, -1}, {0, 9, 13}, 42);
}

// Out of their den, a moment later in each column: the first row gets out, the others are killed on their way.
Picture killed_at_a_den(LineUp& line) {
    const char* const kinds[] = {"fire-hound", "fire-hound", "mud-monster"};
    constexpr int ROWS = 3, COLUMNS = 10;
    constexpr double MOMENT = 0.15, DIES_AT = 0.5, BEFORE = COLUMNS * MOMENT;
    for (int i = 0; i < ROWS * COLUMNS; ++i) {
        const int row = i / COLUMNS, column = i % COLUMNS;
        EntityNode& body = line.creature(
            kinds[row], {static_cast<float>(column) * 1.3f - 5.6f, static_cast<float>(row) * 1.9f - 2}, 0.6f);
        body.set_health(5, 20);
        body.after(BEFORE - MOMENT * column, [&body, row] {
            body.offers<Emerges>()->emerge_from({-0.5f, 0, -0.5f});
            if (row > 0) body.after(DIES_AT, [&body] { body.die(); });
        });
    }
    line.pass(BEFORE);
    return line.shoot({0.2f, 0.4f, 0}, {0, 6, 11}, 32);
}

// --- As it lives ---

// It walks, strikes and falls, and the camera goes along.
void take_life(Shots shots, const char* kind) {
    shots.film(kind,
               [kind](FilmStage& stage) {
                   AreaGrid meadow = AreaGrid::build_for_area(24, 16);
                   meadow.apply_ground(std::vector<int>(meadow.cells.size(), GroundTypes::DEFAULT_KW));
                   stage.stage_made(std::move(meadow));
                   stage.being("one", kind, {{8, 9}, 90}, {20, 20});
                   stage.go("one", 12, 9);
                   stage.on(1.3, [&stage] {
                       if (auto* const strikes = stage.body("one")->offers<Strikes>()) strikes->attack({1, 0, 0});
                   });
                   stage.on(2, [&stage] { dynamic_cast<EntityNode&>(*stage.body("one")).die(); });
                   const auto size = static_cast<float>(
                       std::max(Kinds::row(kind).flies ? 1 : 0.45, 1.7 * Kinds::row(kind).height.value_or(1)));
                   stage.every_frame([&stage, size](double) {
                       const auto* const body = dynamic_cast<EntityNode*>(stage.body("one"));
                       if (!body) return;
                       const glm::vec3 middle = body->position() + glm::vec3(0, body->body_top() - 0.8f * size, 0);
                       stage.fix_camera({middle + glm::vec3(size, size, 5.5f * size), middle, 45});
                   });
               },
               {0.2, 0.6, 1, 1.4, 1.55, 1.95});
}

// A flock of them where they live.
void take_flock(Shots shots, const char* name, const char* kind, const char* area, const Cell& middle,
                float zoom = 0.4f) {
    shots.film(name,
               [&](FilmStage& stage) {
                   stage.stage(area);
                   for (int i = 0; i < 7; ++i) {
                       const std::string id = Text::format("%s-%d", kind, i);
                       const Cell cell = middle + Step{i * 2 % 7 - 3, i * 3 % 5 - 2};
                       stage.being(id, kind, {cell, static_cast<float>(i) * 50});
                       if (i % 2) stage.go(id, cell.x + 2, cell.y + 1);
                   }
                   stage.fix_camera(players_look(stage.at(middle.x, middle.y), zoom));
               },
               {0.9});
}

void take_frogs(Shots shots) {
    take_life(shots, "frog");
    take_flock(shots, "frogs", "frog", "village-of-tev", {31, 21}, 0.25f);
}

void take_pigeons(Shots shots) {
    take_life(shots, "pigeon");
    take_flock(shots, "pigeons", "pigeon", "village-of-tev", {18, 30}, 0.9f);
}

void take_herd(Shots shots) {
    take_flock(shots, "herd", "ram", "ember-wilds", {18, 6});
    take_flock(shots, "herd-goats", "goat", "ember-wilds", {24, 43});
    take_life(shots, "ram");
}

void take_dragons(Shots shots) {
    line_ups({{"dragons", dragons}})(shots);
    for (const char* const kind : {"little-dragon", "earth-dragon", "water-dragon", "wind-dragon", "fire-dragon"})
        take_life(shots, kind);
}

}  // namespace

WorldSets ShotSets::creatures() {
    return {{"pigeons", take_pigeons},
            {"glombi", [](Shots shots) { take_life(shots, "glombi"); }},
            {"frog", take_frogs},
            {"mudmonster", [](Shots shots) { take_life(shots, "mud-monster"); }},
            {"herd", take_herd},
            {"natures", line_ups({{"natures", natures}})},
            {"den", line_ups({{"den", killed_at_a_den}})},
            {"familiars", line_ups({{"familiars", familiars}, {"creatures", small_ones}, {"animals", animals}})},
            {"dragons", take_dragons}};
}
