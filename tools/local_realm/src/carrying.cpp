#include "local_realm/carrying.h"

#include <algorithm>
#include <utility>

#include "local_realm/area_desk.h"
#include "local_realm/area_states.h"
#include "local_realm/bags.h"
#include "local_realm/lands.h"
#include "local_realm/local_realm.h"
#include "local_realm/notices.h"
#include "local_realm/quest_log.h"
#include "local_realm/secrets.h"
#include "local_realm/unsaved.h"
#include "rules/homes/land_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/free_cells.h"

namespace {

// With the keys by which an area knows what is answered.
Answer result(std::string type, const Value& payload, std::string_view refusal = {}) {
    Value about = Value::object({{"ok", refusal.empty()}});
    for (const char* key : {"accountId", "entityId", "carryableId", "castId", "kw"})
        if (payload.has(key)) about.set(key, payload[key]);
    if (!refusal.empty()) about.set("refusal", refusal);
    return {std::move(type), std::move(about)};
}

}  // namespace

// What somebody reads whose things were in a lost chest.
struct SavedWords {
    const char *in_bag, *at_home, *in_both;
};

Carrying::Carrying(LocalRealm& realm) : _realm(realm), _things(realm.records.carryables) {
    using Area = const std::string&;
    AreaDesk& areas = *realm.from_areas;
    areas.on("carry_pick_up",
             [this](Area area, Account& account, const Value& payload) { return _pick_up(area, account, payload); });
    areas.on("carry_put_down",
             [this](Area area, Account& account, const Value& payload) { return _put_down(area, account, payload); });
    areas.on("carry_new", [this, &realm](Area area, Account& account, const Value& payload) {
        const Answer answer = _make_into_arms(account, payload);
        if (!flag_of(answer.payload, "ok")) return answer;
        realm.unsaved->note({.area_id = area, .account = account.id, .kept = text_of(payload, "spellId")});
        if (account.area_id != area) _tell_arms_of(account);  // it was made as they left
        return answer;
    });
    areas.on("chest_open", [this](Area area, Account& account, const Value& payload) {
        return _look_inside(area, account, payload);
    });
    areas.on("chest_move",
             [this](Area area, Account& account, const Value& payload) { return _move(area, account, payload); });
    for (const std::string type : {"carry_burn", "carry_destroy"})
        areas.on(type, [this, type](Area area, const Value& payload) {
            if (Carryable* thing = _at_hand(area, payload)) _lose(*thing);
            return result(type + "_result", payload);
        });
}

// What somebody carries is theirs. But on their own land they move what guests keep there, and it stays the guests'.
AccountId Carrying::_whose(const Carryable& thing, const std::string& in_area) {
    return thing.holder.empty() || in_area == World::land_of(thing.holder) ? thing.owner() : thing.holder;
}

// An area goes by `madeBy` where it lets guests lift and open only what is theirs.
Value Carrying::_row_of(const Carryable& thing, const std::string& in_area) const {
    Value row = Value::object({{"id", thing.id}, {"kind", thing.kind}});
    if (const AccountId owner = _whose(thing, in_area); !owner.empty()) row.set("madeBy", owner);
    if (const std::string label = _realm.lands->label_of(thing); !label.empty()) row.set("label", label);
    if (!thing.colour.empty()) row.set("colour", thing.colour);
    return row;
}

Value Carrying::_place_of(const Carryable& thing) const {
    Value row = _row_of(thing, thing.area_id);
    row.set("x", thing.at.x);
    row.set("y", thing.at.y);
    row.set("layer", thing.at.layer);
    row.set("facing", thing.facing);
    return row;
}

Carryable& Carrying::make(Carryable thing) {
    thing.id = Secrets::new_token().substr(0, 12);
    const std::string id = thing.id;
    return _things.set(id, std::move(thing));
}

Value Carrying::standing_in(const std::string& area_id) const {
    Value rows = Value::array();
    for (const auto& [id, thing] : std::as_const(_things)) {
        if (thing.area_id == area_id) rows.push(_place_of(thing));
    }
    return rows;
}

const Carryable* Carrying::_in_arms_of(const AccountId& account) const {
    for (const auto& [id, thing] : std::as_const(_things))
        if (thing.holder == account) return &thing;
    return nullptr;
}

Value Carrying::held_by(const AccountId& account, const std::string& in_area) const {
    const Carryable* thing = _in_arms_of(account);
    return thing ? _row_of(*thing, in_area) : Value();
}

