/*
 * Reads the table of trigrams and hexagrams and answers lookups in it. ElementTable::read takes
 * the trigrams first, then each element, whose ground is the variant laid over the ground of its
 * lower trigram. Faults are reported through the readers and reading goes on, so the caller must
 * look at `fault` before using the table. The GroundTypes functions look things up by number or by
 * pair in the table that ContentTable holds, and have an answer for numbers that don't exist.
 */
#include "rules/world/trigram_rows.h"

#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "rules/wire/table_reader.h"

namespace {

constexpr int HIGHEST_LEVEL = 16;

// One row of 8 for each upper trigram: upper 2 and lower 3 give 2 * 8 + 3 = 19. Neither may be
// NONE, so callers test for it first.
std::size_t place_of(Trigram upper, Trigram lower) {
    return static_cast<std::size_t>(upper) * TRIGRAMS.size() + static_cast<std::size_t>(lower);
}

const ElementTable& table() { return ContentTable<ElementTable>::get(); }

constexpr std::array<std::string_view, 3> KINDS = {"flat", "liquid", "mountain"};  // as Ground::Kind has them

// The position in KINDS is cast to the enum, so both must keep the same order. An empty word means
// flat without a fault; an unknown one is reported and becomes flat too.
Ground::Kind kind_of(TableReader& reader, const Value& word) {
    const auto* known = std::find(KINDS.begin(), KINDS.end(), word.as_text());
    reader.check_word("kind of ground", word.as_text(), word.as_text().empty() || known != KINDS.end());
    return known == KINDS.end() ? Ground::Kind::FLAT : static_cast<Ground::Kind>(known - KINDS.begin());
}

// What a type of ground and its variants may both say.
void check_shared(TableReader& ground) {
    ground.leave({"kind"});
    for (const char* key : {"passable", "ramp", "swim"}) ground.flag(key);
    for (const char* key : {"sink", "wade"}) ground.real(key);
    ground.real("level", HIGHEST_LEVEL);
}

// What the variant says wins over its type.
Ground read_ground(TableReader variant, const Value& type, Trigram lower) {
    check_shared(variant);
    // The choice is made for each key on its own: a variant that only says `passable` false
    // overrides that and keeps the level of its type.
    const auto prop = [&](std::string_view key) -> const Value& { return variant.has(key) ? variant[key] : type[key]; };
    Ground ground;
    ground.kind = kind_of(variant, prop("kind"));
    // Ground is passable unless something says otherwise, while ramp and swim have to be asked
    // for.
    ground.passable = prop("passable").as_bool(true);
    ground.ramp = prop("ramp").as_bool();
    ground.swim = prop("swim").as_bool();
    // Lava has no word of its own in the data: it is any liquid whose lower trigram is fire.
    ground.lava = ground.kind == Ground::Kind::LIQUID && lower == Trigram::FIRE;
    // Mud is liquid that only the variant makes so. A flat type with a liquid variant is mud; a
    // type that is liquid itself isn't.
    ground.mud = ground.kind == Ground::Kind::LIQUID && kind_of(variant, type["kind"]) != Ground::Kind::LIQUID;
    ground.level = prop("level").as_int<int>();
    ground.sink = prop("sink").as_real(ground.sink);
    ground.wade = prop("wade").as_real(ground.wade);
    ground.tile = variant.text("tile");
    ground.shape = variant.word("shape", std::array{"cone", "volcano", "boulder"});
    ground.colour = variant.colour("colour");
    const int usual_max =
        int_of(variant["generates"], "scatter") > 0 ? 1 : 0;  // nothing grows where it isn't told how much
    ground.generates = variant.block("generates").generates({.max = usual_max});
    return ground;
}

Element read_element(TableReader& reader, const Value& trigrams) {
    Element element;
    element.kw = reader["kw"].as_int<int>();
    element.name = reader.text("name");
    element.upper = reader.trigram("upper");
    element.lower = reader.trigram("lower");
    element.rarity = reader.word("rarity", GroundTypes::RARITIES);
    element.colour = reader.colour("colour");
    element.model = reader.text("model");
    element.desc = reader.text("desc");
    element.collect_text = reader.text("collectText");
    element.placeholder = reader.flag("placeholder");
    // The fault is noted, yet reading goes on, and the element takes what it can from its type.
    if (!reader["groundVariant"].is_object()) reader.refuse("has no groundVariant");
    const Value& type = trigrams[word_of(element.lower)]["ground"];
    element.ground = read_ground(reader.block("groundVariant"), type, element.lower);
    return element;
}

TrigramRow read_trigram(TableReader reader, std::string_view id) {
    TrigramRow trigram;
    trigram.name = reader.text("name", id);
    trigram.colour = reader.colour("colour");
    const Value::Array& lines = reader["lines"].items();
    // Surplus lines are ignored, missing ones keep their default, and whatever isn't 1 counts as
    // 0.
    for (std::size_t i = 0; i < trigram.lines.size() && i < lines.size(); ++i)
        trigram.lines[i] = lines[i].as_int() == 1 ? 1 : 0;
    TableReader ground = reader.block("ground");
    if (!ground.is_there()) reader.refuse("has no ground");
    trigram.ground_name = ground.text("name");
    if (ground.has("plain")) trigram.plain = ground.trigram("plain");
    check_shared(ground);
    return trigram;
}

}  // namespace

