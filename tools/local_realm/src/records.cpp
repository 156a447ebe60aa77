#include "local_realm/records.h"

#include <algorithm>
#include <type_traits>

#include "core/numbers.h"
#include "rules/world/ground_types.h"

namespace {

void take(const Value& value, std::string& into) { into = value.as_text(); }
void take(const Value& value, bool& into) { into = value.as_bool(); }
void take(const Value& value, int& into) { into = value.as_int<int>(); }
void take(const Value& value, std::int64_t& into) { into = value.as_int(); }
void take(const Value& value, Value& into) { into = value; }
void take(const Value& value, Bag& into) { into = Bag::read(value); }
void take(const Value& value, Place& into) {
    into = {text_of(value, "areaId"), {int_of<int>(value, "x"), int_of<int>(value, "y"), int_of<int>(value, "layer")}};
}
void take(const Value& value, std::optional<bool>& into) {
    if (value.is_bool()) into = value.as_bool();
}
void take(const Value& value, std::map<AccountId, Bag>& into) {
    for (const auto& [whose, rows] : value.entries()) into[whose] = Bag::read(rows);
}
template <class T>
void take(const Value& value, std::vector<T>& into) {
    for (const Value& item : value.items()) take(item, into.emplace_back());
}

template <class T>
Value give(const T& from) {
    return Value(from);
}
Value give(const Bag& from) { return from.wire(); }
Value give(const Place& from) {
    return Value::object({{"areaId", from.area_id}, {"x", from.at.x}, {"y", from.at.y}, {"layer", from.at.layer}});
}
Value give(const std::optional<bool>& from) { return from ? Value(*from) : Value(); }
Value give(const std::map<AccountId, Bag>& from) {
    Value bags = Value::object();
    for (const auto& [whose, bag] : from) bags.set(whose, bag.wire());
    return bags;
}
template <class T>
Value give(const std::vector<T>& from) {
    return Value::array(from);
}

// Each record names its fields once, for both ways.
template <class Record, class Visit>
void each_field(Record& it, const Visit& visit)
    requires std::is_same_v<std::remove_const_t<Record>, Account>
{
    visit("id", it.id);
    visit("bodyId", it.body_id);
    visit("email", it.email);
    visit("passwordHash", it.password_hash);
    visit("sessionDigests", it.session_digests);
    visit("displayName", it.display_name);
    visit("characterSeed", it.character_seed);
    visit("appearance", it.appearance);
    visit("form", it.form);
    visit("playsTag", it.plays_tag);
    visit("under13", it.under_13);
    visit("seen", it.seen);
    visit("bag", it.bag);
    visit("collected", it.collected);
    visit("spells", it.spells);
    visit("brewed", it.brewed);
    visit("spellFills", it.spell_fills);
    visit("spellBar", it.spell_bar);
    visit("quests", it.quests);
    visit("house", it.house);
    visit("wentInAt", it.went_in_at);
    visit("areaId", it.area_id);
    visit("body", it.body);
    visit("visited", it.visited);
    visit("notices", it.notices);
}

template <class Record, class Visit>
void each_field(Record& it, const Visit& visit)
    requires std::is_same_v<std::remove_const_t<Record>, Carryable>
{
    visit("id", it.id);
    visit("kind", it.kind);
    visit("holder", it.holder);
    visit("areaId", it.area_id);
    visit("x", it.at.x);
    visit("y", it.at.y);
    visit("layer", it.at.layer);
    visit("facing", it.facing);
    visit("madeBy", it.made_by);
    visit("belongsTo", it.belongs_to);
    visit("label", it.label);
    visit("colour", it.colour);
    visit("inside", it.inside);
    visit("ofOthers", it.of_others);
}

template <class Record, class Visit>
void each_field(Record& it, const Visit& visit)
    requires std::is_same_v<std::remove_const_t<Record>, Roamer>
{
    visit("id", it.id);
    visit("kind", it.kind);
    visit("areaId", it.area_id);
    visit("x", it.at.x);
    visit("y", it.at.y);
    visit("layer", it.at.layer);
}

template <class Record, class Visit>
void each_field(Record& it, const Visit& visit)
    requires std::is_same_v<std::remove_const_t<Record>, Change>
{
    visit("number", it.number);
    visit("areaId", it.area_id);
    visit("account", it.account);
    visit("paid", it.paid);
    visit("paidFor", it.paid_for);
    visit("kept", it.kept);
    visit("returned", it.returned);
    visit("spilled", it.spilled);
    visit("lifted", it.lifted);
    visit("left", it.left);
    visit("came", it.came);
}

template <class Record>
Record read_record(const Value& row) {
    Record record;
    each_field(record, [&](std::string_view key, auto& field) {
        if (const Value* value = row.find(key)) take(*value, field);
    });
    return record;
}

template <class Record>
Value write_record(const Record& record) {
    Value row = Value::object();
    each_field(record, [&](std::string_view key, const auto& field) { row.set(key, give(field)); });
    return row;
}

template <class Record>
Value write_all(const OrderedMap<std::string, Record>& records) {
    Value rows = Value::array();
    for (const auto& [id, record] : records) rows.push(record.wire());
    return rows;
}

// Files can name the Standing Cauldron like the pot that people brew in.
void name_anew(Account& account) {
    const std::string old = "cauldron", now = "standing-cauldron";
    std::ranges::replace(account.spells, old, now);
    std::ranges::replace(account.brewed, old, now);
    if (account.spell_bar.is_array()) std::ranges::replace(account.spell_bar.items(), Value(old), Value(now));
}

}  // namespace

