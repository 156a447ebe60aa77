// An area that runs for hours, while players come, go and send garbage.
#include <gtest/gtest.h>
#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "core/random.h"
#include "rules/spells/spells.h"
#include "server/door/player_channel.h"
#include "server/ground/live_ground.h"
#include "server/spells/cauldrons.h"
#include "server/test_area.h"
#include "server/things/carryables.h"
#include "server/things/ground_items.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
static std::size_t memory_in_use() { return __sanitizer_get_current_allocated_bytes(); }
#else
static std::size_t memory_in_use() { return mallinfo2().uordblks; }
#endif

namespace {

const EntityId POT = "pot";

// Takes one good message apart and puts it together wrongly.
std::string garbage(Random& random) {
    static const std::vector<std::string> GOOD = {
        R"({"v":6,"id":"a","type":"hello","payload":{"joinGrant":"g","placed":true,"kinds":"x"}})",
        R"({"v":6,"id":"b","type":"tag_portal_ok","payload":{"x":5,"y":1e99,"layer":-0}})",
        R"({"v":6,"id":"c","type":"ping","payload":{"deep":[[[[[[[[[]]]]]]]]]}})",
        R"({"v":6,"id":"d","type":"set_spell_fill","payload":{"spellId":"fireball","at":4,"kw":22}})",
        R"({"v":6,"id":"e","type":"chest_move","payload":{"entityId":"carry-1","kw":2,"n":-1,"to":"bag"}})",
        R"({"v":6,"id":"f","type":"dialogue_choose","payload":{"index":1e30,"pick":64}})",
    };
    std::string text = random.pick(GOOD);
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
    static const std::vector<std::string> KEYS = {
        "entityId", "accountId",    "entity", "from",       "delta",  "taken",    "kw",          "joinGrant",
        "seq",      "destGamePort", "cells",  "destAreaId", "reason", "carrying", "carryableId", "ok"};
    Value payload = Value::object();
    for (int i = 0; i < 4; ++i) {
        const auto key = static_cast<std::size_t>(random.whole(0, static_cast<std::int64_t>(KEYS.size()) - 1));
        payload.set(KEYS[key],
                    ODD[static_cast<std::size_t>(random.whole(0, static_cast<std::int64_t>(ODD.size()) - 1))]);
    }
    return payload;
}

EntityId thing_beside(TestArea& area, PeerId peer, Random& random) {
    const Peer* driver = area.area.channel->peers.find(peer);
    const ComplexItem* body = driver ? area.area.body_of(*driver) : nullptr;
    std::vector<EntityId> things;
    for (const auto& [id, thing] : area.area.entities)
        if (body && !thing.is_living() && Carryables::is_beside(*body, thing)) things.push_back(id);
    return things.empty() ? "" : random.pick(things);
}

// What people do all day, with whatever is at hand.
void act(TestArea& area, PeerId peer, Random& random) {
    if (random.chance(0.2))
        return area.say_raw(peer, Protocol::encode("cast_spell", "a",
                                                   Value::object({{"spellId", random.pick(Spells::all()).id},
                                                                  {"x", random.whole(0, 31)},
                                                                  {"y", random.whole(0, 31)}})));
    static const std::vector<std::string> STEPS = {"move_intent", "move_intent", "jump_intent", "fly_intent"};
    static const std::vector<std::string> DEEDS = {
        "pick_up_intent", "put_down_intent", "rest_intent",   "chest_open",    "chest_close",   "talk_intent",
        "dialogue_leave", "land_remove",     "cauldron_open", "cauldron_drop", "cauldron_drop", "cauldron_keep"};
    const Peer* driver = area.area.channel->peers.find(peer);
    const bool steps = random.chance(0.8);
    area.say_raw(
        peer,
        Protocol::encode(random.pick(steps ? STEPS : DEEDS), "a",
                         Value::object({{"entityId", steps && driver ? driver->body : thing_beside(area, peer, random)},
                                        {"direction", word_of(random.pick(WAYS))},
                                        {"kw", random.whole(1, 64)},
                                        {"running", random.chance(0.5)}})));
}

// Some player, in the pot that stands there: every spell comes out of it sooner or later.
void brew(TestArea& area, Random& random) {
    const ComplexItem* brewer = nullptr;
    for (const auto& [id, body] : area.area.entities)
        if (body.is_player() && (!brewer || random.chance(0.1))) brewer = &body;
    if (!brewer || !area.area.find(POT) || !area.area.cauldrons->takes_more(POT)) return;
    for (const int kw : random.pick(Spells::all()).ingredients) area.area.cauldrons->toss(*brewer, POT, kw);
}

// A director who answers most of what he is asked, now and then twice. What he is to give, he gives.
void answer(TestArea& area, const Messages& questions, Random& random) {
    for (const Message& question : questions) {
        if (!question.type.starts_with("carry_") && !question.type.starts_with("inventory_")) continue;
        Value reply = question.payload;
        reply.set("ok", random.chance(0.9));
        reply.set("carrying", Value::object({{"id", question.payload["carryableId"]}, {"kind", "chest"}}));
        reply.set("items", Value::array({Value::object({{"kw", random.whole(1, 64)}, {"quantity", 3}})}));
        for (std::int64_t times = random.whole(question.type == "inventory_grant" ? 1 : 0, 2); times > 0; --times)
            area.tell(question.type + "_result", reply);
    }
}

// Meadow, lava and deep water, with furniture on it.
Value rough_country(Random& random) {
    Value ground = Value::array(), things = Value::array();
    for (int i = 0; i < 32 * 32; ++i) ground.push(random.chance(0.8) ? 2 : random.chance(0.5) ? 30 : 19);
    const char* kinds[] = {"chest", "kitchen-chair", "bed", "rug-golden-sun", "kitchen-table", "lamp"};
    for (int i = 0; i < 30; ++i)
        things.push(Value::object({{"id", std::to_string(i)},
                                   {"kind", kinds[i % 6]},
                                   {"x", random.whole(0, 31)},
                                   {"y", random.whole(0, 31)}}));
    Value rules = Value::array({"jump", "harm", "pvp"});
    for (const std::string& key : Spells::cast_keys()) rules.push("cast:" + key);
    return Value::object(
        {{"area", Value::object({{"width", 32}, {"height", 32}, {"rules", std::move(rules)}})},
         {"ground", ground},
         {"entities", Value::array({Value::object({{"entityId", POT}, {"kind", "cauldron"}, {"x", 16}, {"y", 16}})})},
         {"carryables", things}});
}

}  // namespace