ElementTable ElementTable::read(const Value& file, std::string& fault) {
    ElementTable table;
    TableReader reader(fault, "the table", file);
    TableReader trigrams = reader.block("trigrams");
    // Rows are stored by position in TRIGRAMS and later fetched by enum value, so TRIGRAMS must
    // list the trigrams in the order of their values.
    for (std::size_t i = 0; i < TRIGRAMS.size(); ++i) {
        const std::string_view id = word_of(TRIGRAMS[i]);
        table.trigrams[i] = read_trigram({fault, Text::format("trigram %s", id), trigrams[id]}, id);
    }

    // Place 0 belongs to no hexagram. It is closed ground, for lookups that have no element to
    // show.
    table.by_kw[0].ground.kind = Ground::Kind::NONE;
    table.by_kw[0].ground.passable = false;
    // The -1 marks a pair without an element; the loop further down reports those that are left.
    table.kw_by_pair.fill(-1);
    for (const Value& row : reader["elements"].items()) {
        TableReader one(fault, Text::format("hexagram %d", int_of<int>(row, "kw")), row);
        Element element = read_element(one, trigrams.row());
        // Must come before the number is used as an index into by_kw.
        if (!GroundTypes::is_kw(element.kw)) {
            one.refuse("is none: they go from 1 to 64");
            continue;
        }
        Element& place = table.by_kw[static_cast<std::size_t>(element.kw)];
        // A kw of 0 means that the place is still empty. On a second row with the same number the
        // fault is noted and the later row replaces the earlier.
        if (place.kw != 0) one.refuse("is there twice");
        // Has to happen before the move below, and only for a full pair, as place_of can't take
        // NONE.
        if (element.upper != Trigram::NONE && element.lower != Trigram::NONE)
            table.kw_by_pair[place_of(element.upper, element.lower)] = element.kw;
        place = std::move(element);
    }
    // Undoes place_of: pair 19 is upper 19 / 8 = 2 over lower 19 % 8 = 3.
    for (std::size_t pair = 0; pair < table.kw_by_pair.size(); ++pair)
        if (table.kw_by_pair[pair] < 0)
            reader.refuse(Text::format("has no element that is %s over %s", word_of(TRIGRAMS[pair / 8]),
                                       word_of(TRIGRAMS[pair % 8])));

    // Checked last, when all rows are in.
    const Ground& plain = table.by_kw[GroundTypes::DEFAULT_KW].ground;
    if (!plain.passable || plain.kind != Ground::Kind::FLAT || plain.level != 0 || plain.ramp)
        TableReader(fault, Text::format("hexagram %d", GroundTypes::DEFAULT_KW)).refuse("must be open, flat ground");
    return table;
}

// Gives -1 if either half is NONE.
int GroundTypes::kw_of(Trigram upper, Trigram lower) {
    const bool is_pair = upper != Trigram::NONE && lower != Trigram::NONE;
    return is_pair ? table().kw_by_pair[place_of(upper, lower)] : -1;
}

// The row of the lower trigram names the upper one that makes its plain ground. If it names none,
// kw_of turns that into -1.
int GroundTypes::plain_kw_for(Trigram lower) {
    return lower == Trigram::NONE ? -1 : kw_of(table().trigrams[static_cast<std::size_t>(lower)].plain, lower);
}

const TrigramRow& GroundTypes::row_of(Trigram trigram) { return table().trigrams[static_cast<std::size_t>(trigram)]; }

// The number is tested at its full width before it becomes an index. The pointer leads into the
// shared table, so callers don't own it.
const Element* GroundTypes::element_of(std::int64_t kw) {
    return is_kw(kw) ? &table().by_kw[static_cast<std::size_t>(kw)] : nullptr;
}

// The caller gets a ground in any case. NO_GROUND is a proper question and stays quiet; another
// number without an element is logged and gets the same closed ground.
const Ground& GroundTypes::ground_of(int kw) {
    if (const Element* element = element_of(kw)) return element->ground;
    if (kw != NO_GROUND) Log::error("no hexagram %d (want 1..64)", kw);
    return table().by_kw[NO_GROUND].ground;
}

// Unlike ground_of, this logs NO_GROUND as an error too.
Trigram GroundTypes::lower_of(int kw) {
    if (const Element* element = element_of(kw)) return element->lower;
    Log::error("no hexagram %d (want 1..64)", kw);
    return Trigram::NONE;
}

Trigram GroundTypes::upper_of(int kw) {
    if (const Element* element = element_of(kw)) return element->upper;
    Log::error("no hexagram %d (want 1..64)", kw);
    return Trigram::NONE;
}