Bag Bag::read(const Value& rows) {
    Bag bag;
    for (const Value& row : rows.items()) bag.put_in(int_of<int>(row, "kw"), int_of<int>(row, "quantity"));
    return bag;
}

Value Bag::wire() const {
    Value rows = Value::array();
    for (const auto& [kw, count] : _counts) rows.push(Value::object({{"kw", kw}, {"quantity", count}}));
    return rows;
}

int Bag::count_of(int kw) const {
    const auto found = _counts.find(kw);
    return found == _counts.end() ? 0 : found->second;
}

int Bag::put_in(int kw, int count) {
    const int taken = GroundTypes::is_kw(kw) ? Numbers::hold_between(count, 0, MOST - count_of(kw)) : 0;
    if (taken > 0) _counts[kw] += taken;
    return taken;
}

int Bag::take_out(int kw, int count) {
    const int taken = Numbers::hold_between(count, 0, count_of(kw));
    if (taken > 0 && (_counts[kw] -= taken) == 0) _counts.erase(kw);
    return taken;
}

void Bag::take_out(const Bag& other) {
    for (const auto& [kw, count] : other._counts) take_out(kw, count);
}

int Carryable::put_in(const AccountId& by, int kw, int count) {
    const int taken = inside.put_in(kw, count);
    if (taken > 0 && by != made_by) of_others[by].put_in(kw, taken);
    return taken;
}

void Carryable::take_out(const AccountId& by, int kw, int count) {
    const int taken = inside.take_out(kw, count);
    if (const auto own = of_others.find(by); own != of_others.end()) own->second.take_out(kw, taken);
    int missing = -inside.count_of(kw);
    for (const auto& [whose, part] : of_others) missing += part.count_of(kw);
    for (auto& [whose, part] : of_others) missing -= part.take_out(kw, missing);
    std::erase_if(of_others, [](const auto& part) { return part.second.empty(); });
}

Account Account::read(const Value& row) {
    Account account = read_record<Account>(row);
    name_anew(account);
    return account;
}
Value Account::wire() const { return write_record(*this); }
Carryable Carryable::read(const Value& row) { return read_record<Carryable>(row); }
Value Carryable::wire() const { return write_record(*this); }
Roamer Roamer::read(const Value& row) { return read_record<Roamer>(row); }
Value Roamer::wire() const { return write_record(*this); }
Change Change::read(const Value& row) { return read_record<Change>(row); }
Value Change::wire() const { return write_record(*this); }

Records Records::read(const Value& file) {
    Records records;
    records.born_ms = int_of(file, "bornMs");
    take(file["residents"], records.residents);
    for (const char* key : {"accounts", "villagers"})
        for (const Value& row : file[key].items()) records.accounts.set(text_of(row, "id"), Account::read(row));
    for (const Value& row : file["carryables"].items())
        records.carryables.set(text_of(row, "id"), Carryable::read(row));
    for (const Value& row : file["herd"].items()) records.herd.set(text_of(row, "id"), Roamer::read(row));
    take(file["furnished"], records.furnished);
    take(file["abandoned"], records.abandoned);
    records.told = int_of(file, "told");
    for (const Value& row : file["unsaved"].items()) records.unsaved.push_back(Change::read(row));
    return records;
}

Value Records::wire() const {
    Value players = Value::array(), villagers = Value::array();
    for (const auto& [id, account] : accounts) (id.starts_with(VILLAGER) ? villagers : players).push(account.wire());
    Value changes = Value::array();
    for (const Change& change : unsaved) changes.push(change.wire());
    return Value::object({{"bornMs", born_ms},
                          {"residents", give(residents)},
                          {"accounts", std::move(players)},
                          {"villagers", std::move(villagers)},
                          {"carryables", write_all(carryables)},
                          {"herd", write_all(herd)},
                          {"furnished", give(furnished)},
                          {"abandoned", give(abandoned)},
                          {"told", told},
                          {"unsaved", std::move(changes)}});
}
