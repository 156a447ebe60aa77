/*
 * Tracks what the area has asked the director about carrying: picking up, putting down and
 * burning, with one waiting request per account. _ask sends and records a request, settle removes
 * it when its answer comes, and sweep repeats it or gives it up. In the meantime concerns and
 * puts_away tell other code that the fate of a thing is still open.
 */
#include "server/things/carry_requests.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/clock.h"
#include "core/log.h"
#include "server/area_server.h"
#include "server/bodies/spot.h"
#include "server/door/player_channel.h"
#include "server/realm/control_link.h"
#include "server/things/carry_result.h"

namespace {

constexpr std::string_view PICK_UP = "carry_pick_up";

}  // namespace

void CarryRequests::pick_up(const ComplexItem& body, const std::string& carryable) { _ask(PICK_UP, body, carryable); }

void CarryRequests::put_down(const ComplexItem& body, const std::string& carryable, const Cell& cell, Way facing,
                             bool afloat) {
    Value where = spot_on_layer(cell);
    // No facing is sent as a missing field, not as a word for none.
    if (facing != Way::NONE) where.set("facing", word_of(facing));
    if (afloat) where.set("afloat", true);
    _ask("carry_put_down", body, carryable, std::move(where));
}

void CarryRequests::burn(const ComplexItem& body, const std::string& carryable) { _ask("carry_burn", body, carryable); }

void CarryRequests::_ask(std::string_view type, const ComplexItem& body, const std::string& carryable, Value more) {
    Value payload = Value::object({{"accountId", body.account_id}, {"entityId", body.id}, {"carryableId", carryable}});
    for (auto& [key, value] : more.entries()) payload.set(key, std::move(value));
    const Peer* driver = _area.channel->driver_of(body.id);
    // A new request takes the place of the one the account had waiting. The peer is kept by id, 0
    // without a driver, because it may be gone by the time the request is given up.
    _waiting[body.account_id] = {std::string(type), carryable, _area.director->ask(type, std::move(payload)),
                                 driver ? driver->id : 0, Clock::now_ms()};
}

bool CarryRequests::concerns(const std::string& carryable) const {
    return std::ranges::any_of(_waiting, [&](const auto& entry) { return entry.second.carryable == carryable; });
}

bool CarryRequests::puts_away(const std::string& carryable) const {
    return std::ranges::any_of(_waiting, [&](const auto& entry) {
        // A pick-up leaves the thing where it is until it is answered, so it doesn't count.
        return entry.second.carryable == carryable && entry.second.type != PICK_UP;
    });
}

// False means nobody waits for this answer any more, because the request was given up or replaced,
// or there was no question.
bool CarryRequests::settle(const Question* answered) {
    return answered &&
           std::erase_if(_waiting, [&](const auto& entry) { return entry.second.question == answered->id; }) > 0;
}

void CarryRequests::sweep() {
    const std::int64_t now_ms = Clock::now_ms();
    // Then no answer can come, and whoever registers the area is asked again. Who wants to lift something isn't to wait
    // for that.
    const bool is_cut_off = !_area.settings.standalone() && !_area.director->is_registered();
    std::vector<AccountId> unanswered;
    for (auto& [account, request] : _waiting) {
        // Restarting the clock keeps a put-down or burn from using up its tries while the line is
        // down. A pick-up keeps its old time and runs out.
        if (is_cut_off && request.type != PICK_UP) request.sent_ms = now_ms;
        if (now_ms - request.sent_ms < TIMEOUT_MS) continue;
        // What the area has done already is told again; what it only wished for is not.
        if (request.type == PICK_UP || request.tries >= MAX_TRIES) {
            // Only collected here: _give_up extracts from _waiting, which would break the loop
            // over it.
            unanswered.push_back(account);
            continue;
        }
        // Counts repeats, not the first sending; the question keeps its id, so settle still
        // recognises the answer.
        ++request.tries;
        request.sent_ms = now_ms;
        _area.director->ask_again(request.question);
    }
    for (const AccountId& account : unanswered) _give_up(account);
}

// Nobody waits any longer. With the next registration the director is still asked what he may have heard: his answer
// was lost with the line.
void CarryRequests::_give_up(const AccountId& account) {
    // Copied, since the extracted entry is gone at the end of this line.
    const Request request = _waiting.extract(account).mapped();
    _area.director->take_back(request.question);
    Log::warning("[world %s] %s for %s went unanswered — given up", _area.settings.area_id, request.type, account);
    const Peer* peer = _area.channel->peers.find(request.peer);
    // Only a pick-up is refused to the player. A put-down or burn has already happened in the
    // area, so there is nothing to take back on the screen.
    if (request.type == PICK_UP && peer && peer->is_bound())
        CarryResult::refuse(_area, peer->body, "pick_up", "NO_ANSWER", "Not just now — try again");
}
