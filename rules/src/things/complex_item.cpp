#include "rules/things/complex_item.h"

#include <algorithm>

#include "core/json.h"
#include "rules/spells/tower_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/ground_types.h"
#include "rules/world/occupancy.h"

bool Appearance::empty() const {
    return std::all_of(_picks.begin(), _picks.end(), [](const std::string& pick) { return pick.empty(); });
}

const std::string& Appearance::of(std::string_view field) const {
    static const std::string NOTHING;
    const auto* known = std::find(FIELDS.begin(), FIELDS.end(), field);
    return known == FIELDS.end() ? NOTHING : _picks[static_cast<std::size_t>(known - FIELDS.begin())];
}

void Appearance::read(const Value& picks) {
    if (!picks.is_object()) return;
    for (std::size_t i = 0; i < FIELDS.size(); ++i) _picks[i] = text_of(picks, FIELDS[i]);
}

void Appearance::write(JsonWriter& json) const {
    json.begin_object();
    for (std::size_t i = 0; i < FIELDS.size(); ++i) {
        json.key(FIELDS[i]);
        _picks[i].empty() ? json.null() : json.value(_picks[i]);
    }
    json.end_object();
}

Value Appearance::wire() const {
    Value picks = Value::object();
    for (std::size_t i = 0; i < FIELDS.size(); ++i)
        picks.set(FIELDS[i], _picks[i].empty() ? Value() : Value(_picks[i]));
    return picks;
}

ComplexItem ComplexItem::_make(Sort sort, EntityId id, const Cell& at, std::string kind) {
    ComplexItem item;
    item.sort = sort;
    item.id = std::move(id);
    item.grid_position = at;
    item.kind = std::move(kind);
    item.apply_kind_stats();
    return item;
}

ComplexItem ComplexItem::player(EntityId id, AccountId account, const Cell& at, std::string seed, std::string name) {
    ComplexItem body = _make(Sort::PLAYER, std::move(id), at, "player");
    body.account_id = std::move(account);
    body.character_seed = std::move(seed);
    body.display_name = std::move(name);
    return body;
}

ComplexItem ComplexItem::creature(EntityId id, const Cell& at, std::string kind) {
    return _make(Sort::CREATURE, std::move(id), at, std::move(kind));
}

ComplexItem ComplexItem::thing(EntityId id, const Cell& at, std::string kind) {
    return _make(Sort::THING, std::move(id), at, std::move(kind));
}

void ComplexItem::apply_kind_stats(bool made) {
    const KindRow& row = made ? Kinds::made_row(kind) : Kinds::row(kind);
    hp = hp_max = row.hp_max;
    speed = row.speed;
    attack = row.attack;
    defence = row.defence;
    attack_speed_sec = row.attack_speed_sec;
    const KindRow& own = Kinds::row(kind);
    nature = own.nature;
    blocks = own.blocks;
}

void ComplexItem::becomes_made() {
    const KindRow& row = Kinds::row(kind);
    if (row.family == Family::CREATURE && row.has_familiar) apply_kind_stats(true);
}

void ComplexItem::set_form(std::string_view new_form) {
    form = new_form == "player" ? std::string_view() : new_form;
    nature = Kinds::row(form.empty() ? kind : form).nature;
}

int ComplexItem::take_hit(int attackers_attack) {
    if (hp_max <= 0) return 0;
    const int dealt = std::min(hp, damage_of(attackers_attack, defence));
    hp -= dealt;
    return dealt;
}

int ComplexItem::damage_of(int attack, int defence) { return std::max(1, attack - defence); }