// A way into a land that is no more leads nowhere. The way out stands for as long as anybody is in there.
void Carrying::forget(const AccountId& account) {
    for (auto& [id, thing] : _things) {
        thing.of_others.erase(account);
        if (thing.belongs_to == account) thing.belongs_to.clear();
        const bool is_way_in =
            thing.made_by == account && LandRules::is_portal_kind(thing.kind) && !LandRules::is_inside(thing.kind);
        if (thing.holder != account && World::owner_of(thing.area_id) != account && !is_way_in) continue;
        const AccountId owner = thing.owner();
        if (owner != account && _realm.records.accounts.contains(owner)) {
            _bring_home(thing, owner);
        } else {
            if (is_way_in) _vanish(thing);
            _give_others_theirs(thing);
            _things.erase(id);
        }
    }
}

// Gone for its area, but not what lies in it: each has their own back, in the bag or at home.
void Carrying::_lose(Carryable& thing) {
    _give_others_theirs(thing);
    if (thing.inside.empty() || !_realm.records.accounts.contains(thing.made_by))
        return void(_things.erase(std::string(thing.id)));
    _save(thing, thing.holder,
          {.in_bag = "Your chest is gone. What was in it is in your bag.",
           .at_home = "Your chest is back in your home, with all that was in it.",
           .in_both = "Your chest is back in your home, with what your bag has no room for."});
}

// As if it had lain in a chest of their own. What somebody leaves who is no more is the maker's.
void Carrying::_give_others_theirs(Carryable& chest) {
    for (const auto& [whose, part] : std::exchange(chest.of_others, {})) {
        if (!_realm.records.accounts.contains(whose)) continue;
        chest.inside.take_out(part);
        _save(make({.kind = chest.kind, .made_by = whose, .inside = part}), chest.holder,
              {.in_bag = "A chest with things of yours is gone. They are in your bag.",
               .at_home = "A chest with things of yours is gone. They are in a chest in your home.",
               .in_both = "A chest with things of yours is gone. Your home has what your bag has no room for."});
    }
}

void Carrying::_save(Carryable& chest, const AccountId& bearer, const SavedWords& words) {
    Account& maker = *_realm.records.accounts.find(chest.made_by);
    const bool falls = bearer == maker.id;  // he may be dying, and his bag spills next
    Bag left = chest.inside;
    if (!falls)
        for (const Value& pile : chest.inside.wire().items()) {
            const int kw = int_of<int>(pile, "kw");
            left.take_out(kw, _realm.bags->change(maker, kw, int_of<int>(pile, "quantity")));
        }
    if (left.empty()) {
        Notices::write(maker, words.in_bag);
        return void(_things.erase(std::string(chest.id)));
    }
    Notices::write(maker, left == chest.inside ? words.at_home : words.in_both);
    chest.inside = std::move(left);
    _bring_home(chest, maker.id);
}

void Carrying::_vanish(const Carryable& thing) const {
    _realm.from_areas->tell(thing.area_id, "carry_remove", Value::object({{"carryableId", thing.id}}));
}

void Carrying::_bring_home(Carryable& thing, const AccountId& whose) {
    const std::string home = World::home_of(whose);
    _realm.area_states->furnish(home);
    bring_back(thing, {home, _realm.world.find(home)->entry});
}

// There, or as near as it may be put down.
CarryRules::PutDown Carrying::_room_for(std::string_view kind, const Place& place) const {
    const std::string& area_id = place.area_id;
    const WorldArea& area = *_realm.world.find(area_id);
    AreaGrid grid = AreaGrid::build_for_area(area.width, area.height, area.layers);
    grid.apply_ground(AreaGrid::decode_ground(area.ground));
    grid.apply_portal_list(area.portals);
    SpotSet solid, flat, doors;
    for (const auto& [id, thing] : std::as_const(_things)) {
        if (thing.area_id != area_id) continue;
        SpotSet& covered = Kinds::row(thing.kind).flat ? flat : LandRules::is_portal_kind(thing.kind) ? doors : solid;
        for (const Cell& cell : PlacementRules::cells_facing(thing.kind, thing.at, way_named(thing.facing))) {
            covered.insert(cell);
            if (&covered == &solid) grid.set_soft_block(cell);
        }
    }
    const Occupancy nobody;
    const CarryRules::Around around{grid, nobody, {area.entry}, solid, flat, doors};
    const auto put_down = [&](const Cell& from) { return CarryRules::put_down(around, from, Way::SOUTH, kind); };
    const std::optional<Cell> from = FreeCells::nearest(
        grid, place.at, [&](const Cell& cell) { return put_down(cell).result == CarryRules::Drop::STAND; });
    return put_down(from.value_or(place.at));
}

void Carrying::bring_back(Carryable& thing, const Place& to) {
    const Account* holder = _realm.records.accounts.find(thing.holder);
    const CarryRules::PutDown where = _room_for(thing.kind, to);
    _vanish(thing);
    thing.holder.clear();
    thing.area_id = to.area_id;
    thing.at = where.cell;
    thing.facing = word_of(where.facing);
    _realm.from_areas->tell(to.area_id, "carry_stand", _place_of(thing));
    if (holder) _tell_arms_of(*holder);
}

