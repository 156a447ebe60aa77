#include "local_realm/quest_log.h"

#include <algorithm>
#include <utility>

#include "core/text.h"
#include "local_realm/area_desk.h"
#include "local_realm/bags.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"
#include "local_realm/world.h"
#include "rules/wire/quests.h"

namespace {

Value* row_of(Account& account, std::string_view quest) {
    for (Value& row : account.quests.items())
        if (text_of(row, "id") == quest) return &row;
    return nullptr;
}

const Value& row_of(const Account& account, std::string_view quest) {
    static const Value NONE;
    for (const Value& row : account.quests.items())
        if (text_of(row, "id") == quest) return row;
    return NONE;
}

bool is_done(const Value& row) { return text_of(row, "state") == "done"; }

// Steps are ticked off one after the other.
std::size_t next_step(const Value& row) { return row["steps"].size(); }

std::string place_of(const Account& account, const std::string& place) {
    return place == "home" ? World::home_of(account.id) : place == "land" ? World::land_of(account.id) : place;
}

}  // namespace

QuestLog::QuestLog(LocalRealm& realm) : _realm(realm), _quests(realm.writings.quests) {
    realm.from_players->on("get_quests", [this](Account& account, const Value&) {
        return Answer{"quests", Value::object({{"quests", _rows_for(account)},
                                               {"main", _told[account.id] = _main_for(account)}})};
    });
    realm.from_areas->on("sign_quest", [this](const std::string&, Account& account, const Value& payload) {
        begin(account, text_of(payload, "questId"));
        return Answer::none();
    });
    realm.from_areas->on("mini_game_result", [this](const std::string& area_id, const Value& payload) {
        if (text_of(payload, "result") == "won")
            for (const Value& id : payload["accountIds"].items())
                if (Account* account = _realm.records.accounts.find(id.as_text())) note(*account, "win", area_id);
        return Answer::none();
    });
}

void QuestLog::catch_up() {
    for (auto& [id, account] : _realm.records.accounts) {
        for (Value& row : account.quests.items()) {  // files can count a spell as kept that is in no book
            const std::size_t next = next_step(row);
            if (account.spells.empty() && next > 0 && _quests[text_of(row, "id")]["steps"][next - 1].has("keep"))
                row.set("steps", Value::Array(next - 1, Value(true)));
        }
        look(account);
    }
}

// --- How far they are ---

bool QuestLog::stands(const Account& account, std::string_view quest, std::string_view how,
                      std::string_view character) const {
    const Value &row = row_of(account, quest), &asked = _quests[quest];
    if (how == "new") {
        return row.is_null() && asked.is_object() &&
               std::ranges::all_of(asked["after"].items(), [&account](const Value& before) {
                   return is_done(row_of(account, before.as_text()));
               });
    }
    if (row.is_null()) return false;
    if (how == "done" || how == "active") return is_done(row) == (how == "done");
    const Value::Array& steps = asked["steps"].items();
    const std::size_t next = next_step(row);
    if (is_done(row) || next >= steps.size()) return false;
    if (how == "ready") return text_of(steps[next], "meet") == character && _can_pay(account, steps[next]);
    return Text::to_int(how) == static_cast<std::int64_t>(next);
}

// Without those that the tables have dropped, and with ticks up to the step that is to be done now.
Value QuestLog::_rows_for(const Account& account) const {
    Value rows = Value::array();
    for (const Value& row : account.quests.items()) {
        const std::string& quest = text_of(row, "id");
        if (!Quests::quest_of(quest)) continue;
        rows.push(row);
        if (!is_done(row)) rows.items().back().set("steps", Value::Array(_step_to_do(account, quest), Value(true)));
    }
    return rows;
}

// What moved last of the main line, or else the first that isn't done, and what is to be done for it now.
Value QuestLog::_main_for(const Account& account) const {
    const std::vector<std::string>& order = Quests::main_order();
    const auto is_open = [&](const std::string& quest) { return !is_done(row_of(account, quest)); };
    auto main = std::ranges::find_if(order, is_open);
    for (const Value& row : account.quests.items())
        if (const auto begun = std::ranges::find(order, text_of(row, "id")); begun != order.end() && !is_done(row))
            main = begun;
    if (main == order.end()) return {};
    const std::vector<std::string>& steps = Quests::step_titles_of(*main);
    const std::size_t now = _step_to_do(account, *main);
    const std::string line = row_of(account, *main).is_null() ? text_of(_quests[*main], "call")
                             : now < steps.size()             ? steps[now]
                                                              : Quests::goal_of(*main);
    return Value::object({{"id", *main}, {"line", line}, {"stage", main - order.begin() + 1}, {"of", order.size()}});
}

