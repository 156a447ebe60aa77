// An area that runs for hours, while players come, go and send garbage.
#include <gtest/gtest.h>
#include <malloc.h>

#include <cstdlib>

#include "core/json.h"
#include "core/random.h"
#include "server/test_area.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
static std::size_t memory_in_use() { return __sanitizer_get_current_allocated_bytes(); }
#else
static std::size_t memory_in_use() { return mallinfo2().uordblks; }
#endif

namespace {

// Takes one good message apart and puts it together wrongly.
std::string garbage(Random& random) {
    static const std::vector<std::string> GOOD = {
        R"({"v":6,"id":"a","type":"hello","payload":{"joinGrant":"g","placed":true,"kinds":"x"}})",
        R"({"v":6,"id":"b","type":"tag_portal_ok","payload":{"x":5,"y":1e99,"layer":-0}})",
        R"({"v":6,"id":"c","type":"ping","payload":{"deep":[[[[[[[[[]]]]]]]]]}})",
    };
    std::string text = GOOD[static_cast<std::size_t>(random.whole(0, 2))];
    for (std::int64_t i = random.whole(0, 3); i > 0; --i) {
        const auto at = static_cast<std::size_t>(random.whole(0, static_cast<std::int64_t>(text.size()) - 1));
        text[at] = static_cast<char>(random.whole(0, 255));
    }
    return text;
}

// The same from the director, whose messages are well formed at least.
Value odd_payload(Random& random) {
    static const std::vector<Value> ODD = {
        nullptr, -1, 1e300, "p-1", "acc-1", Value::array({Value()}), true, Value::object({{"x", 1e20}, {"y", -7}})};
    static const std::vector<std::string> KEYS = {"entityId", "accountId",  "entity",    "from", "delta",
                                                  "taken",    "kw",         "joinGrant", "seq",  "destGamePort",
                                                  "cells",    "destAreaId", "reason"};
    Value payload = Value::object();
    for (int i = 0; i < 4; ++i) {
        const auto key = static_cast<std::size_t>(random.whole(0, static_cast<std::int64_t>(KEYS.size()) - 1));
        payload.set(KEYS[key],
                    ODD[static_cast<std::size_t>(random.whole(0, static_cast<std::int64_t>(ODD.size()) - 1))]);
    }
    return payload;
}

}  // namespace

TEST(LongRun, NeitherBreaksNorGrows) {
    const char* asked = std::getenv("GAME_MINUTES");  // 60 for the full hour
    const int minutes = asked ? std::atoi(asked) : 4;
    TestArea area(Value::object({{"area", Value::object({{"width", 32}, {"height", 32}})}}),
                  {"--creatures=100", "--snapshot-interval-ms=5000", "--max-peers=8"});
    Random random(7);
    const std::vector<std::string> told = {"inventory_grant_result",
                                           "portal_transfer_rejected",
                                           "hydrate_entity",
                                           "portal_transfer_confirmed",
                                           "unlock_update",
                                           "quest_update",
                                           "register_join_grant",
                                           "request_snapshot",
                                           "home_owner"};
    std::vector<PeerId> peers;
    std::size_t settled = 0;
    for (int minute = 0; minute < minutes; ++minute) {
        for (int tick = 0; tick < 60 * 20; ++tick) {
            const std::int64_t chance = random.whole(0, 99);
            const std::string account = "acc-" + std::to_string(random.whole(0, 9));
            if (chance < 2) peers.push_back(area.join(account, Value::object({{"placed", random.chance(0.5)}})));
            if (chance < 20 && !peers.empty()) area.say_raw(random.pick(peers), garbage(random));
            if (chance == 20 && !peers.empty()) area.hang_up(random.pick(peers));
            if (chance > 95) area.tell(told[static_cast<std::size_t>(random.whole(0, 8))], odd_payload(random));
            if (chance == 50 && random.chance(0.05)) area.lose_director(), area.regain_director();
            area.tick();
            const Value snapshot = area.asked().last("area_snapshot");
            if (!snapshot.is_null()) area.tell("area_snapshot_ack", Value::object({{"seq", snapshot["seq"]}}));
            area.forget();
        }
        for (const PeerId peer : peers) area.hang_up(peer);
        peers.clear();
        area.forget();
        ASSERT_FALSE(area.area.is_finished()) << area.area.finish_reason();
        if (minute == minutes / 4) settled = memory_in_use();
    }
    EXPECT_LT(memory_in_use(), settled + settled / 20);
}
