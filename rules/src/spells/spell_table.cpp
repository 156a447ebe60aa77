#include "rules/spells/spell_table.h"

#include <algorithm>

#include "core/lists.h"
#include "core/text.h"
#include "rules/spells/statuses.h"
#include "rules/spells/tower_rules.h"
#include "rules/wire/table_reader.h"
#include "rules/world/ground_types.h"
#include "spells/spell_numbers.h"

namespace {

// What is drawn of accidents, of those whom they tint, and over a cauldron.
constexpr std::array SHAPES = {"cloud", "ring", "bubbles", "star", "fork", "spiral", "fountain", "column"};
constexpr std::array PATTERNS = {"plain", "spots", "stripes", "checks"};
constexpr std::array PUFFS = {"jet", "halo", "column", "bloom", "leaves", "sparks", "swirl", "drift"};

template <class Block, std::size_t SIZE>
void read_numbers(TableReader& row, const std::array<SpellNumbers::Entry<Block>, SIZE>& entries, Block& block) {
    for (const auto& entry : entries)
        if (const auto number = row.real(entry.key, entry.most)) block.set_number(entry.key, *number);
}

SpellEffect read_effect(TableReader row) {
    SpellEffect effect;
    read_numbers(row, SpellNumbers::EFFECT, effect);
    effect.status = row.text("status");
    row.check_word("status", effect.status, effect.status.empty() || spells_give(effect.status));
    effect.kind = row.text("kind");
    effect.creature = row.text("creature");
    effect.look = row.text("look");
    return effect;
}

SpellTower read_tower(TableReader row) {
    SpellTower tower;
    read_numbers(row, SpellNumbers::TOWER, tower);
    tower.material = row.text("material", "stone");
    row.check_word("material", tower.material, holds(TowerRules::MATERIALS, tower.material));
    tower.blocks = row.flag("blocks");
    tower.attack = row.flag("attack", true);
    if (row["strike"].is_object()) tower.strike = read_effect(row.block("strike"));
    return tower;
}

// Of a key that is a number: -1 for any other.
int kw_of(std::string_view key) {
    const auto kw = Text::to_int(key);
    return kw && *kw >= 0 && *kw <= 64 ? static_cast<int>(*kw) : -1;
}

// By the words of the eight trigrams.
ByWord<std::string> read_words_by_nature(TableReader row) {
    ByWord<std::string> words;
    for (const auto& [key, word] : row.row().entries()) {
        row.trigram("nature", key);
        words[key] = row.text(key);
    }
    return words;
}

template <class Words>
std::map<Trigram, std::string> read_words_by_trigram(TableReader row, const Words& known) {
    std::map<Trigram, std::string> words;
    for (const auto& [key, word] : row.row().entries()) words[row.trigram("trigram", key)] = row.word(key, known);
    return words;
}

Delivery read_delivery(TableReader& reader, std::string_view word) {
    const Delivery delivery = delivery_named(word);
    reader.check_word("delivery", word, word.empty() || delivery != Delivery::NONE);
    return delivery;
}

void check_rarity(TableReader& reader, std::string_view rarity) {
    reader.check_word("rarity", rarity, holds(GroundTypes::RARITIES, rarity));
}

ByWord<int> read_cells_by_rarity(TableReader row) {
    ByWord<int> cells;
    for (const auto& [rarity, value] : row.row().entries()) {
        check_rarity(row, rarity);
        if (const auto count = row.whole(rarity, SpellNumbers::MOST_CELLS)) cells[rarity] = *count;
    }
    return cells;
}

constexpr std::array WATERS = {"water", "deep-water"};  // that a made thing may want to stand on

SpellMakes read_makes(TableReader row) {
    SpellMakes makes;
    makes.kind = row.text("kind");
    makes.any_of = row.texts("anyOf");
    makes.on = row.word("on", WATERS);
    makes.into_arms = row.word("into", std::array{"arms", "ground"}) == "arms";
    return makes;
}

SpellGround read_ground(TableReader row) {
    SpellGround ground;
    ground.to = row.whole("to", 64);
    ground.step = row.whole("step", 64);
    ground.ladder = row.text("ladder", ground.ladder);
    ground.side = row.whole("side", SpellNumbers::MOST_CELLS).value_or(ground.side);
    TableReader over = row.block("over");
    for (const auto& [key, value] : over.row().entries()) {
        const auto to = over.whole(key, 64);
        const int from = kw_of(key);
        over.check_word("ground", key, from >= 0);
        if (from >= 0 && to) ground.over[from] = *to;
    }
    return ground;
}

struct SpellType {
    std::string blurb;
    SpellEffect effect;
};

ByWord<SpellType> read_types(TableReader& reader) {
    ByWord<SpellType> types;
    for (const Value& row : reader.rows("types")) {
        TableReader type = reader.of(row, Text::format("the type %s", text_of(row, "id")));
        types[type.text("id")] = {type.text("blurb"), read_effect(type.block("effect"))};
    }
    return types;
}

SpellRow read_spell(TableReader row, const ByWord<SpellType>& types, const ByWord<std::string>& nature_lines) {
    SpellRow spell;
    spell.id = row.text("id");
    if (spell.id.empty()) row.refuse("has no id");
    spell.name = row.text("name", spell.id);
    spell.type = row.text("type");
    spell.category = row.text("category");

    spell.ingredients = row.elements("ingredients");
    for (const Value& order : row["also"].items()) spell.also.push_back(row.kws(order, 1));
    for (const Value& part : row["wild"].items()) {
        TableReader place = row.of(part);
        spell.wild.push_back(
            {place.whole("at", SpellNumbers::MOST).value_or(0), place.text("slot"), place.text("scales")});
    }

    // A key that is there, be it null, is the spell's own word.
    const auto type = types.find(spell.type);
    const bool typed = type != types.end();
    spell.blurb = typed && !row.has("blurb") ? type->second.blurb : row.text("blurb");
    spell.effect = typed && !row.has("effect") ? type->second.effect : read_effect(row.block("effect"));
    spell.nature = row.nature();
    const auto line = nature_lines.find(spell.nature);
    spell.nature_line = row.has("natureLine") || line == nature_lines.end() ? row.text("natureLine") : line->second;

    spell.delivery = read_delivery(row, row.text("delivery"));
    spell.material_line = row.text("materialLine");
    if (row["makes"].is_object()) spell.makes = read_makes(row.block("makes"));
    spell.on = row.word("on", WATERS);
    spell.own_land_only = !row.word("where", std::array{"own-land"}).empty();
    spell.becomes = row.text("becomes");
    if (const std::string& model = row.text("model"); !model.empty()) spell.model = model;
    spell.catalysts = row.elements("catalysts");
    if (row["ground"].is_object()) spell.ground = read_ground(row.block("ground"));
    if (row["tower"].is_object()) spell.tower = read_tower(row.block("tower"));
    spell.base = row.text("base", spell.id);
    spell.sign = row.text("sign");
    spell.sign_material = row.block("choices").text("material");
    return spell;
}

SpellCategory read_category(TableReader row, const ByWord<double>& waits) {
    SpellCategory category;
    category.id = row.text("id");
    category.name = row.text("name", category.id);
    category.blurb = row.text("blurb");
    category.where = row.text("where");
    category.groupings = row.texts("groupings");
    if (const std::string& puff = row.word("puff", PUFFS); !puff.empty()) category.puff = puff;
    category.cast_every_sec = row.real("castEverySec", SpellNumbers::MOST_SECONDS).value_or(0);
    for (const std::string& grouping : category.groupings) {
        const auto wait = waits.find(grouping);
        row.check_word("grouping", grouping, wait != waits.end());
        if (wait != waits.end()) category.cast_every_sec = std::max(category.cast_every_sec, wait->second);
    }
    return category;
}

void read_categories(SpellTable& table, TableReader& reader) {
    ByWord<double> waits;
    for (const Value& row : reader.rows("groupings")) {
        TableReader grouping = reader.of(row, Text::format("the grouping %s", text_of(row, "id")));
        waits[grouping.text("id")] = grouping.real("castEverySec", SpellNumbers::MOST_SECONDS).value_or(0);
    }
    for (const Value& row : reader.rows("categories"))
        table.categories.push_back(
            read_category(reader.of(row, Text::format("the category %s", text_of(row, "id"))), waits));
}

void read_slots(SpellTable& table, TableReader& reader, TableReader& tuning) {
    for (const auto& [id, row] : reader["slots"].entries()) {
        TableReader given = reader.of(row, Text::format("the slot %s", id));
        SpellSlot& slot = table.slots[id];
        slot.name = given.text("name");
        slot.says = given.text("says");
        const std::string &reads = given.word("reads", std::array{"times", "cells"}), &cells = given.text("table");
        if (reads == "times") slot.reads = SpellSlot::Reads::TIMES;
        if (reads != "cells") continue;
        slot.reads = SpellSlot::Reads::CELLS;
        given.check_word("table", cells, tuning.has(cells));
        slot.cells = read_cells_by_rarity(tuning.block(cells));
    }
}

void read_tuning(SpellTable& table, TableReader& tuning) {
    using SpellNumbers::MOST, SpellNumbers::MOST_CELLS;
    table.figured_at = tuning.whole("figuredAt", MOST).value_or(table.figured_at);
    TableReader sides = tuning.block("sideEffect"), rarities = tuning.block("rarityTimes"),
                natures = tuning.block("natures");
    table.near_cells = sides.whole("nearCells", MOST_CELLS).value_or(table.near_cells);
    table.sight_cells = sides.whole("sightCells", MOST_CELLS).value_or(table.sight_cells);
    table.burst_cells = sides.whole("burstCells", MOST_CELLS).value_or(table.burst_cells);
    table.ground_reach_cells = std::max(1, tuning.whole("groundReachCells", MOST_CELLS).value_or(1));
    table.pattern_by_upper = read_words_by_trigram(tuning.block("patternByUpper"), PATTERNS);
    for (const auto& [rarity, value] : rarities.row().entries()) {
        check_rarity(rarities, rarity);
        if (const auto times = rarities.real(rarity, MOST)) table.rarity_times[rarity] = *times;
    }
    for (const auto& [id, rungs] : tuning["groundLadders"].entries()) table.ground_ladders[id] = tuning.kws(rungs, 0);

    table.natures.circle = natures.texts("circle");
    for (const std::string& nature : table.natures.circle) natures.trigram("nature", nature);
    table.natures.names = read_words_by_nature(natures.block("names"));
    table.natures.strong = natures.real("strong", MOST).value_or(table.natures.strong);
    table.natures.weak = natures.real("weak", MOST).value_or(table.natures.weak);
}

void read_accident(SpellAccident& accident, TableReader row) {
    if (row.row().size() == 0) return row.refuse("is missing");
    accident.length = row.whole("length", SpellNumbers::MOST_CREATURES).value_or(accident.length);
    for (const auto& [key, who] : row["whoByKw"].entries()) {
        const int kw = kw_of(key);
        row.check_word("element", key, kw > 0);
        accident.who_by_kw[kw] = read_delivery(row, who.as_text());
    }
    for (const Value& who : row["whoOrder"].items()) accident.who_order.push_back(read_delivery(row, who.as_text()));
    if (!row["whoOrder"].is_array()) accident.who_order = {Delivery::SELF};
    accident.reach_by_rarity = read_cells_by_rarity(row.block("reachByRarity"));
    for (const std::string& word : row.texts("hurtsWith")) accident.hurts_with.push_back(row.trigram("trigram", word));
    accident.harmless_rarities = row.texts("harmlessRarities");
    for (const std::string& rarity : accident.harmless_rarities) check_rarity(row, rarity);
    accident.damage_per_reach = row.real("damagePerReach", SpellNumbers::MOST).value_or(0);
    accident.shape_by_upper = read_words_by_trigram(row.block("shapeByUpper"), SHAPES);
    accident.tint_seconds = row.real("tintSeconds", SpellNumbers::MOST_SECONDS).value_or(accident.tint_seconds);
}

// Battle spells are sent in some ways, and disguises in others.
void check_delivery(TableReader& reader, const SpellRow& spell) {
    using enum Delivery;
    const bool fights = spell.category == "attack" || spell.category == "defence";
    if (!fights && spell.category != "disguise") return;
    const std::array<Delivery, 4> ways =
        fights ? std::array{AHEAD, SELF, AREA, HOMING} : std::array{SELF, NEAR, FAR, BURST};
    if (spell.delivery == NONE) return reader.refuse("has no delivery");
    if (!holds(ways, spell.delivery))
        reader.refuse(
            Text::format("has the delivery \"%s\", which no %s has", word_of(spell.delivery), spell.category));
}

// Whatever a row names of this table is there.
void check_words(const SpellTable& table, std::string& fault) {
    std::vector<std::string> cast_keys;
    for (const SpellCategory& category : table.categories) cast_keys.push_back(category.id);
    for (const SpellRow& spell : table.spells) {
        TableReader row(fault, Text::format("the spell %s", spell.id));
        row.check_word("category", spell.category, spell.category.empty() || holds(cast_keys, spell.category));
        check_delivery(row, spell);
        if (spell.tower && !spell.tower->blocks && spell.type.empty())
            row.refuse("makes a tower that strikes, and has no type");
        for (const SpellWild& place : spell.wild) {
            if (spell.given_at(place.at) == 0) row.refuse("has a wild place outside its order");
            row.check_word("slot", place.slot, place.slot.empty() || table.slots.contains(place.slot));
        }
    }
}

// A spell is sent another way from one that stands for itself, not round and round.
void check_bases(const SpellTable& table, std::string& fault) {
    for (const SpellRow& spell : table.spells) {
        const SpellRow* base = &spell;
        for (std::size_t steps = 0; base->base != base->id; ++steps) {
            const auto next = table.by_id.find(base->base);
            if (next == table.by_id.end()) break;
            base = &table.spells[next->second];
            if (steps > table.spells.size())
                return TableReader(fault, Text::format("the spell %s", spell.id))
                    .refuse("is its own base by way of another");
        }
    }
}

void lay_brew_paths(SpellTable& table) {
    for (std::size_t i = 0; i < table.spells.size(); ++i) {
        const SpellRow& spell = table.spells[i];
        const auto lay = [&](std::vector<int> order) {
            if (order.empty()) return;  // it would end every brew at its first toss
            for (std::size_t at = 0; at < order.size(); ++at)
                if (spell.is_wild(static_cast<int>(at) + 1)) order[at] = 0;
            table.brew_paths.push_back({std::move(order), i});
        };
        lay(spell.ingredients);
        for (const std::vector<int>& order : spell.also) lay(order);
    }
}

}  // namespace

