#include "rules/world/trigram_rows.h"

#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "wire/table_reader.h"

namespace {

constexpr int HIGHEST_LEVEL = 16;

std::size_t place_of(Trigram upper, Trigram lower) {
    return static_cast<std::size_t>(upper) * TRIGRAMS.size() + static_cast<std::size_t>(lower);
}

const ElementTable& table() { return ContentTable<ElementTable>::get(); }

constexpr std::array<std::string_view, 3> KINDS = {"flat", "liquid", "mountain"};  // as Ground::Kind has them

Ground::Kind kind_of(TableReader& reader, const Value& word) {
    const auto* known = std::find(KINDS.begin(), KINDS.end(), word.as_text());
    reader.check_word("kind of ground", word.as_text(), word.as_text().empty() || known != KINDS.end());
    return known == KINDS.end() ? Ground::Kind::FLAT : static_cast<Ground::Kind>(known - KINDS.begin());
}

// What the variant says wins over its type.
Ground read_ground(TableReader& reader, const Value& type, const Value& variant, Trigram lower) {
    const auto prop = [&](std::string_view key) -> const Value& {
        const Value* own = variant.find(key);
        return own ? *own : type[key];
    };
    Ground ground;
    ground.kind = kind_of(reader, prop("kind"));
    ground.passable = prop("passable").as_bool(true);
    ground.ramp = prop("ramp").as_bool();
    ground.swim = prop("swim").as_bool();
    ground.lava = ground.kind == Ground::Kind::LIQUID && lower == Trigram::FIRE;
    ground.mud = ground.kind == Ground::Kind::LIQUID && kind_of(reader, type["kind"]) != Ground::Kind::LIQUID;
    ground.level = prop("level").as_int<int>();
    if (ground.level < -HIGHEST_LEVEL || ground.level > HIGHEST_LEVEL) reader.refuse("lies too high");
    ground.sink = prop("sink").as_real(ground.sink);
    ground.wade = prop("wade").as_real(ground.wade);
    ground.tile = text_of(variant, "tile");
    ground.shape = text_of(variant, "shape");
    ground.colour = text_of(variant, "colour");
    const Value& generates = variant["generates"];
    const int usual_max = int_of(generates, "scatter") > 0 ? 1 : 0;  // nothing grows where it isn't told how much
    ground.generates = reader.generates(generates, {.max = usual_max});
    return ground;
}

Element read_element(TableReader& reader, int kw, const Value& row, const Value& type) {
    Element element;
    element.kw = kw;
    element.name = text_of(row, "name");
    element.upper = trigram_named(text_of(row, "upper"));
    element.lower = trigram_named(text_of(row, "lower"));
    element.rarity = text_of(row, "rarity");  // one that nobody knows counts as common
    element.colour = text_of(row, "colour");
    element.model = text_of(row, "model");
    element.desc = text_of(row, "desc");
    element.collect_text = text_of(row, "collectText");
    element.placeholder = flag_of(row, "placeholder");
    element.ground = read_ground(reader, type, row["groundVariant"], element.lower);
    return element;
}

TrigramRow read_trigram(std::string_view id, const Value& row) {
    TrigramRow trigram;
    trigram.name = row["name"].as_text(id);
    trigram.colour = text_of(row, "colour");
    const Value::Array& lines = row["lines"].items();
    for (std::size_t i = 0; i < trigram.lines.size() && i < lines.size(); ++i)
        trigram.lines[i] = lines[i].as_int() == 1 ? 1 : 0;
    trigram.ground_name = text_of(row["ground"], "name");
    if (row["ground"].has("plain")) trigram.plain = trigram_named(text_of(row["ground"], "plain"));
    return trigram;
}

}  // namespace

ElementTable ElementTable::read(const Value& file, std::string& fault) {
    ElementTable table;
    TableReader reader(fault);
    const Value& trigrams = file["trigrams"];
    for (std::size_t i = 0; i < TRIGRAMS.size(); ++i) {
        const std::string_view id = word_of(TRIGRAMS[i]);
        reader.at(Text::format("trigram %s", id));
        if (!trigrams[id]["ground"].is_object()) reader.refuse("has no ground");
        table.trigrams[i] = read_trigram(id, trigrams[id]);
    }

    table.by_kw[0].ground.kind = Ground::Kind::NONE;
    table.by_kw[0].ground.passable = false;
    table.kw_by_pair.fill(-1);
    for (const Value& row : file["elements"].items()) {
        const int kw = int_of<int>(row, "kw");
        reader.at(Text::format("hexagram %d", kw));
        const Trigram upper = reader.trigram(text_of(row, "upper")), lower = reader.trigram(text_of(row, "lower"));
        if (!GroundTypes::is_kw(kw)) reader.refuse("is none: they go from 1 to 64");
        if (!fault.empty()) return table;
        const auto at = static_cast<std::size_t>(kw);
        if (table.by_kw[at].kw != 0) reader.refuse("is there twice");
        if (!row["groundVariant"].is_object()) reader.refuse("has no groundVariant");
        table.by_kw[at] = read_element(reader, kw, row, trigrams[text_of(row, "lower")]["ground"]);
        table.kw_by_pair[place_of(upper, lower)] = kw;
    }
    reader.at("the table");
    for (std::size_t pair = 0; pair < table.kw_by_pair.size(); ++pair)
        if (table.kw_by_pair[pair] < 0)
            reader.refuse(Text::format("has no element that is %s over %s", word_of(TRIGRAMS[pair / 8]),
                                       word_of(TRIGRAMS[pair % 8])));

    const Ground& plain = table.by_kw[GroundTypes::DEFAULT_KW].ground;
    reader.at(Text::format("hexagram %d", GroundTypes::DEFAULT_KW));
    if (!plain.passable || plain.kind != Ground::Kind::FLAT || plain.level != 0 || plain.ramp)
        reader.refuse("must be open, flat ground");
    return table;
}

int GroundTypes::kw_of(Trigram upper, Trigram lower) {
    const bool is_pair = upper != Trigram::NONE && lower != Trigram::NONE;
    return is_pair ? table().kw_by_pair[place_of(upper, lower)] : -1;
}

int GroundTypes::plain_kw_for(Trigram lower) {
    return lower == Trigram::NONE ? -1 : kw_of(table().trigrams[static_cast<std::size_t>(lower)].plain, lower);
}

const TrigramRow& GroundTypes::row_of(Trigram trigram) { return table().trigrams[static_cast<std::size_t>(trigram)]; }

const Element* GroundTypes::element_of(std::int64_t kw) {
    return is_kw(kw) ? &table().by_kw[static_cast<std::size_t>(kw)] : nullptr;
}

const Ground& GroundTypes::ground_of(int kw) {
    if (const Element* element = element_of(kw)) return element->ground;
    if (kw != NO_GROUND) Log::error("no hexagram %d (want 1..64)", kw);
    return table().by_kw[NO_GROUND].ground;
}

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
