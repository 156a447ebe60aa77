#include "server/spells/body_statuses.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "core/clock.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/creatures/swimmers.h"
#include "server/view/wire_row.h"

namespace {

constexpr double MOST = 1e6;  // of a number that comes through a door, too

int whole_part(double amount) { return static_cast<int>(Numbers::hold_between(amount, 0.0, MOST)); }

bool is_like(double amount, double other) {
    constexpr double SLIGHT = 1e-5;
    return std::abs(amount - other) < SLIGHT * std::max(1.0, std::abs(amount));
}

std::vector<Status> by_id(const Statuses& statuses) {
    std::vector<Status> sorted(statuses.begin(), statuses.end());
    std::ranges::sort(sorted, {}, &Status::id);
    return sorted;
}

int hp_max_without(const ComplexItem& body, const Status& hearty) {
    return std::max(1, body.hp_max - whole_part(hearty.amount));
}

}  // namespace

void BodyStatuses::give(ComplexItem& body, const Gift& gift) {
    const std::int64_t ends_ms = Clock::now_ms() + gift.ms;
    Statuses& held = _area.doings[body.id].statuses;
    _next_end_ms = std::min(_next_end_ms, ends_ms);
    if (gift.id == Statuses::HEARTY) {
        if (body.hp_max <= 0) return;
        Status* known = held.find(gift.id);
        if (known && is_like(known->amount, gift.amount)) {  // again is no second helping
            known->ends_ms = ends_ms;
            return;
        }
    }
    end(body, gift.id);
    if (gift.id == Statuses::HEARTY) {
        body.hp_max += whole_part(gift.amount);
        body.hp += whole_part(gift.amount);
    }
    held.put({std::string(gift.id), ends_ms, gift.amount, gift.data.size() > 0 ? gift.data : Value()});
}

void BodyStatuses::end(ComplexItem& body, std::string_view id) {
    Doing* doing = _area.doings.find(body.id);
    const Status* known = doing ? doing->statuses.find(id) : nullptr;
    if (!known) return;
    if (known->id == Statuses::HEARTY) {
        body.hp_max = hp_max_without(body, *known);
        body.hp = std::min(body.hp, body.hp_max);
    }
    doing->statuses.erase(id);
}

void BodyStatuses::end_all(ComplexItem& body) {
    for (const Status& status : Statuses(_area.doing(body.id).statuses)) end(body, status.id);
}

void BodyStatuses::take_back(ComplexItem& body, Statuses held) {
    _area.doings[body.id].statuses = std::move(held);
    _next_end_ms = 0;
}

int BodyStatuses::soak(ComplexItem& body, int damage) {
    Doing* doing = _area.doings.find(body.id);
    Status* shield = doing ? doing->statuses.find(Statuses::SHIELDED) : nullptr;
    if (!shield) return 0;
    const int points = whole_part(shield->amount), soaked = std::min(points, damage);
    shield->amount = points - soaked;
    if (points == soaked) end(body, Statuses::SHIELDED);
    return soaked;
}

void BodyStatuses::expire(std::int64_t now_ms) {
    if (now_ms < _next_end_ms) return;
    _next_end_ms = NEVER;
    for (const auto& [id, doing] : _area.doings) {
        if (doing.statuses.empty()) continue;
        for (const Status& status : Statuses(doing.statuses)) {
            ComplexItem* body = _area.find(id);
            if (!body) break;  // it has dried out
            if (status.ends_ms > now_ms) {
                _next_end_ms = std::min(_next_end_ms, status.ends_ms);
                continue;
            }
            end(*body, status.id);
            if (status.id == Statuses::STRANDED) _area.swimmers->dry_out(*body);
        }
    }
}

void BodyStatuses::add_to_row(const ComplexItem& thing, WireRow& row) const {
    const Statuses& held = _area.doing(thing.id).statuses;
    if (held.empty()) return;
    const std::int64_t now_ms = Clock::now_ms();
    JsonWriter& json = row.at("statuses").begin_array();
    for (const Status& status : by_id(held)) {
        const std::int64_t left_ms = std::max<std::int64_t>(0, status.ends_ms - now_ms);
        json.begin_object();
        row.add("id", status.id);
        row.add_countdown("until", row.now_unix_ms + left_ms);  // two clocks never agree to the millisecond
        row.add_countdown("left", left_ms);
        if (status.amount != 0) row.add("amount", status.amount);
        if (status.data.size() > 0) row.add("data", status.data);
        json.end_object();
    }
    json.end_array();
}

// A door neither heals nor hurts: the health in the record is that without the room that the hearty have.
void BodyStatuses::pack(const ComplexItem& thing, Value& record) {
    const std::int64_t now_ms = Clock::now_ms();
    Value rows = Value::array();
    for (const Status& status : by_id(_area.doing(thing.id).statuses)) {
        const bool is_hearty = status.id == Statuses::HEARTY;
        if (is_hearty) {
            const int hp_max = hp_max_without(thing, status);
            record.set("hp", std::min(thing.hp, hp_max));
            record.set("hpMax", hp_max);
        }
        if (status.id == Statuses::STRANDED || status.ends_ms <= now_ms) continue;
        Value row = Value::object({{"id", status.id}, {"leftMs", status.ends_ms - now_ms}});
        if (status.amount != 0) row.set("amount", status.amount);
        if (status.data.size() > 0) row.set("data", status.data);
        if (is_hearty) row.set("hp", thing.hp);
        rows.push(std::move(row));
    }
    if (rows.size() > 0) record.set("statuses", std::move(rows));
}

void BodyStatuses::unpack(ComplexItem& thing, const Value& record) {
    for (const Value& row : record["statuses"].items()) {
        const std::string& id = text_of(row, "id");
        const std::int64_t left_ms = std::min(int_of(row, "leftMs"), LONGEST_CARRIED_MS);
        const Value& data = row["data"];
        if (id.empty() || id == Statuses::STRANDED || left_ms <= 0) continue;
        if (id == Statuses::DISGUISED && !Kinds::has_kind(text_of(data, "kind"))) continue;
        give(thing, {id, left_ms, real_of(row, "amount"), data.is_object() ? data : Value()});
        if (id == Statuses::HEARTY && thing.hp_max > 0 && row["hp"].is_number())
            thing.hp = std::clamp(int_of<int>(row, "hp"), 0, thing.hp_max);
    }
}
