// Reads a row of the kinds table: what is missing or of another type takes its default.
#include <algorithm>
#include <array>

#include "core/lists.h"
#include "core/numbers.h"
#include "core/text.h"
#include "rules/things/kinds.h"
#include "wire/table_reader.h"

namespace {

constexpr std::array<std::string_view, 4> FAMILIES = {"", "creature", "object", "tower"};  // as Family has them

Family family_of(TableReader& reader, const Value& row) {
    const auto* known = std::find(FAMILIES.begin(), FAMILIES.end(), reader.word(row, "family", FAMILIES));
    return known == FAMILIES.end() ? Family::NONE : static_cast<Family>(known - FAMILIES.begin());
}

Value object_or_null(const Value& value) { return value.is_object() ? value : Value(); }

Footprint footprint_of(const Value& value) {
    if (value.items().size() != 2) return {};
    const auto side = [&](std::size_t i) {
        return static_cast<int>(std::clamp<std::int64_t>(value.items()[i].as_int(), 1, 64));
    };
    return {side(0), side(1)};
}

std::vector<Step> open_of(const Value& value, const Footprint& footprint) {
    std::vector<Step> open;
    for (const Value& pair : value.items()) {
        if (pair.items().size() != 2) continue;
        const std::int64_t dx = pair.items()[0].as_int(-1), dy = pair.items()[1].as_int(-1);
        if (dx < 0 || dy < 0 || dx >= footprint.width || dy >= footprint.depth) continue;
        const Step step{static_cast<int>(dx), static_cast<int>(dy)};
        add_once(open, step);
    }
    return open;
}

std::array<double, 3> seat_of(const Value& value) {
    const Value::Array& at = value.items();
    if (at.size() != 3) return {0, 0, 0};
    return {at[0].as_real(), at[1].as_real(), at[2].as_real()};
}

void read_looks(KindRow& kind, TableReader& reader, const Value& row) {
    kind.name = row["name"].as_text(kind.id);
    kind.family = family_of(reader, row);
    kind.nature = text_of(row, "nature");
    kind.dialogue = text_of(row, "dialogue");
    kind.mute = row["dialogue"].is_text() && kind.dialogue.empty();
    kind.model = text_of(row, "model");
    kind.carried_model = text_of(row, "carriedModel");
    kind.body_set = text_of(row, "bodySet");
    kind.height = row["height"].real();
    kind.hat = text_of(row, "hat");
    kind.holds = text_of(row, "holds");
    kind.prop = text_of(row, "prop");
    kind.colour = text_of(row, "colour");
    kind.name_colour = text_of(row, "nameColour");
    kind.stoop = real_of(row, "stoop");
    kind.attack_hand = text_of(row, "attackHand");
    kind.talk_head = row["talkHead"].real();
    kind.form_scale = Numbers::hold_between(real_of(row, "formScale", 1.0), 0.1, 2.0);
    kind.form_colours = object_or_null(row["formColours"]);
    kind.enclosure = object_or_null(row["enclosure"]);
}

void read_strength(KindRow& kind, TableReader& reader, const Value& row) {
    kind.hp_max = reader.count(row, "hpMax");
    kind.speed = reader.amount(row, "speed");
    kind.attack = reader.count(row, "attack");
    kind.defence = reader.whole(row, "defence").value_or(0);
    kind.attack_speed_sec = reader.amount(row, "attackSpeedSec");
    kind.range = reader.count(row, "range");
    kind.targets = text_of(row, "targets");
    kind.hostile = flag_of(row, "hostile");
    kind.duel_attack = reader.count(row, "duelAttack");
    kind.duel_attack_speed_sec = reader.amount(row, "duelAttackSpeedSec");
}

void read_place(KindRow& kind, TableReader& reader, const Value& row) {
    kind.big = flag_of(row, "big");
    kind.flat = flag_of(row, "flat");
    kind.blocks = flag_of(row, "blocks");
    kind.jump_over = flag_of(row, "jumpOver");
    kind.placeable = flag_of(row, "placeable");
    kind.carryable = flag_of(row, "carryable");
    kind.container = flag_of(row, "container");
    kind.door = text_of(row, "door");
    kind.turns = flag_of(row, "turns");
    kind.faces_holder = flag_of(row, "facesHolder");
    kind.footprint = footprint_of(row["footprint"]);
    kind.open = open_of(row["open"], kind.footprint);
    const std::string& rest = text_of(row, "rest");
    if (rest == "seated" || rest == "asleep") kind.rest = rest;
    kind.seat = seat_of(row["seat"]);
    kind.seated = flag_of(row, "seated");
    kind.standing = flag_of(row, "standing");
    kind.on = reader.word(row, "on", std::array{"water", "deep-water"});
}

void read_ways(KindRow& kind, TableReader& reader, const Value& row) {
    kind.wander_radius = reader.count(row, "wanderRadius");
    kind.wander_pause_sec = reader.amount(row, "wanderPauseSec");
    kind.follows = flag_of(row, "follows");
    kind.follow_gap = std::max(1, reader.count(row, "followGap", 2));
    kind.pet = text_of(row, "pet");
    kind.hops = flag_of(row, "hops");
    kind.flies = flag_of(row, "flies");
    kind.swims = flag_of(row, "swims");
    kind.aquatic = flag_of(row, "aquatic");
    kind.out_of_water_sec = reader.amount(row, "outOfWaterSec");
    kind.fireproof = flag_of(row, "fireproof");
    kind.floats = flag_of(row, "floats");
    kind.muddy = flag_of(row, "muddy");
}

void read_blocks(KindRow& kind, TableReader& reader, const Value& row) {
    if (const Value& guards = row["guards"]; guards.is_object())
        kind.guards = {reader.count(guards, "aggro"), reader.count(guards, "leash"),
                       reader.amount(guards, "healPerSec"), reader.amount(guards, "healAfterSec")};
    if (const Value& breath = row["breath"]; !text_of(breath, "type").empty())
        kind.breath = {text_of(breath, "type"), reader.count(breath, "range"), reader.count(breath, "damage"),
                       reader.amount(breath, "sizeTimes", 1.0)};
    const Value& heals = row["heals"];
    const KindRow::Heals healing{reader.count(heals, "amount"), reader.amount(heals, "everySec"),
                                 reader.count(heals, "cells")};
    if (healing.amount > 0 && healing.every_sec > 0 && healing.cells > 0) kind.heals = healing;
    if (const Value& brewer = row["brewer"]; brewer.is_object())
        kind.brewer = {reader.elements(brewer["gathers"]), reader.count(brewer, "reach")};
    if (const Value& boss = row["boss"]; boss.is_object()) kind.boss = {reader.amount(boss, "lootSec", 120.0)};
    kind.taunts = reader.count(row["taunts"], "cells");
    kind.fights = reader.count(row["fights"], "cells");
    kind.potters = object_or_null(row["potters"]);
    kind.prowl = row["prowl"];
    kind.roams = object_or_null(row["roams"]);
    for (const Value& area : row["ranges"].items()) kind.ranges.push_back(area.as_text());
}

void read_spill(TableReader& reader, const Value& spill) {
    constexpr int MOST_SPILLED = 100;
    reader.elements(spill["kws"]);
    for (const char* key : {"min", "max"}) reader.whole(spill, key, MOST_SPILLED);
}

void read_gifts(KindRow& kind, TableReader& reader, const Value& row) {
    kind.generates = reader.generates(row["generates"]);
    for (const Value& block : row["alsoGenerates"].items())
        if (const auto generates = reader.generates(block)) kind.also_generates.push_back(*generates);
    const Value& spills = row["spills"];
    if (spills["kws"].is_array() || spills["roll"].is_array()) kind.spills = spills;
    read_spill(reader, spills);
    for (const Value& roll : spills["roll"].items()) read_spill(reader, roll);
    kind.drops = reader.elements(row["drops"]);
    kind.drop_chance = Numbers::hold_between(real_of(row, "dropChance", 1.0), 0.0, 1.0);
    kind.drops_each = flag_of(row, "dropsEach");
    kind.rewards = reader.elements(row["rewards"]);
    kind.spawns = text_of(row, "spawns");
    kind.every_sec = reader.amount(row, "everySec");
    kind.first_sec = reader.amount(row, "firstSec");
    kind.max_alive = reader.count(row, "maxAlive");
    kind.stop_to_win = reader.count(row, "stopToWin");
    if (row["waves"].is_array()) kind.waves = row["waves"];
}

}  // namespace

KindRow KindRow::read(std::string id, const Value& row, std::string& fault) {
    KindRow kind;
    kind.id = std::move(id);
    TableReader reader(fault);
    reader.at(Text::format("the kind %s", kind.id));
    read_looks(kind, reader, row);
    read_strength(kind, reader, row);
    read_place(kind, reader, row);
    read_ways(kind, reader, row);
    read_blocks(kind, reader, row);
    read_gifts(kind, reader, row);
    const Value& familiar = row["familiar"];
    kind.has_familiar = familiar.is_object();
    kind.familiar_scale = Numbers::hold_between(real_of(familiar, "scale", 1.0), 0.1, 2.0);
    return kind;
}

KindRow KindRow::read(std::string id, const Value& row) {
    std::string unheard;
    return read(std::move(id), row, unheard);
}

int KindRow::cross_one_in(std::string_view area) const {
    const Value* from_here = roams["crossOneInFrom"].find(area);
    const std::int64_t one_in = from_here ? from_here->as_int() : int_of(roams, "crossOneIn");
    return static_cast<int>(std::clamp<std::int64_t>(one_in, 0, 1'000'000'000));
}