// The next one, but whoever has lost what it takes gets that again first.
std::size_t QuestLog::_step_to_do(const Account& account, const std::string& quest) const {
    const Value::Array& steps = _quests[quest]["steps"].items();
    const std::size_t next = next_step(row_of(account, quest));
    if (next >= steps.size() || _can_pay(account, steps[next])) return next;
    for (std::size_t i = next; i-- > 0;)
        if ((steps[i].has("hold") || steps[i].has("win")) && !_is_so(account, steps[i])) return i;
    return next;
}

// --- What moves them on ---

void QuestLog::begin(Account& account, const std::string& quest) {
    if (!Quests::quest_of(quest) || row_of(account, quest)) return;
    account.quests.push(Value::object({{"id", quest}, {"state", "active"}, {"steps", Value::array()}}));
    _tell(account, quest, "active", true);
    look(account);
}

void QuestLog::note(Account& account, std::string_view deed, std::string_view about, std::string_view only) {
    for (const Value& each : Value::Array(account.quests.items())) {
        const std::string& quest = text_of(each, "id");
        const Value& row = row_of(std::as_const(account), quest);
        if (!only.empty() && quest != only) continue;
        const Value::Array& steps = _quests[quest]["steps"].items();
        const std::size_t next = next_step(row), now = _step_to_do(account, quest);
        if (is_done(row) || next >= steps.size()) continue;
        const Value* const wanted = steps[now].find(deed);  // "" is any
        if (!wanted || !(wanted->as_text().empty() || wanted->as_text() == about)) continue;
        if (now < next)
            _give(account, steps[now]["gives"]);  // again: what they had won is lost
        else if (_can_pay(account, steps[next]))
            _tick(account, quest);
    }
    look(account);
}

void QuestLog::look(Account& account) {
    if (_is_ticking) return;  // it is looked again afterwards
    bool moved = true;
    while (std::exchange(moved, false))
        for (const Value& row : Value::Array(account.quests.items())) {
            const std::string& quest = text_of(row, "id");
            const Value::Array& steps = _quests[quest]["steps"].items();
            const std::size_t next = next_step(row);
            if (is_done(row) || steps.empty() || (next < steps.size() && !_is_so(account, steps[next]))) continue;
            _tick(account, quest);
            moved = true;
        }
    const auto told = _told.find(account.id);
    if (told == _told.end()) return;
    const Value main = _main_for(account);
    if (main != told->second) _tell(account, text_of(main, "id"), "active", false);
}

bool QuestLog::_is_so(const Account& account, const Value& step) const {
    if (step.has("hold") && account.bag.count_of(int_of<int>(step, "hold")) >= int_of<int>(step, "count", 1))
        return true;
    return step.has("be") && account.area_id == place_of(account, text_of(step, "be"));
}

bool QuestLog::_can_pay(const Account& account, const Value& step) const {
    const Value::Array& price = step["takes"].items();
    return std::ranges::all_of(price, [&account](const Value& pile) {
        return account.bag.count_of(int_of<int>(pile, "kw")) >= int_of<int>(pile, "quantity");
    });
}

void QuestLog::_tick(Account& account, const std::string& quest) {
    _is_ticking = true;
    Value::Array& rows = account.quests.items();
    const auto at = std::ranges::find(rows, quest, [](const Value& row) { return text_of(row, "id"); });
    std::rotate(at, at + 1, rows.end());  // they stand in the order in which they moved
    Value& row = rows.back();
    const Value& asked = _quests[quest];
    const Value::Array& steps = asked["steps"].items();
    const std::size_t now = next_step(row);
    const Value step = now < steps.size() ? steps[now] : Value();  // none: the tables have dropped the last one
    if (now < steps.size()) row.set("steps", Value::Array(now + 1, Value(true)));
    const bool is_last = now + 1 >= steps.size();
    if (is_last) row.set("state", "done");
    const bool has_found_it = step.has("hold") && _is_so(account, step);  // and needs none from whoever gives it
    for (const Value& pile : step["takes"].items())
        _realm.bags->change(account, int_of<int>(pile, "kw"), -int_of<int>(pile, "quantity"));
    if (!has_found_it) _give(account, step["gives"]);
    if (is_last) _give(account, asked["gives"]);
    _tell(account, quest, is_last ? "done" : "active", false);
    _is_ticking = false;
}

void QuestLog::_give(Account& account, const Value& gifts) {
    for (const Value& pile : gifts.items())
        _realm.bags->change(account, int_of<int>(pile, "kw"), int_of<int>(pile, "quantity"));
}

void QuestLog::_tell(const Account& account, const std::string& quest, std::string_view state, bool is_new) {
    const Value news = Value::object({{"entityId", account.body_id},
                                      {"accountId", account.id},
                                      {"questId", quest},
                                      {"state", state},
                                      {"isNew", is_new},
                                      {"main", _told[account.id] = _main_for(account)}});
    if (_realm.from_areas->tell(account.area_id, "quest_update", news).empty())
        _realm.from_players->tell(account.id, "quest_update", news);
}