void Carrying::tell_again(const std::string& area_id) const {
    for (Value thing : standing_in(area_id).items()) {
        thing.set("again", true);
        _realm.from_areas->tell(area_id, "carry_stand", thing);
    }
}

void Carrying::_tell_arms_of(const Account& account) const {
    _realm.from_areas->tell(account.area_id, "carry_update",
                            Value::object({{"accountId", account.id},
                                           {"entityId", account.body_id},
                                           {"carrying", held_by(account.id, account.area_id)}}));
}

Carryable* Carrying::_at_hand(const std::string& area_id, const Value& payload) {
    Carryable* thing = _things.find(text_of(payload, "carryableId"));
    if (!thing) return nullptr;
    const bool is_at_hand =
        thing->holder.empty() ? thing->area_id == area_id : thing->holder == text_of(payload, "accountId");
    return is_at_hand ? thing : nullptr;
}

Answer Carrying::_pick_up(const std::string& area_id, const Account& account, const Value& payload) {
    Carryable* thing = _at_hand(area_id, payload);
    if (!thing) return result("carry_pick_up_result", payload, "NOT_HERE");
    if (thing->holder.empty() && _in_arms_of(account.id)) return result("carry_pick_up_result", payload, "HANDS_FULL");
    if (thing->holder.empty() && account.area_id != area_id)  // they have left
        return result("carry_pick_up_result", payload, "NOT_HERE");
    thing->holder = account.id;
    thing->area_id.clear();
    thing->belongs_to = _whose(*thing, area_id);
    Answer answer = result("carry_pick_up_result", payload);
    answer.payload.set("carrying", _row_of(*thing, area_id));
    return answer;
}

Answer Carrying::_put_down(const std::string& area_id, const Account& account, const Value& payload) {
    Carryable* thing = _at_hand(area_id, payload);
    if (!thing) return result("carry_put_down_result", payload, "NOT_HELD");
    thing->belongs_to = _whose(*thing, area_id);
    thing->holder.clear();
    thing->area_id = area_id;
    thing->at = {int_of<int>(payload, "x"), int_of<int>(payload, "y"), int_of<int>(payload, "layer")};
    thing->facing = text_of(payload, "facing");
    if (thing->made_by.empty()) thing->made_by = account.id;
    if (account.area_id != area_id) _tell_arms_of(account);  // it stayed behind as they left
    return result("carry_put_down_result", payload);
}

Answer Carrying::_make_into_arms(const Account& account, const Value& payload) {
    // Each area's process counts its casts anew.
    std::string& made = _made[text_of(payload, "spawnToken") + text_of(payload, "castId")];
    if (made.empty()) {
        if (_in_arms_of(account.id)) return result("carry_new_result", payload, "HANDS_FULL");
        made = make({.kind = text_of(payload, "kind"), .holder = account.id, .made_by = account.id}).id;
    }
    const Carryable* thing = _things.find(made);
    if (!thing) return result("carry_new_result", payload, "GONE");
    Answer answer = result("carry_new_result", payload);
    answer.payload.set("carrying", _row_of(*thing, account.area_id));
    return answer;
}

Answer Carrying::_look_inside(const std::string& area_id, const Account& account, const Value& payload) {
    const Carryable* chest = _at_hand(area_id, payload);
    if (!chest) return result("chest_contents", payload, "NOT_HERE");
    Answer answer = result("chest_contents", payload);
    answer.payload.set("items", chest->inside.wire());
    answer.payload.set("bag", account.bag.wire());
    return answer;
}

Answer Carrying::_move(const std::string& area_id, Account& account, const Value& payload) {
    Carryable* chest = _at_hand(area_id, payload);
    if (!chest) return result("chest_move_result", payload, "NOT_HERE");
    const int kw = int_of<int>(payload, "kw");
    const bool into_chest = text_of(payload, "to") == "chest";
    const int meant = std::min(int_of<int>(payload, "n"), (into_chest ? account.bag : chest->inside).count_of(kw));
    const int moved = into_chest ? chest->put_in(account.id, kw, meant) : _realm.bags->put_in(account, kw, meant).count;
    if (into_chest) {
        account.bag.take_out(kw, moved);
        _realm.quests->look(account);
    } else {
        chest->take_out(account.id, kw, moved);
    }
    Answer answer = result("chest_move_result", payload);
    answer.payload.set("moved", moved);
    answer.payload.set("bag", account.bag.count_of(kw));
    answer.payload.set("chest", chest->inside.wire());
    return answer;
}
