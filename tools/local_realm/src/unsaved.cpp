#include "local_realm/unsaved.h"

#include <algorithm>
#include <array>
#include <utility>

#include "local_realm/local_realm.h"

namespace {

// A round's reward is kept by itself: it has no place until it is laid again.
void lift(Value::Array& items, Value::Array& rewards, const Value& lifted) {
    int left = int_of<int>(lifted, "count");
    std::erase_if(items, [&](const Value& item) {
        const bool is_meant =
            left > 0 && std::ranges::all_of(std::array{"kw", "x", "y", "layer"},
                                            [&](const char* key) { return int_of(item, key) == int_of(lifted, key); });
        if (is_meant) --left;
        return is_meant;
    });
    std::erase_if(rewards, [&](const Value& kw) { return kw.as_int() == int_of(lifted, "kw") && left-- > 0; });
}

}  // namespace

void Unsaved::note(Change change) {
    change.number = ++_realm.records.told;
    _realm.records.unsaved.push_back(std::move(change));
}

std::int64_t Unsaved::latest() const { return _realm.records.told; }

void Unsaved::keep_price(const std::string& area_id, const AccountId& account, const std::string& spell) {
    std::vector<Change>& changes = _realm.records.unsaved;
    const auto is_for = [&](const Change& change, std::string_view what) {
        return change.area_id == area_id && change.account == account && change.paid_for == what;
    };
    const auto cast = std::find_if(changes.rbegin(), changes.rend(),
                                   [&](const Change& each) { return !each.paid.empty() && is_for(each, spell); });
    if (cast != changes.rend()) return void(cast->paid = {});
    for (Change& change : changes)
        if (is_for(change, "cauldron")) change.paid = {};
}

bool Unsaved::any_in(const std::string& area_id) const {
    return std::ranges::any_of(_realm.records.unsaved, [&](const Change& each) { return each.area_id == area_id; });
}

void Unsaved::settle(const std::string& area_id, std::int64_t up_to) {
    std::erase_if(_realm.records.unsaved,
                  [&](const Change& each) { return each.area_id == area_id && each.number <= up_to; });
}

bool Unsaved::make_up_for(const std::string& area_id, Value& state) {
    Records& records = _realm.records;
    settle(area_id, int_of(state, "toldUpTo"));  // the realm can have ended between the two files
    if (!any_in(area_id)) return true;

    // What happened there for a price has not happened: the bags are as before.
    for (Change& change : records.unsaved) {
        Account* account = change.area_id == area_id ? records.accounts.find(change.account) : nullptr;
        if (!account) continue;
        account->bag.put_in(std::exchange(change.paid, {}));
        account->bag.put_in(std::exchange(change.spilled, {}));
        account->bag.take_out(std::exchange(change.earned, {}));
    }
    if (!_realm.folder.keep(records)) return false;

    Value::Array entities = state["entities"].items(), items = state["groundItems"].items(),
                 rewards = state["spillLeft"].items();
    for (const Change& change : records.unsaved) {
        if (change.area_id != area_id) continue;
        lift(items, rewards, change.lifted);
        std::erase_if(entities, [&](const Value& entity) {
            return !change.left.empty() && text_of(entity, "entityId") == change.left;
        });
        if (change.came.is_object()) entities.push_back(change.came);
    }
    state.set("entities", std::move(entities));
    state.set("groundItems", std::move(items));
    if (state.has("spillLeft")) state.set("spillLeft", std::move(rewards));
    state.set("toldUpTo", latest());
    if (!_realm.folder.keep_area_state(area_id, state)) return false;
    settle(area_id, latest());
    return true;
}