bool SpellRow::is_wild(int at) const {
    return std::any_of(wild.begin(), wild.end(), [&](const SpellWild& place) { return place.at == at; });
}

int SpellRow::given_at(int at) const {
    return at >= 1 && static_cast<std::size_t>(at) <= ingredients.size() ? ingredients[static_cast<std::size_t>(at) - 1]
                                                                         : 0;
}

SpellTable SpellTable::read(const Value& file, std::string& fault) {
    SpellTable table;
    TableReader reader(fault, "the table", file);
    table.stage = reader.whole("stage", SpellNumbers::MOST).value_or(table.stage);
    ByWord<std::string> nature_lines;
    {
        TableReader tuning = reader.of(reader["tuning"], "the tuning");
        read_tuning(table, tuning);
        read_slots(table, reader, tuning);
        nature_lines = read_words_by_nature(tuning.block("natureLines"));
    }
    read_categories(table, reader);
    read_accident(table.accident, reader.of(reader["accident"], "the accident block"));

    const ByWord<SpellType> types = read_types(reader);
    for (const auto& [id, type] : types) table.types.push_back(id);
    for (const Value& row : reader.rows("spells")) {
        const std::string& id = text_of(row, "id");
        table.by_id[id] = table.spells.size();
        table.spells.push_back(
            read_spell(reader.of(row, id.empty() ? "a spell" : Text::format("the spell %s", id)), types, nature_lines));
    }
    check_words(table, fault);
    check_bases(table, fault);
    lay_brew_paths(table);
    return table;
}
