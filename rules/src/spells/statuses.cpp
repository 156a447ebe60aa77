#include "rules/spells/statuses.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <utility>

namespace {

constexpr std::int64_t LONGEST_MS = std::numeric_limits<std::int64_t>::max() / 2;  // any clock can be added

struct StatusRow {
    enum Changes : std::uint8_t { NOTHING, PACE, BREATH };

    std::string_view id;
    bool from_spells = true;
    Changes by_amount = NOTHING;  // what its amount is a factor of
};

constexpr StatusRow ROWS[] = {
    {Statuses::FROZEN},
    {Statuses::SLOWED, true, StatusRow::PACE},
    {"swift", true, StatusRow::PACE},
    {"vigour", true, StatusRow::BREATH},
    {Statuses::HEARTY},
    {Statuses::SHIELDED},
    {Statuses::REBOUND},
    {Statuses::INVISIBLE},
    {Statuses::DISGUISED},
    {Statuses::TINTED, false},    // by a brew that went wrong
    {Statuses::STRANDED, false},  // on dry land
};

const StatusRow* row_of(std::string_view id) {
    const auto* const row =
        std::find_if(std::begin(ROWS), std::end(ROWS), [&](const auto& one) { return one.id == id; });
    return row == std::end(ROWS) ? nullptr : row;
}

// A factor that is none changes nothing.
double factor_on(const Statuses& statuses, StatusRow::Changes what) {
    double factor = 1;
    for (const Status& status : statuses)
        if (const StatusRow* const row = row_of(status.id); row && row->by_amount == what && status.amount > 0)
            factor *= status.amount;
    return factor;
}

}  // namespace

const Status* Statuses::find(std::string_view id) const {
    const auto known = std::find_if(_all.begin(), _all.end(), [&](const Status& status) { return status.id == id; });
    return known == _all.end() ? nullptr : &*known;
}

Status* Statuses::find(std::string_view id) { return const_cast<Status*>(std::as_const(*this).find(id)); }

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

bool spells_give(std::string_view status) {
    const StatusRow* const row = row_of(status);
    return row && row->from_spells;
}

double pace_of(const Statuses& statuses) { return factor_on(statuses, StatusRow::PACE); }

double drain_of(const Statuses& statuses) { return 1.0 / factor_on(statuses, StatusRow::BREATH); }

bool is_frozen(const Statuses& statuses, std::int64_t now_ms) {
    const Status* ice = statuses.find(Statuses::FROZEN);
    return ice && ice->ends_ms > now_ms;
}
