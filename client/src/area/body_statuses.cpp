/*
 * Reads the statuses told for a body, sets its pace by them and reports them to be shown. Other
 * entities go through take and end, the player's own body through _put_own, which also feeds the
 * gait and announces real changes only.
 */
#include "client/area/body_statuses.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/spells/spell_looks.h"

namespace {

// The end is reckoned from the clock at each reading, so an unchanged status may come out slightly
// shifted.
constexpr std::int64_t JITTER_MS = 400;

bool is_same(const Status& before, const Status& now) {
    const double amount = std::abs(before.amount);
    return std::abs(before.ends_ms - now.ends_ms) <= JITTER_MS && before.data == now.data &&
           std::abs(before.amount - now.amount) < 1e-5 * std::max(1.0, amount);
}

void set_pace(EntityNode& body, const Statuses& statuses) {
    if (auto* const walker = body.offers<Paced>()) walker->set_status_pace(static_cast<float>(pace_of(statuses)));
}

}  // namespace

bool BodyStatuses::differ(const Statuses& before, const Statuses& now) {
    const auto lasts = [&](const Status& status) {
        const Status* const still = now.find(status.id);
        return still && is_same(status, *still);
    };
    // Equal counts are needed too, since the search from before to now wouldn't notice an added
    // status.
    return std::distance(before.begin(), before.end()) != std::distance(now.begin(), now.end()) ||
           !std::all_of(before.begin(), before.end(), lasts);
}

void BodyStatuses::take(Entity& entity, const Value& row) {
    const Value& told = row["statuses"];
    // Skipped only if there were none and none are told. When the last one goes, the rest must run
    // to set the pace back.
    if (entity.statuses.empty() && told.size() == 0) return;
    entity.statuses = Statuses::read(told, Clock::now_ms());
    set_pace(*entity.node, entity.statuses);
    shown({*entity.node, entity.statuses, false, static_cast<float>(real_of(row, "fade"))});
}

void BodyStatuses::end(Entity& entity) {
    if (entity.statuses.empty()) return;
    entity.statuses = {};
    shown({*entity.node, entity.statuses});
}

void BodyStatuses::take_own(const Value& row) {
    const Value& told = row["statuses"];
    if (!_client.body->statuses.empty() || told.size() > 0) _put_own(Statuses::read(told, Clock::now_ms()));
}

void BodyStatuses::forget_own() {
    if (!_client.body->statuses.empty()) _put_own({});
}

void BodyStatuses::_put_own(Statuses statuses) {
    LocalBody& body = *_client.body;
    // Compared before the old statuses are overwritten.
    const bool is_news = differ(body.statuses, statuses);
    body.statuses = std::move(statuses);
    body.gait.feel(body.statuses);
    // There may be no node yet; the statuses and the gait are kept up all the same.
    if (PersonNode* const node = body.node()) {
        set_pace(*node, body.statuses);
        shown({*node, body.statuses, true});
    }
    if (!is_news) return;
    _client.log("CLIENT_EVENT type=statuses ids=%s", SpellLooks::names_of(body.statuses));
    local_statuses_changed(body.statuses);
}