void ComplexItem::write_row(RowWriter& row) const {
    row.add("entityId", id).add("x", grid_position.x).add("y", grid_position.y).add("layer", grid_position.layer);
    row.add("kind", kind).add("seed", character_seed).add("displayName", display_name);
    if (facing != Way::NONE) row.add("facing", word_of(facing));
    if (sheds > 0) row.add("sheds", sheds);
    if (!says_region.empty()) row.add("region", says_region);
    if (!says_title.empty()) {
        row.add("title", says_title).add("text", says_text);
        if (!says_spell.empty()) row.add("spellId", says_spell);
    }
    if (tower_spec) row.add("tower", *tower_spec);
    if (cell_slot > 0) row.add("slot", cell_slot);
    if (!appearance.empty()) row.add("appearance", appearance);
    if (hp_max > 0) row.add("hp", hp).add("hpMax", hp_max);
    if (!form.empty()) row.add("form", form);
    if (!owner_account_id.empty()) {
        row.add("ownerAccountId", owner_account_id);
        if (is_pet) row.add("pet", true);
    }
}

void ComplexItem::write_dict(RowWriter& row) const {
    write_row(row);
    row.add("accountId", account_id);
    if (away_at_unix_ms > 0) row.add("awayAt", away_at_unix_ms);
    if (!loot.empty()) row.add("loot", Value::array(loot));
}

Value ComplexItem::to_dict() const {
    Value dict = Value::object();
    RowWriter row(dict);
    write_dict(row);
    return dict;
}

namespace {

ComplexItem of_its_sort(const Value& dict) {
    const std::string kind = dict["kind"].as_text("player");
    const std::string &id = text_of(dict, "entityId"), &account = text_of(dict, "accountId"),
                      &seed = text_of(dict, "seed"), &name = text_of(dict, "displayName");
    const Cell at{int_of<int>(dict, "x"), int_of<int>(dict, "y"), int_of<int>(dict, "layer")};
    if (kind == "player") return ComplexItem::player(id, account, at, seed, name);
    if (kind == "creature" || Kinds::row(kind).family == Family::CREATURE) return ComplexItem::creature(id, at, kind);
    ComplexItem thing = ComplexItem::thing(id, at, kind);
    thing.account_id = account;
    thing.character_seed = seed;
    thing.display_name = name;
    return thing;
}

void read_sign(ComplexItem& item, const Value& dict) {
    item.says_region = text_of(dict, "region");
    item.says_title = text_of(dict, "title");
    item.says_text = text_of(dict, "text");
    if (!item.says_title.empty()) item.says_spell = text_of(dict, "spellId");
}

// A spell-made tower has the health that its spell gave it.
void read_tower(ComplexItem& item, const Value& dict) {
    item.tower_spec = TowerRules::clean(dict["tower"]);
    const int hp_max = int_of<int>(dict, "hpMax");
    if (item.tower_spec && hp_max > 0) item.hp = item.hp_max = hp_max;
}

}  // namespace

ComplexItem EntityFactory::from_dict(const Value& dict) {
    ComplexItem item = of_its_sort(dict);
    item.appearance.read(dict["appearance"]);
    item.away_at_unix_ms = int_of(dict, "awayAt");
    if (const std::string& form = text_of(dict, "form"); Kinds::has_kind(form)) item.set_form(form);
    item.cell_slot = std::clamp(int_of<int>(dict, "slot"), 0, Occupancy::CAPACITY - 1);
    item.owner_account_id = text_of(dict, "ownerAccountId");
    item.is_pet = flag_of(dict, "pet");
    if (!item.owner_account_id.empty()) item.becomes_made();
    item.facing = PlacementRules::facing_of(item.kind, way_named(text_of(dict, "facing")));
    item.sheds = std::max(0, int_of<int>(dict, "sheds"));
    read_sign(item, dict);
    if (Kinds::row(item.kind).family == Family::TOWER) read_tower(item, dict);
    for (const Value& kw : dict["loot"].items())
        if (GroundTypes::is_kw(kw.as_int())) item.loot.push_back(kw.as_int<int>());
    if (item.hp_max > 0 && dict["hp"].is_number())
        item.hp = std::clamp(int_of<int>(dict, "hp", item.hp_max), 0, item.hp_max);
    return item;
}
