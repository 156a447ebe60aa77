#include "rules/spells/statuses.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace {

constexpr std::int64_t LONGEST_MS = std::numeric_limits<std::int64_t>::max() / 2;  // any clock can be added

// A factor that is none changes nothing.
double factor_of(const Statuses& statuses, std::string_view id) {
    const double amount = statuses.amount_of(id, 1.0);
    return amount > 0 ? amount : 1.0;
}

}  // namespace

const Status* Statuses::find(std::string_view id) const {
    const auto known = std::find_if(_all.begin(), _all.end(), [&](const Status& status) { return status.id == id; });
    return known == _all.end() ? nullptr : &*known;
}

Status* Statuses::find(std::string_view id) { return const_cast<Status*>(std::as_const(*this).find(id)); }

double Statuses::amount_of(std::string_view id, double otherwise) const {
    const Status* status = find(id);
    return status ? status->amount : otherwise;
}

void Statuses::put(Status status) {
    if (Status* known = find(status.id))
        *known = std::move(status);
    else
        _all.push_back(std::move(status));
}

bool Statuses::erase(std::string_view id) {
    return std::erase_if(_all, [&](const Status& status) { return status.id == id; }) > 0;
}

Statuses Statuses::read(const Value& rows, std::int64_t now_ms) {
    Statuses statuses;
    for (const Value& row : rows.items()) {
        const std::string& id = text_of(row, "id");
        if (id.empty()) continue;
        const std::int64_t left = std::clamp<std::int64_t>(int_of(row, "left"), 0, LONGEST_MS);
        statuses.put({id, now_ms + left, real_of(row, "amount"), row["data"].size() > 0 ? row["data"] : Value()});
    }
    return statuses;
}

double pace_of(const Statuses& statuses) {
    return factor_of(statuses, Statuses::SLOWED) * factor_of(statuses, Statuses::SWIFT);
}

double drain_of(const Statuses& statuses) { return 1.0 / factor_of(statuses, Statuses::VIGOUR); }

bool is_frozen(const Statuses& statuses, std::int64_t now_ms) {
    const Status* ice = statuses.find(Statuses::FROZEN);
    return ice && ice->ends_ms > now_ms;
}
