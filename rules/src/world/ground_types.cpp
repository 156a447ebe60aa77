#include "rules/world/ground_types.h"

#include "core/log.h"
#include "core/text.h"

namespace {

constexpr int HIGHEST_LEVEL = 16;

std::size_t place_of(Trigram upper, Trigram lower) {
    return static_cast<std::size_t>(upper) * TRIGRAMS.size() + static_cast<std::size_t>(lower);
}

const ElementTable& table() { return ContentTable<ElementTable>::get(); }

Ground::Kind kind_of(std::string_view word) {
    if (word == "liquid") return Ground::Kind::LIQUID;
    return word == "mountain" ? Ground::Kind::MOUNTAIN : Ground::Kind::FLAT;
}

// What the variant says wins over its type.
Ground read_ground(const Value& type, const Value& variant, Trigram lower) {
    const auto prop = [&](std::string_view key) -> const Value& {
        const Value* own = variant.find(key);
        return own ? *own : type[key];
    };
    Ground ground;
    ground.kind = kind_of(prop("kind").as_text());
    ground.passable = prop("passable").as_bool(true);
    ground.ramp = prop("ramp").as_bool();
    ground.swim = prop("swim").as_bool();
    ground.lava = ground.kind == Ground::Kind::LIQUID && lower == Trigram::FIRE;
    ground.mud = ground.kind == Ground::Kind::LIQUID && kind_of(text_of(type, "kind")) != Ground::Kind::LIQUID;
    ground.level = prop("level").as_int<int>();
    ground.sink = prop("sink").as_real(ground.sink);
    ground.wade = prop("wade").as_real(ground.wade);
    ground.tile = text_of(variant, "tile");
    ground.shape = text_of(variant, "shape");
    ground.colour = text_of(variant, "colour");
    ground.generates = variant["generates"].is_object() ? variant["generates"] : Value::object();
    return ground;
}

Element read_element(int kw, const Value& row, const Value& type) {
    Element element;
    element.kw = kw;
    element.name = text_of(row, "name");
    element.upper = trigram_named(text_of(row, "upper"));
    element.lower = trigram_named(text_of(row, "lower"));
    element.rarity = text_of(row, "rarity");
    element.colour = text_of(row, "colour");
    element.model = text_of(row, "model");
    element.desc = text_of(row, "desc");
    element.collect_text = text_of(row, "collectText");
    element.placeholder = flag_of(row, "placeholder");
    element.ground = read_ground(type, row["groundVariant"], element.lower);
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
    const Value& trigrams = file["trigrams"];
    for (std::size_t i = 0; i < table.trigrams.size(); ++i) {
        const std::string_view id = word_of(TRIGRAMS[i]);
        if (!trigrams[id]["ground"].is_object()) fault = Text::format("trigram %s has no ground", id);
        table.trigrams[i] = read_trigram(id, trigrams[id]);
    }

    table.by_kw[0].ground.kind = Ground::Kind::NONE;
    table.by_kw[0].ground.passable = false;
    table.by_kw[0].ground.generates = Value::object();
    table.kw_by_pair.fill(-1);
    for (const Value& row : file["elements"].items()) {
        const int kw = int_of<int>(row, "kw");
        const Trigram upper = trigram_named(text_of(row, "upper")), lower = trigram_named(text_of(row, "lower"));
        if (!GroundTypes::is_kw(kw) || upper == Trigram::NONE || lower == Trigram::NONE) {
            fault = Text::format("an element has the kw %d and the trigrams \"%s\" and \"%s\"", kw,
                                 text_of(row, "upper"), text_of(row, "lower"));
            continue;
        }
        if (!row["groundVariant"].is_object()) fault = Text::format("hexagram %d has no groundVariant", kw);
        const auto at = static_cast<std::size_t>(kw);
        table.by_kw[at] = read_element(kw, row, trigrams[text_of(row, "lower")]["ground"]);
        table.kw_by_pair[place_of(upper, lower)] = kw;
        const int level = table.by_kw[at].ground.level;
        if (level < -HIGHEST_LEVEL || level > HIGHEST_LEVEL) fault = Text::format("hexagram %d lies too high", kw);
    }
    for (std::size_t pair = 0; pair < table.kw_by_pair.size(); ++pair)
        if (table.kw_by_pair[pair] < 0)
            fault = Text::format("no element is %s over %s", word_of(TRIGRAMS[pair / 8]), word_of(TRIGRAMS[pair % 8]));

    const Ground& plain = table.by_kw[GroundTypes::DEFAULT_KW].ground;
    if (fault.empty() && (!plain.passable || plain.kind != Ground::Kind::FLAT || plain.level != 0 || plain.ramp))
        fault = Text::format("hexagram %d must be open, flat ground", GroundTypes::DEFAULT_KW);
    return table;
}

int GroundTypes::kw_of(Trigram upper, Trigram lower) {
    const bool is_pair = upper != Trigram::NONE && lower != Trigram::NONE;
    return is_pair ? table().kw_by_pair[place_of(upper, lower)] : -1;
}

int GroundTypes::plain_kw_for(Trigram lower) {
    return lower == Trigram::NONE ? -1 : kw_of(table().trigrams[static_cast<std::size_t>(lower)].plain, lower);
}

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
