#include "rules/things/kinds.h"

#include <map>
#include <unordered_map>

#include "core/lists.h"
#include "rules/wire/content_table.h"

namespace {

constexpr std::array<std::string_view, 12> STAND_IN_KEYS = {"standIn",   "family", "name",  "colour",
                                                            "footprint", "height", "hpMax", "speed",
                                                            "flies",     "blocks", "flat",  "jumpOver"};
constexpr std::array<std::string_view, 6> STAND_IN_SHAPES = {"person", "ball", "box", "pillar", "pyramid", "slab"};

bool is_shape(std::string_view word) { return holds(STAND_IN_SHAPES, word); }

Value with_familiar(const Value& row) {
    Value made = row;
    for (const auto& [key, value] : row["familiar"].entries()) made.set(key, value);
    return made;
}

}  // namespace

struct Kinds::State {
    explicit State(const Value& file) : stand_ins(file["standIns"]), stand_ins_hash(text_of(file, "standInsHash")) {
        const ValueObject& kinds = file["kinds"].entries();
        rows.reserve(kinds.size());
        for (const auto& [id, row] : kinds) {
            Value made = row["familiar"].size() > 0 ? with_familiar(row) : row;
            rows.push_back({KindRow::read(id, row), KindRow::read(id, made)});
            ids.push_back(id);
        }
        for (const Both& both : rows) by_id.emplace(both.plain.id, &both);
        if (!stand_ins.is_object()) stand_ins = Value::object();
    }

    struct Both {
        KindRow plain, made;
    };
    struct Learned {
        KindRow row;
        Value stand_in;
    };

    std::vector<Both> rows;
    std::vector<std::string> ids;
    std::unordered_map<std::string_view, const Both*> by_id;
    Value stand_ins;
    std::string stand_ins_hash;
    std::map<std::string, Learned, std::less<>> learned;
};

namespace {

Kinds::State* instead = nullptr;

Kinds::State& state() {
    if (instead) return *instead;
    static Kinds::State own(ContentFiles::read("ui/data/kinds.json"));
    return own;
}

const KindRow& find_row(std::string_view kind, bool made) {
    static const KindRow EMPTY;
    const Kinds::State& now = state();
    if (const auto known = now.by_id.find(kind); known != now.by_id.end())
        return made ? known->second->made : known->second->plain;
    const auto learned = now.learned.find(kind);
    return learned == now.learned.end() ? EMPTY : learned->second.row;
}

const Value& stand_in_row(std::string_view kind) {
    static const Value NONE;
    const Kinds::State& now = state();
    if (now.by_id.contains(kind)) return now.stand_ins[kind];
    const auto learned = now.learned.find(kind);
    return learned == now.learned.end() ? NONE : learned->second.stand_in;
}

}  // namespace

const KindRow& Kinds::row(std::string_view kind) { return find_row(kind, false); }
const KindRow& Kinds::made_row(std::string_view kind) { return find_row(kind, true); }

std::string_view Kinds::name_of(std::string_view kind) {
    const KindRow& known = row(kind);
    return known.id.empty() ? kind : std::string_view(known.name);
}

bool Kinds::has_kind(std::string_view kind) { return !row(kind).id.empty(); }
const std::vector<std::string>& Kinds::all_kinds() { return state().ids; }

std::vector<std::string> Kinds::body_sets() {
    std::vector<std::string> sets;
    for (const State::Both& both : state().rows) {
        const std::string& set = both.plain.body_set;
        if (!set.empty()) add_once(sets, set);
    }
    return sets;
}

const std::string& Kinds::stand_in_hash() { return state().stand_ins_hash; }
const Value& Kinds::stand_in_rows() { return state().stand_ins; }

const Value& Kinds::stand_ins_for_hello(const Value& told) {
    static const Value NONE;
    const std::string& own = stand_in_hash();
    return !told.is_text() || own.empty() || told.as_text() == own ? NONE : stand_in_rows();
}

int Kinds::learn(const Value& rows) {
    State& now = state();
    int fresh = 0;
    for (const auto& [kind, sent] : rows.entries()) {
        if (now.by_id.contains(kind) || !sent.is_object()) continue;
        Value row = Value::object();
        for (const std::string_view key : STAND_IN_KEYS)
            if (const Value* value = sent.find(key)) row.set(key, *value);
        if (!is_shape(text_of(row, "standIn"))) row.set("standIn", "box");
        if (!now.learned.contains(kind)) ++fresh;
        State::Learned& learned = now.learned[kind];
        learned.row = KindRow::read(kind, row);
        learned.stand_in = std::move(row);
    }
    return fresh;
}

bool Kinds::is_learned(std::string_view kind) { return !state().by_id.contains(kind) && has_kind(kind); }

std::string Kinds::stand_in_of(std::string_view kind) {
    const std::string& shape = text_of(stand_in_row(kind), "standIn");
    return is_shape(shape) ? shape : "person";
}

std::string Kinds::stand_in_colour_of(std::string_view kind) { return text_of(stand_in_row(kind), "colour"); }

Kinds::Instead::Instead(const Value& file) : _state(std::make_unique<State>(file)), _outer(instead) {
    instead = _state.get();
}
Kinds::Instead::~Instead() { instead = _outer; }
