#include "rules/spells/spell_table.h"

#include <algorithm>

#include "core/lists.h"
#include "core/text.h"
#include "rules/spells/statuses.h"
#include "rules/spells/tower_rules.h"
#include "rules/world/ground_types.h"
#include "spells/spell_numbers.h"
#include "wire/table_reader.h"

namespace {

template <class Block, std::size_t SIZE>
void read_numbers(TableReader& reader, const std::array<SpellNumbers::Entry<Block>, SIZE>& entries, const Value& row,
                  Block& block) {
    for (const auto& entry : entries)
        if (const auto number = reader.real(row, entry.key, entry.most)) block.set_number(entry.key, *number);
}

SpellEffect read_effect(TableReader& reader, const Value& row) {
    SpellEffect effect;
    read_numbers(reader, SpellNumbers::EFFECT, row, effect);
    effect.status = text_of(row, "status");
    effect.kind = text_of(row, "kind");
    effect.creature = text_of(row, "creature");
    effect.look = text_of(row, "look");
    return effect;
}

SpellTower read_tower(TableReader& reader, const Value& row) {
    SpellTower tower;
    read_numbers(reader, SpellNumbers::TOWER, row, tower);
    tower.material = row["material"].as_text("stone");
    tower.blocks = flag_of(row, "blocks");
    tower.attack = flag_of(row, "attack", true);
    if (row["strike"].is_object()) tower.strike = read_effect(reader, row["strike"]);
    return tower;
}

// Of a key that is a number: -1 for any other.
int kw_of(std::string_view key) {
    const auto kw = Text::to_int(key);
    return kw && *kw >= 0 && *kw <= 64 ? static_cast<int>(*kw) : -1;
}

std::vector<std::string> read_words(const Value& list) {
    std::vector<std::string> words;
    for (const Value& word : list.items()) words.push_back(word.as_text());
    return words;
}

ByWord<std::string> read_words_by_word(const Value& row) {
    ByWord<std::string> words;
    for (const auto& [key, word] : row.entries()) words[key] = word.as_text();
    return words;
}

std::map<Trigram, std::string> read_words_by_trigram(TableReader& reader, const Value& row) {
    std::map<Trigram, std::string> words;
    for (const auto& [key, word] : row.entries()) words[reader.trigram(key)] = word.as_text();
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

ByWord<int> read_cells_by_rarity(TableReader& reader, const Value& row) {
    ByWord<int> cells;
    for (const auto& [rarity, value] : row.entries()) {
        check_rarity(reader, rarity);
        if (const auto count = reader.whole(row, rarity, SpellNumbers::MOST_CELLS)) cells[rarity] = *count;
    }
    return cells;
}

constexpr std::array WATERS = {"water", "deep-water"};  // that a made thing may want to stand on

SpellMakes read_makes(TableReader& reader, const Value& row) {
    SpellMakes makes;
    makes.kind = text_of(row, "kind");
    makes.any_of = read_words(row["anyOf"]);
    makes.on = reader.word(row, "on", WATERS);
    makes.into_arms = text_of(row, "into") == "arms";
    return makes;
}

SpellGround read_ground(TableReader& reader, const Value& row) {
    SpellGround ground;
    ground.to = reader.whole(row, "to", 64);
    ground.step = reader.whole(row, "step", 64);
    ground.ladder = row["ladder"].as_text(ground.ladder);
    ground.side = reader.whole(row, "side", SpellNumbers::MOST_CELLS).value_or(ground.side);
    for (const auto& [key, value] : row["over"].entries()) {
        const auto to = reader.whole(row["over"], key, 64);
        if (const int from = kw_of(key); from >= 0 && to) ground.over[from] = *to;
    }
    return ground;
}

struct SpellType {
    std::string blurb;
    SpellEffect effect;
};

ByWord<SpellType> read_types(TableReader& reader, const Value& list) {
    ByWord<SpellType> types;
    for (const Value& row : list.items()) {
        reader.at(Text::format("the type %s", text_of(row, "id")));
        types[text_of(row, "id")] = {text_of(row, "blurb"), read_effect(reader, row["effect"])};
    }
    return types;
}

SpellRow read_spell(TableReader& reader, const Value& row, const ByWord<SpellType>& types, const Value& nature_lines) {
    SpellRow spell;
    spell.id = text_of(row, "id");
    reader.at(spell.id.empty() ? "a spell" : Text::format("the spell %s", spell.id));
    if (spell.id.empty()) reader.refuse("has no id");
    spell.name = row["name"].as_text(spell.id);
    spell.type = text_of(row, "type");
    spell.category = text_of(row, "category");

    spell.ingredients = reader.elements(row["ingredients"]);
    for (const Value& order : row["also"].items()) spell.also.push_back(reader.elements(order));
    for (const Value& place : row["wild"].items())
        spell.wild.push_back({reader.whole(place, "at", SpellNumbers::MOST).value_or(0), text_of(place, "slot"),
                              text_of(place, "scales")});

    // A key that is there, be it null, is the spell's own word.
    const auto type = types.find(spell.type);
    const bool typed = type != types.end();
    spell.blurb = typed && !row.has("blurb") ? type->second.blurb : text_of(row, "blurb");
    spell.effect = typed && !row.has("effect") ? type->second.effect : read_effect(reader, row["effect"]);
    spell.nature = text_of(row, "nature");
    spell.nature_line = row.has("natureLine") ? text_of(row, "natureLine") : text_of(nature_lines, spell.nature);

    spell.delivery = read_delivery(reader, text_of(row, "delivery"));
    spell.material_line = text_of(row, "materialLine");
    if (row["makes"].is_object()) spell.makes = read_makes(reader, row["makes"]);
    spell.on = reader.word(row, "on", WATERS);
    spell.own_land_only = !reader.word(row, "where", std::array{"own-land"}).empty();
    spell.becomes = text_of(row, "becomes");
    if (!text_of(row, "model").empty()) spell.model = text_of(row, "model");
    spell.catalysts = reader.elements(row["catalysts"]);
    if (row["ground"].is_object()) spell.ground = read_ground(reader, row["ground"]);
    if (row["tower"].is_object()) spell.tower = read_tower(reader, row["tower"]);
    spell.base = row["base"].as_text(spell.id);
    spell.sign = text_of(row, "sign");
    spell.sign_material = text_of(row["choices"], "material");
    return spell;
}

SpellCategory read_category(TableReader& reader, const Value& row, const ByWord<double>& waits) {
    SpellCategory category;
    category.id = text_of(row, "id");
    reader.at(Text::format("the category %s", category.id));
    category.name = row["name"].as_text(category.id);
    category.blurb = text_of(row, "blurb");
    category.where = text_of(row, "where");
    category.groupings = read_words(row["groupings"]);
    category.puff = row["puff"].as_text(category.puff);
    category.cast_every_sec = reader.real(row, "castEverySec", SpellNumbers::MOST_SECONDS).value_or(0);
    for (const std::string& grouping : category.groupings)
        if (const auto wait = waits.find(grouping); wait != waits.end())
            category.cast_every_sec = std::max(category.cast_every_sec, wait->second);
    return category;
}

void read_categories(SpellTable& table, TableReader& reader, const Value& file) {
    ByWord<double> waits;
    for (const Value& row : file["groupings"].items()) {
        reader.at(Text::format("the grouping %s", text_of(row, "id")));
        if (const auto wait = reader.real(row, "castEverySec", SpellNumbers::MOST_SECONDS))
            waits[text_of(row, "id")] = *wait;
    }
    for (const Value& row : file["categories"].items()) table.categories.push_back(read_category(reader, row, waits));
}

void read_slots(SpellTable& table, TableReader& reader, const Value& file) {
    for (const auto& [id, row] : file["slots"].entries()) {
        reader.at(Text::format("the slot %s", id));
        SpellSlot& slot = table.slots[id];
        slot.name = text_of(row, "name");
        slot.says = text_of(row, "says");
        const std::string& reads = text_of(row, "reads");
        if (reads == "times") slot.reads = SpellSlot::Reads::TIMES;
        if (reads != "cells") continue;
        slot.reads = SpellSlot::Reads::CELLS;
        slot.cells = read_cells_by_rarity(reader, file["tuning"][text_of(row, "table")]);
    }
}

void read_tuning(SpellTable& table, TableReader& reader, const Value& tuning) {
    using SpellNumbers::MOST, SpellNumbers::MOST_CELLS;
    reader.at("the tuning");
    table.figured_at = reader.whole(tuning, "figuredAt", MOST).value_or(table.figured_at);
    const Value& sides = tuning["sideEffect"];
    table.near_cells = reader.whole(sides, "nearCells", MOST_CELLS).value_or(table.near_cells);
    table.sight_cells = reader.whole(sides, "sightCells", MOST_CELLS).value_or(table.sight_cells);
    table.burst_cells = reader.whole(sides, "burstCells", MOST_CELLS).value_or(table.burst_cells);
    table.ground_reach_cells = std::max(1, reader.whole(tuning, "groundReachCells", MOST_CELLS).value_or(1));
    table.pattern_by_upper = read_words_by_trigram(reader, tuning["patternByUpper"]);
    for (const auto& [rarity, value] : tuning["rarityTimes"].entries()) {
        check_rarity(reader, rarity);
        if (const auto times = reader.real(tuning["rarityTimes"], rarity, MOST)) table.rarity_times[rarity] = *times;
    }
    for (const auto& [id, rungs] : tuning["groundLadders"].entries()) table.ground_ladders[id] = reader.grounds(rungs);

    const Value& natures = tuning["natures"];
    table.natures.circle = read_words(natures["circle"]);
    table.natures.names = read_words_by_word(natures["names"]);
    table.natures.strong = reader.real(natures, "strong", MOST).value_or(table.natures.strong);
    table.natures.weak = reader.real(natures, "weak", MOST).value_or(table.natures.weak);
}

void read_accident(SpellAccident& accident, TableReader& reader, const Value& row) {
    reader.at("the accident block");
    if (row.size() == 0) return reader.refuse("is missing");
    accident.length = reader.whole(row, "length", SpellNumbers::MOST_CREATURES).value_or(accident.length);
    for (const auto& [key, who] : row["whoByKw"].entries())
        if (const int kw = kw_of(key); kw > 0) accident.who_by_kw[kw] = read_delivery(reader, who.as_text());
    for (const Value& who : row["whoOrder"].items()) accident.who_order.push_back(read_delivery(reader, who.as_text()));
    if (!row["whoOrder"].is_array()) accident.who_order = {Delivery::SELF};
    accident.reach_by_rarity = read_cells_by_rarity(reader, row["reachByRarity"]);
    for (const Value& word : row["hurtsWith"].items()) accident.hurts_with.push_back(reader.trigram(word.as_text()));
    accident.harmless_rarities = read_words(row["harmlessRarities"]);
    for (const std::string& rarity : accident.harmless_rarities) check_rarity(reader, rarity);
    accident.damage_per_reach = reader.real(row, "damagePerReach", SpellNumbers::MOST).value_or(0);
    accident.shape_by_upper = read_words_by_trigram(reader, row["shapeByUpper"]);
    accident.tint_seconds = reader.real(row, "tintSeconds", SpellNumbers::MOST_SECONDS).value_or(accident.tint_seconds);
}

void check_status(TableReader& reader, const SpellEffect& effect) {
    reader.check_word("status", effect.status, effect.status.empty() || spells_give(effect.status));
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

// Whatever a row names is there, and once.
void check_words(const SpellTable& table, TableReader& reader) {
    std::vector<std::string> cast_keys;
    for (const SpellCategory& category : table.categories) {
        reader.at(Text::format("the category %s", category.id));
        if (!add_once(cast_keys, category.id)) reader.refuse("is there twice");
    }
    std::vector<std::string> ids;
    for (const SpellRow& spell : table.spells) {
        reader.at(Text::format("the spell %s", spell.id));
        if (!add_once(ids, spell.id)) reader.refuse("is there twice");
        reader.check_word("category", spell.category, spell.category.empty() || holds(cast_keys, spell.category));
        check_delivery(reader, spell);
        check_status(reader, spell.effect);
        if (spell.tower)
            reader.check_word("material", spell.tower->material, holds(TowerRules::MATERIALS, spell.tower->material));
        if (spell.tower && spell.tower->strike) check_status(reader, *spell.tower->strike);
        if (spell.tower && !spell.tower->blocks && spell.type.empty())
            reader.refuse("makes a tower that strikes, and has no type");
        for (const SpellWild& place : spell.wild) {
            if (spell.given_at(place.at) == 0) reader.refuse("has a wild place outside its order");
            reader.check_word("slot", place.slot, place.slot.empty() || table.slots.contains(place.slot));
        }
    }
}

// A spell is sent another way from one that stands for itself, not round and round.
void check_bases(const SpellTable& table, TableReader& reader) {
    for (const SpellRow& spell : table.spells) {
        const SpellRow* base = &spell;
        for (std::size_t steps = 0; base->base != base->id; ++steps) {
            const auto next = table.by_id.find(base->base);
            if (next == table.by_id.end()) break;
            base = &table.spells[next->second];
            if (steps <= table.spells.size()) continue;
            reader.at(Text::format("the spell %s", spell.id));
            return reader.refuse("is its own base by way of another");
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
    TableReader reader(fault);
    table.stage = reader.whole(file, "stage", SpellNumbers::MOST).value_or(table.stage);
    read_tuning(table, reader, file["tuning"]);
    read_slots(table, reader, file);
    read_categories(table, reader, file);
    read_accident(table.accident, reader, file["accident"]);

    const ByWord<SpellType> types = read_types(reader, file["types"]);
    for (const Value& row : file["spells"].items()) {
        table.by_id[text_of(row, "id")] = table.spells.size();
        table.spells.push_back(read_spell(reader, row, types, file["tuning"]["natureLines"]));
    }
    check_words(table, reader);
    check_bases(table, reader);
    lay_brew_paths(table);
    return table;
}
