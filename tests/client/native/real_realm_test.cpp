// The client's link with a real realm and real areas: it walks through a door, loses the realm and finds it again, and
// gives its body to another device.
#include "real_realm.h"

namespace {

TEST_F(RealRealm, IsWalkedLostFoundAndHandedOver) {
    Guest phone(director()), desk(director());
    guests = {&phone, &desk};
    sign_up(phone, "ada");
    phone.enter();
    ASSERT_TRUE(until([&] { return phone.is_in("The Village of Tev"); }));

    const Cell door(23, 43);
    std::int64_t next_step_ms = 0;
    ASSERT_TRUE(until([&] {
        if (phone.is_home()) return true;
        if (phone.is_in("The Village of Tev") && phone.client->me.cell != door && Clock::now_ms() >= next_step_ms) {
            phone.step_towards(door);
            next_step_ms = Clock::now_ms() + 250;
        }
        return false;
    })) << phone.client->me.cell;
    const Cell stood = phone.client->me.cell;

    realm->send(SIGKILL);
    realm->wait();
    ASSERT_TRUE(until([&] { return !phone.is_home(); }));
    open(port);
    EXPECT_TRUE(until([&] { return phone.is_home(); })) << phone.lost;
    EXPECT_EQ(phone.client->me.cell, stood);

    desk.session.start_session();  // the same account
    ASSERT_TRUE(until([&] { return desk.session.state() == AccountSession::SIGNED_IN; }));
    desk.enter();
    EXPECT_TRUE(until([&] {
        if (phone.is_home() && Clock::now_ms() >= next_step_ms) {  // it walks on until it is told
            phone.step_towards(door);
            next_step_ms = Clock::now_ms() + 250;
        }
        return desk.client && desk.client->game.channel.is_live() && !phone.client;
    }));
    EXPECT_EQ(phone.lost, "Playing on another device");
    EXPECT_FALSE(until([&] { return !desk.client || !desk.client->game.channel.is_live(); }, 2000));
}

}  // namespace
