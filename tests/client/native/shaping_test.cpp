// A player raises a hill on a lake's shore and takes it down again, while another one watches and the realm breaks down
// after every spell.
#include "client/area/ground_edits.h"
#include "real_realm.h"

namespace {

constexpr Cell HILL{3, 23};
constexpr int GRASS = 2, HIGH_GROUND = 26;

struct Shaping : RealRealm {
    static int ground_of(const Guest& guest) { return guest.client->area.grid->ground_at(HILL); }
    bool all_see(int ground) {
        return until([&] {
            return std::ranges::all_of(guests, [&](const Guest* guest) {
                return guest->is_in("The Ember Wilds") && ground_of(*guest) == ground;
            });
        });
    }
};

}  // namespace

TEST_F(Shaping, OutlivesEveryBreakdown) {
    Guest wren(director()), rowan(director());
    guests = {&wren, &rowan};
    sign_up(wren, "wren");
    sign_up(rowan, "rowan");
    rewrite_accounts([x = 0](Value& account) mutable {
        Value bag = Value::array();
        for (const int kw : {23, 52, 55, 57, 62}) bag.push(Value::object({{"kw", kw}, {"quantity", 20}}));
        account.set("bag", std::move(bag));
        account.set("spells", Value::array({"raise-ground", "lower-ground"}));
        account.set("areaId", "ember-wilds");
        account.set(
            "body",
            Value::object({{"entityId", account["bodyId"]}, {"accountId", account["id"]}, {"x", ++x}, {"y", 22}}));
    });
    wren.enter();
    rowan.enter();
    ASSERT_TRUE(all_see(GRASS));

    const std::pair<const char*, int> spells[] = {{"raise-ground", HIGH_GROUND}, {"lower-ground", GRASS}};
    for (const auto& [spell, ground] : spells) {
        wren.client->game.send("cast_spell", Value::object({{"spellId", spell}, {"x", HILL.x}, {"y", HILL.y}}));
        ASSERT_TRUE(all_see(ground)) << spell;
        const std::int64_t saved_ms = Clock::now_ms() + 1500;
        until([&] { return Clock::now_ms() > saved_ms; });
        realm->send(SIGKILL);
        realm->wait();
        ASSERT_TRUE(until([&] { return !wren.is_in("The Ember Wilds") && !rowan.is_in("The Ember Wilds"); }));
        open(port);
        ASSERT_TRUE(all_see(ground)) << "after " << spell;
    }
    EXPECT_EQ(rowan.client->ground_edits->count(), 0U);
}
