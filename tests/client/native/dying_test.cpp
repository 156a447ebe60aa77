// Somebody with a full bag dies in the real wilds, at the edge of the lava. A friend sees it, and gathers what didn't
// burn; the dead one rises at home.
#include "client/area/deaths.h"
#include "client/area/local_body.h"
#include "real_realm.h"

namespace {

// Plays a death between two real clients: one steps into the lava with 24 feathers and rises at
// home, while the other counts what burned and what was left lying, and then walks over to pick
// some up. The records are rewritten before either enters, which puts both at the edge with little
// health and equal bags. The listeners are connected before the fatal step, so no message is
// missed.
constexpr const char* EMBER_WILDS = "The Ember Wilds";
constexpr Cell EDGE{32, 23};
constexpr int FEATHER = 44, CARRIED = 24;

TEST_F(RealRealm, WhoDiesInLavaLosesTheBagAndRisesAtHome) {
    Guest wren(director()), rowan(director());
    guests = {&wren, &rowan};
    sign_up(wren, "wrenny");
    sign_up(rowan, "rowan");
    // The lambda keeps its own x from one account to the next, so the first body stands at 32 and
    // the second at 31.
    rewrite_accounts([x = EDGE.x](Value& account) mutable {
        account.set("bag", Value::array({Value::object({{"kw", FEATHER}, {"quantity", CARRIED}})}));
        account.set("areaId", "ember-wilds");
        account.set(
            "body",
            Value::object(
                {{"entityId", account["bodyId"]}, {"accountId", account["id"]}, {"x", x--}, {"y", EDGE.y}, {"hp", 2}}));
    });
    wren.enter();
    rowan.enter();
    ASSERT_TRUE(until([&] { return wren.is_in(EMBER_WILDS) && rowan.is_in(EMBER_WILDS); }));

    std::string felt;
    wren.client->deaths->local_died.connect([&](bool in_lava) { felt += in_lava ? "lava " : "died "; });
    wren.client->deaths->local_revived.connect([&](bool rises) { felt += rises ? "rises " : "put "; });
    int burned = 0, gathered = 0;
    std::vector<Cell> lying;
    rowan.client->game.messages.on("loot_burned", [&](const Value&) { ++burned; });
    rowan.client->game.messages.on("ground_item_spawned", [&](const Value& item) {
        // Her things are thrown from the cell she stepped into, one east of the edge, at x 33.
        const bool is_hers = int_of<int>(item["from"], "x") == EDGE.x + 1;  // volcanoes throw things, too
        if (is_hers) lying.emplace_back(int_of<int>(item, "x"), int_of<int>(item, "y"));
    });
    rowan.client->game.messages.on("inventory_update", [&](const Value& item) {
        // The message tells the whole pile, and he came with 24 himself, so only what exceeds that
        // was gathered.
        if (int_of<int>(item, "kw") == FEATHER) gathered = int_of<int>(item, "quantity") - CARRIED;
    });

    wren.client->body->step(Way::EAST);
    ASSERT_TRUE(until([&] { return wren.is_home() && felt.find("rises") != felt.npos; })) << felt;
    // Each happened once and in this order, with no second death or revival.
    EXPECT_EQ(felt, "lava rises ");
    EXPECT_FALSE(wren.client->me.is_dead);
    EXPECT_GT(burned, 0);
    ASSERT_FALSE(lying.empty());
    // Each feather either burned or fell to the ground, and none did both.
    EXPECT_EQ(burned + std::ssize(lying), CARRIED);

    const Cell next = lying.back();
    std::int64_t next_step_ms = 0;
    EXPECT_TRUE(until([&] {
        // Takes a step every 250 ms and stops as soon as something was gathered.
        if (gathered == 0 && Clock::now_ms() >= next_step_ms) {
            rowan.step_towards(next);
            next_step_ms = Clock::now_ms() + 250;
        }
        return gathered > 0;
    })) << rowan.client->me.cell
        << " to " << next;
}

}  // namespace
