#include "rules/things/kinds.h"

#include <utility>

#include "core/lists.h"
#include "rules/wire/table_reader.h"

namespace {

constexpr std::array<std::string_view, 12> STAND_IN_KEYS = {"standIn",   "family", "name",  "colour",
                                                            "footprint", "height", "hpMax", "speed",
                                                            "flies",     "blocks", "flat",  "jumpOver"};

bool is_shape(std::string_view word) { return holds(Kinds::STAND_IN_SHAPES, word); }

Value stand_in_from(const Value& kind) {
    Value row = Value::object();
    for (const std::string_view key : STAND_IN_KEYS)
        if (const Value* value = kind.find(key)) row.set(key, *value);
    return row;
}

Value with_familiar(const Value& row) {
    Value made = row;
    for (const auto& [key, value] : row["familiar"].entries())
        if (key != "scale") made.set(key, value);
    return made;
}

const KindTable& table() { return ContentTable<KindTable>::get(); }

Kinds::LearnedKinds& learned_kinds() {
    static Kinds::LearnedKinds learned;
    return learned;
}

const KindTable::Both* find_own(std::string_view kind) {
    const auto known = table().by_id.find(kind);
    return known == table().by_id.end() ? nullptr : &table().rows[known->second];
}

const Kinds::Learned* find_learned(std::string_view kind) {
    const auto known = learned_kinds().find(kind);
    return known == learned_kinds().end() ? nullptr : &known->second;
}

const KindRow& empty_or(const Kinds::Learned* learned) {
    static const KindRow EMPTY;
    return learned ? learned->row : EMPTY;
}

const Value& stand_in_row(std::string_view kind) {
    static const Value NONE;
    if (find_own(kind)) return table().stand_ins[kind];
    const Kinds::Learned* learned = find_learned(kind);
    return learned ? learned->stand_in : NONE;
}

}  // namespace

KindTable KindTable::read(const Value& file, std::string& fault) {
    KindTable table;
    TableReader reader(fault, "the table", file);
    if (const Value& rows = reader["standIns"]; rows.is_object()) table.stand_ins = rows;
    table.stand_ins_hash = reader.text("standInsHash");
    const ValueObject& kinds = reader["kinds"].entries();
    table.rows.reserve(kinds.size());
    table.is_tidy = table.stand_ins.size() == kinds.size();
    for (const auto& [id, row] : kinds) {
        table.is_tidy &= table.stand_ins[id] == stand_in_from(row);
        const Value& made = row["familiar"].size() > 0 ? with_familiar(row) : row;
        table.rows.push_back({KindRow::read(id, row, fault), KindRow::read(id, made, fault)});
        table.ids.push_back(id);
    }
    for (std::size_t i = 0; i < table.rows.size(); ++i) table.by_id.emplace(table.rows[i].plain.id, i);
    return table;
}

const KindRow& Kinds::row(std::string_view kind) {
    const KindTable::Both* own = find_own(kind);
    return own ? own->plain : empty_or(find_learned(kind));
}

const KindRow& Kinds::made_row(std::string_view kind) {
    const KindTable::Both* own = find_own(kind);
    return own ? own->made : empty_or(find_learned(kind));
}

std::string_view Kinds::name_of(std::string_view kind) {
    const KindRow& known = row(kind);
    return known.id.empty() ? kind : std::string_view(known.name);
}

bool Kinds::has_kind(std::string_view kind) { return !row(kind).id.empty(); }
const std::vector<std::string>& Kinds::all_kinds() { return table().ids; }

std::vector<std::string> Kinds::body_sets() {
    std::vector<std::string> sets;
    for (const KindTable::Both& both : table().rows) {
        const std::string& set = both.plain.body_set;
        if (!set.empty()) add_once(sets, set);
    }
    return sets;
}

bool Kinds::is_kin(std::string_view form, std::string_view kind) {
    if (form.empty()) return false;
    const std::string& body = row(form).body_set;
    return form == kind || (!body.empty() && body == row(kind).body_set);
}

const std::string& Kinds::stand_in_hash() { return table().stand_ins_hash; }
const Value& Kinds::stand_in_rows() { return table().stand_ins; }

const Value& Kinds::stand_ins_for_hello(const Value& told) {
    static const Value NONE;
    const std::string& own = stand_in_hash();
    return !told.is_text() || own.empty() || told.as_text() == own ? NONE : stand_in_rows();
}

int Kinds::learn(const Value& rows) {
    int fresh = 0;
    for (const auto& [kind, sent] : rows.entries()) {
        if (find_own(kind) || !sent.is_object()) continue;
        Value row = stand_in_from(sent);
        if (!is_shape(text_of(row, "standIn"))) row.set("standIn", "box");
        if (!find_learned(kind)) ++fresh;
        Learned& learned = learned_kinds()[kind];
        learned.row = KindRow::read(kind, row);
        learned.stand_in = std::move(row);
    }
    return fresh;
}

bool Kinds::is_learned(std::string_view kind) { return !find_own(kind) && has_kind(kind); }

std::string Kinds::stand_in_of(std::string_view kind) {
    const std::string& shape = text_of(stand_in_row(kind), "standIn");
    return is_shape(shape) ? shape : "person";
}

std::string Kinds::stand_in_colour_of(std::string_view kind) { return text_of(stand_in_row(kind), "colour"); }

Kinds::Instead::Instead(const Value& file) : _table(file), _outer(std::exchange(learned_kinds(), {})) {}
Kinds::Instead::~Instead() { learned_kinds() = std::move(_outer); }