TEST(LongRun, NeitherBreaksNorGrows) {
    const char* asked = std::getenv("GAME_MINUTES");  // 60 for the full hour
    const int minutes = asked ? std::atoi(asked) : 4;
    Random random(7);
    TestArea area(rough_country(random), {"--creatures=100", "--snapshot-interval-ms=5000", "--max-peers=8"});
    const std::vector<std::string> told = {"inventory_grant_result",
                                           "inventory_spend_result",
                                           "portal_transfer_rejected",
                                           "hydrate_entity",
                                           "portal_transfer_confirmed",
                                           "unlock_update",
                                           "quest_update",
                                           "register_join_grant",
                                           "request_snapshot",
                                           "home_owner",
                                           "carry_pick_up_result",
                                           "carry_put_down_result",
                                           "carry_update",
                                           "inventory_spill_result",
                                           "chest_contents",
                                           "chest_move_result",
                                           "dialogue_line",
                                           "spell_fills",
                                           "drop_body"};
    std::vector<PeerId> peers;
    std::size_t settled = 0;
    for (int minute = 0; minute < minutes; ++minute) {
        for (int tick = 0; tick < 60 * 20; ++tick) {
            const std::int64_t chance = random.whole(0, 99);
            const std::string account = "acc-" + std::to_string(random.whole(0, 9));
            if (chance < 2) {
                peers.push_back(area.join(account, Value::object({{"placed", random.chance(0.5)}})));
                if (Peer* peer = area.area.channel->peers.find(peers.back())) {
                    for (const SpellRow& spell : Spells::all()) peer->account.learn(spell.id);
                    peer->account.unlocks.push("cauldron");
                }
            }
            if (chance < 20 && !peers.empty()) area.say_raw(random.pick(peers), garbage(random));
            if (chance == 20 && !peers.empty()) area.hang_up(random.pick(peers));
            if (chance == 60) brew(area, random);
            if (chance > 95) area.tell(random.pick(told), odd_payload(random));
            for (const PeerId peer : peers)
                if (random.chance(0.2)) act(area, peer, random);
            if (chance == 50 && random.chance(0.05)) area.lose_director(), area.regain_director();
            area.tick();
            const Value snapshot = area.asked().last("area_snapshot");
            while (!area.asked().empty()) answer(area, std::exchange(area.asked(), {}), random);
            if (!snapshot.is_null()) area.tell("area_snapshot_ack", Value::object({{"seq", snapshot["seq"]}}));
            area.forget();
        }
        for (const PeerId peer : peers) area.hang_up(peer);
        peers.clear();
        for (const auto& [id, thing] : area.area.entities)
            if (!thing.owner_account_id.empty()) area.area.remove(id);  // what spells have made stays
        area.area.live_ground->reset();
        area.area.ground_items->clear();
        for (int again = 0; again < 4; ++again) {  // until nothing is open
            area.lose_director(), area.regain_director();
            while (!area.asked().empty()) answer(area, std::exchange(area.asked(), {}), random);
        }
        area.forget();
        ASSERT_FALSE(area.area.is_finished()) << area.area.finish_reason();
        if (minute <= minutes / 2) settled = std::max(settled, memory_in_use());
    }
    EXPECT_LT(memory_in_use(), settled + settled / 10);  // one more welcome can be kept for its room
}
