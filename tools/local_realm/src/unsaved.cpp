#include "local_realm/unsaved.h"

#include <algorithm>
#include <array>
#include <limits>
#include <ranges>
#include <utility>
#include <vector>

#include "core/lists.h"
#include "local_realm/bags.h"
#include "local_realm/local_realm.h"

// The part of an area's saved state that bags have to do with.
class Unsaved::Saved {
public:
    explicit Saved(const Value& state)
        : _lying(state["groundItems"].items()),
          _rewards(state["spillLeft"].items()),
          _receipts(state["receipts"].items()) {}

    void write(Value& state) && {
        state.set("groundItems", std::move(_lying));
        if (state.has("spillLeft")) state.set("spillLeft", std::move(_rewards));
        if (state.has("receipts")) state.set("receipts", std::move(_receipts));
    }

    // Each tells how many it has struck out.
    int lift(const Value& lifted) {
        const int kw = int_of<int>(lifted, "kw"), count = int_of<int>(lifted, "count");
        // What has hopped aside since lies elsewhere there, but under the same id.
        int found = _strike(_lying, count, [&](const Value& item) {
            return int_of<int>(item, "kw") == kw && holds(lifted["ids"].items(), item["id"]);
        });
        found += _strike(_lying, count - found, [&](const Value& item) {
            return std::ranges::all_of(std::array{"kw", "x", "y", "layer"},
                                       [&](const char* key) { return int_of(item, key) == int_of(lifted, key); });
        });
        // A round's reward is kept by itself: it has no place until it is laid again.
        return found + _strike(_rewards, count - found, [&](const Value& reward) { return reward.as_int() == kw; });
    }
    int give_back(const AccountId& to, int kw, int count) {
        int found = 0;
        for (Value& receipt : _receipts) {
            if (text_of(receipt, "accountId") != to) continue;
            for (Value& item : receipt.entries().find("items")->items()) {
                if (int_of<int>(item, "kw") != kw) continue;
                const int owed = int_of<int>(item, "delta"), struck = std::min(owed, count - found);
                item.set("delta", owed - struck);
                found += struck;
            }
        }
        return found;
    }
    int give_back_lying(const AccountId& to, int kw, int count) {
        return _strike(_lying, count,
                       [&](const Value& item) { return text_of(item, "of") == to && int_of<int>(item, "kw") == kw; });
    }
    int keep_price(const AccountId& account, std::string_view reason, int count) {
        return _strike(_receipts, count, [&](const Value& receipt) {
            return text_of(receipt, "accountId") == account && text_of(receipt, "reason") == reason;
        });
    }

private:
    template <class IsMeant>
    static int _strike(Value::Array& rows, int most, IsMeant&& is_meant) {
        int struck = 0;
        std::erase_if(rows, [&](const Value& row) { return struck < most && is_meant(row) && ++struck > 0; });
        return struck;
    }

    Value::Array _lying, _rewards, _receipts;
};

void Unsaved::note(Change change) {
    change.number = ++_realm.records.told;
    _realm.records.unsaved.push_back(std::move(change));
}

std::int64_t Unsaved::latest() const { return _realm.records.told; }

bool Unsaved::any_in(const std::string& area_id) const {
    return std::ranges::any_of(_realm.records.unsaved, [&](const Change& each) { return each.area_id == area_id; });
}

void Unsaved::settle(const std::string& area_id, std::int64_t up_to) {
    std::erase_if(_realm.records.unsaved,
                  [&](const Change& each) { return each.area_id == area_id && each.number <= up_to; });
}

// A spell was paid for at once, or toss by toss.
void Unsaved::_keep_price(Change& kept, Saved& saved, const std::vector<Change*>& before) {
    if (saved.keep_price(kept.account, kept.kept, 1) > 0) return;
    const auto is_for = [&](std::string_view reason) {
        return [&, reason](const Change* change) {
            return change->account == kept.account && change->paid_for == reason && !change->paid.empty();
        };
    };
    const auto cast = std::find_if(before.rbegin(), before.rend(), is_for(kept.kept));
    if (cast != before.rend()) {
        (*cast)->paid = {};
        kept.kept.clear();
        return;
    }
    saved.keep_price(kept.account, "cauldron", std::numeric_limits<int>::max());
    for (Change* toss : before)
        if (is_for("cauldron")(toss)) toss->paid = {};
}

// What has come out of the area since either was in what it has saved, or went in there since. The changes keep the
// first part alone: with that they can be reckoned once more, should the realm end before all is written.
void Unsaved::_reckon(const std::string& area_id, Saved& saved) {
    std::vector<Change*> before;
    for (Change& change : _realm.records.unsaved) {
        if (change.area_id != area_id) continue;
        const auto take = [&](Bag Change::* from, const AccountId& whose, int kw, int count) {
            int found = 0;
            for (Change* each : before | std::views::reverse)
                if (whose.empty() || each->account == whose) found += (each->*from).take_out(kw, count - found);
            return found;
        };
        if (!change.kept.empty()) _keep_price(change, saved, before);
        if (change.lifted.is_object()) {
            const int lay_there = saved.lift(change.lifted);
            take(&Change::spilled, {}, int_of<int>(change.lifted, "kw"),
                 int_of<int>(change.lifted, "count") - lay_there);
            change.lifted.set("count", lay_there);
        }
        Bag was_saved;
        for (const Value& pile : change.returned.wire().items()) {
            const int kw = int_of<int>(pile, "kw");
            int left = int_of<int>(pile, "quantity");
            const auto find = [&](int found) { return left -= found, found; };
            find(take(&Change::paid, change.account, kw, left));
            was_saved.put_in(kw, find(saved.give_back(change.account, kw, left)));
            was_saved.put_in(kw, find(saved.give_back_lying(change.account, kw, left)));
            find(take(&Change::spilled, change.account, kw, left));
        }
        change.returned = std::move(was_saved);
        before.push_back(&change);
    }
}

bool Unsaved::make_up_for(const std::string& area_id, Value& state) {
    Records& records = _realm.records;
    settle(area_id, int_of(state, "toldUpTo"));  // the realm can have ended between the two files
    if (!any_in(area_id)) return true;

    Saved saved(state);
    _reckon(area_id, saved);
    for (Change& change : records.unsaved) {
        Account* account = change.area_id == area_id ? records.accounts.find(change.account) : nullptr;
        if (!account) continue;
        _realm.bags->give(*account, std::exchange(change.paid, {}));
        _realm.bags->give(*account, std::exchange(change.spilled, {}));
    }
    if (!_realm.folder.keep(records)) return false;

    Value::Array entities = state["entities"].items();
    for (const Change& change : records.unsaved) {
        if (change.area_id != area_id) continue;
        std::erase_if(entities, [&](const Value& entity) {
            return !change.left.empty() && text_of(entity, "entityId") == change.left;
        });
        if (change.came.is_object()) entities.push_back(change.came);
    }
    state.set("entities", std::move(entities));
    std::move(saved).write(state);
    state.set("toldUpTo", latest());
    if (!_realm.folder.keep_area_state(area_id, state)) return false;
    settle(area_id, latest());
    return true;
}
