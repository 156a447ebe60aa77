// Reads a row of the kinds table: what is missing or of another type takes its default.
#include <algorithm>
#include <array>

#include "core/lists.h"
#include "core/numbers.h"
#include "core/text.h"
#include "rules/things/kinds.h"
#include "rules/wire/table_reader.h"

namespace {

constexpr std::array<std::string_view, 4> FAMILIES = {"", "creature", "object", "tower"};  // as Family has them

Family family_of(TableReader& reader) {
    const auto* known = std::find(FAMILIES.begin(), FAMILIES.end(), reader.word("family", FAMILIES));
    return known == FAMILIES.end() ? Family::NONE : static_cast<Family>(known - FAMILIES.begin());
}

Value object_or_null(const Value& value) { return value.is_object() ? value : Value(); }

// --- Blocks that their features read ---

Value read_enclosure(TableReader block) {
    block.word("walls", std::array{"planks", "stripes"});
    for (const char* key : {"canvas", "canvas2", "trim", "pole"}) block.colour(key);
    TableReader backdrop = block.block("backdrop");
    for (const char* key : {"top", "floor", "glow"}) backdrop.colour(key);
    backdrop.leave({"glowAlpha", "surround", "surroundShade"});
    return object_or_null(block.leave({"wallHeight", "roomHeight", "workshop"}));
}

Value read_roams(TableReader block) {
    TableReader roost = block.block("roost");
    roost.block("feathers").leave({"kw", "perTrip", "firstWithin", "max"});
    roost.leave({"sitSec", "goals"});
    return object_or_null(
        block.leave({"hop", "pauseSec", "nearWater", "sitsOn", "leaveOneIn", "crossOneIn", "crossOneInFrom"}));
}

Value read_waves(TableReader& reader) {
    const Value& waves = reader["waves"];
    for (const Value& wave : waves.items()) reader.of(wave).leave({"from", "everySec", "maxAlive", "batch"});
    return waves.is_array() ? waves : Value();
}

// --- Its own ---

Footprint footprint_of(const Value& value) {
    if (value.items().size() != 2) return {};
    const auto side = [&](std::size_t i) {
        return static_cast<int>(std::clamp<std::int64_t>(value[i].as_int(), 1, 64));
    };
    return {side(0), side(1)};
}

std::vector<Step> open_of(const Value& value, const Footprint& footprint) {
    std::vector<Step> open;
    for (const Value& pair : value.items()) {
        if (pair.items().size() != 2) continue;
        const std::int64_t dx = pair[0].as_int(-1), dy = pair[1].as_int(-1);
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

void read_looks(KindRow& kind, TableReader& reader) {
    kind.name = reader.text("name", kind.id);
    kind.family = family_of(reader);
    kind.nature = reader.nature();
    kind.dialogue = reader.text("dialogue");
    kind.mute = reader["dialogue"].is_text() && kind.dialogue.empty();
    kind.model = reader.text("model");
    kind.carried_model = reader.text("carriedModel");
    kind.body_set = reader.text("bodySet");
    kind.height = reader.real("height");
    kind.hat = reader.text("hat");
    kind.holds = reader.text("holds");
    kind.prop = reader.text("prop");
    kind.colour = reader.colour("colour");
    kind.name_colour = reader.colour("nameColour");
    kind.stoop = reader.real("stoop").value_or(0);
    kind.attack_hand = reader.word("attackHand", std::array{"left", "right", "both"});
    kind.talk_head = reader.real("talkHead");
    kind.form_scale = Numbers::hold_between(reader.real("formScale").value_or(1.0), 0.1, 2.0);
    kind.form_colours = object_or_null(reader.block("formColours").leave({"primary", "secondary", "flame"}));
    kind.enclosure = read_enclosure(reader.block("enclosure"));
}

void read_strength(KindRow& kind, TableReader& reader) {
    kind.hp_max = reader.count("hpMax");
    kind.speed = reader.amount("speed");
    kind.attack = reader.count("attack");
    kind.defence = reader.whole("defence").value_or(0);
    kind.attack_speed_sec = reader.amount("attackSpeedSec");
    kind.range = reader.count("range");
    kind.targets = reader.text("targets");
    kind.hostile = reader.flag("hostile");
    kind.duel_attack = reader.count("duelAttack");
    kind.duel_attack_speed_sec = reader.amount("duelAttackSpeedSec");
}

void read_place(KindRow& kind, TableReader& reader) {
    kind.big = reader.flag("big");
    kind.flat = reader.flag("flat");
    kind.blocks = reader.flag("blocks");
    kind.jump_over = reader.flag("jumpOver");
    kind.placeable = reader.flag("placeable");
    kind.carryable = reader.flag("carryable");
    kind.container = reader.flag("container");
    kind.door = reader.word("door", std::array{"land", "land_out"});
    kind.turns = reader.flag("turns");
    kind.faces_holder = reader.flag("facesHolder");
    kind.footprint = footprint_of(reader["footprint"]);
    kind.open = open_of(reader["open"], kind.footprint);
    constexpr std::array RESTS = {"seated", "asleep"};
    if (const std::string& rest = reader.word("rest", RESTS); holds(RESTS, rest)) kind.rest = rest;
    kind.seat = seat_of(reader["seat"]);
    kind.seated = reader.flag("seated");
    kind.standing = reader.flag("standing");
    kind.on = reader.word("on", std::array{"water", "deep-water"});
}

void read_ways(KindRow& kind, TableReader& reader) {
    kind.wander_radius = reader.count("wanderRadius");
    kind.wander_pause_sec = reader.amount("wanderPauseSec");
    kind.follows = reader.flag("follows");
    kind.follow_gap = std::max(1, reader.count("followGap", 2));
    kind.pet = reader.text("pet");
    kind.hops = reader.flag("hops");
    kind.flies = reader.flag("flies");
    kind.swims = reader.flag("swims");
    kind.aquatic = reader.flag("aquatic");
    kind.out_of_water_sec = reader.amount("outOfWaterSec");
    kind.fireproof = reader.flag("fireproof");
    kind.floats = reader.flag("floats");
    kind.muddy = reader.flag("muddy");
}

void read_blocks(KindRow& kind, TableReader& reader) {
    TableReader guards = reader.block("guards"), breath = reader.block("breath"), heals = reader.block("heals"),
                brewer = reader.block("brewer"), boss = reader.block("boss");
    const KindRow::Guards guarding{guards.count("aggro"), guards.count("leash"), guards.amount("healPerSec"),
                                   guards.amount("healAfterSec")};
    if (guards.is_there()) kind.guards = guarding;
    const KindRow::Breath breathing{breath.text("type"), breath.count("range"), breath.count("damage"),
                                    breath.amount("sizeTimes", 1.0)};
    if (!breathing.type.empty()) kind.breath = breathing;
    const KindRow::Heals healing{heals.count("amount"), heals.amount("everySec"), heals.count("cells")};
    if (healing.amount > 0 && healing.every_sec > 0 && healing.cells > 0) kind.heals = healing;
    const KindRow::Brewer brewing{brewer.elements("gathers"), brewer.count("reach")};
    if (brewer.is_there()) kind.brewer = brewing;
    const KindRow::Boss bossing{boss.amount("lootSec", 120.0)};
    if (boss.is_there()) kind.boss = bossing;
    kind.taunts = reader.block("taunts").count("cells");
    kind.fights = reader.block("fights").count("cells");
    kind.potters = object_or_null(reader.block("potters").leave({"restSec", "busySec", "walkCells", "reach", "by"}));
    reader.block("prowl").leave({"aggro"});
    kind.prowl = reader["prowl"];
    kind.roams = read_roams(reader.block("roams"));
    kind.ranges = reader.texts("ranges");
}

void read_spill(TableReader& spill) {
    constexpr int MOST_SPILLED = 100;
    spill.elements("kws");
    for (const char* key : {"min", "max"}) spill.whole(key, MOST_SPILLED);
}

Value read_spills(TableReader spills) {
    read_spill(spills);
    for (const Value& row : spills["roll"].items()) {
        TableReader roll = spills.of(row);
        read_spill(roll);
    }
    return spills["kws"].is_array() || spills["roll"].is_array() ? spills.row() : Value();
}

void read_gifts(KindRow& kind, TableReader& reader) {
    kind.generates = reader.block("generates").generates();
    for (const Value& block : reader["alsoGenerates"].items())
        if (const auto generates = reader.of(block).generates()) kind.also_generates.push_back(*generates);
    kind.spills = read_spills(reader.block("spills"));
    kind.drops = reader.elements("drops");
    kind.drop_chance = Numbers::hold_between(reader.real("dropChance").value_or(1.0), 0.0, 1.0);
    kind.drops_each = reader.flag("dropsEach");
    kind.rewards = reader.elements("rewards");
    kind.spawns = reader.text("spawns");
    kind.every_sec = reader.amount("everySec");
    kind.first_sec = reader.amount("firstSec");
    kind.max_alive = reader.count("maxAlive");
    kind.stop_to_win = reader.count("stopToWin");
    kind.waves = read_waves(reader);
}

}  // namespace

KindRow KindRow::read(std::string id, const Value& row, std::string& fault) {
    KindRow kind;
    kind.id = std::move(id);
    TableReader reader(fault, Text::format("the kind %s", kind.id), row);
    kind.stand_in = reader.word("standIn", Kinds::STAND_IN_SHAPES);
    read_looks(kind, reader);
    read_strength(kind, reader);
    read_place(kind, reader);
    read_ways(kind, reader);
    read_blocks(kind, reader);
    read_gifts(kind, reader);
    const Value& familiar = reader["familiar"];  // its keys are those of `Kinds::made_row`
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
