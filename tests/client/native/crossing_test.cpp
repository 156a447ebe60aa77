// Through a real door while the realm is away: it keeps its word, whatever that was.
#include "client/travel/travel.h"
#include "walker.h"

namespace {

struct Crossing : RealRealm {
    Crossing() { guests = {&ada}; }
    void wait_ms(std::int64_t ms) {
        const std::int64_t end_ms = Clock::now_ms() + ms;
        until([&] { return Clock::now_ms() >= end_ms; });
    }
    // The player sees the body, and the area takes its next step.
    bool is_well_in(std::string_view area) {
        if (!until([&] { return ada.is_in(area) && ada.client->body->node(); })) return false;
        until([&] { return !ada.client->travel->hides_world(); });
        const Cell from = ada.client->me.cell;
        for (const Way way : {Way::SOUTH, Way::NORTH, Way::EAST})
            if (ada.client->body->could_step(way) && !ada.client->area.grid->is_portal(from + step_of(way))) {
                ada.client->body->step(way);
                return ada.client->body->node()->visible() &&
                       until([&] { return ada.client->me.cell == from + step_of(way); }, 5000);
            }
        return false;
    }

    Walker ada{director()};
};

// Whoever was sent back from a door stays there, and can try it again.
TEST_F(Crossing, WaitsForARealmThatIsAwayAndNoLonger) {
    sign_up(ada, "ada");
    ada.enter();
    ASSERT_TRUE(until([&] { return ada.is_in("The Village of Tev") && ada.client->body->node(); }));
    const struct {
        std::int64_t away_ms;
        const char* area;
    } cases[] = {{16'500, "The Village of Tev"}, {3000, "The Ember Wilds"}};
    for (const auto& c : cases) {
        const Cell before_door(23, 5);
        ASSERT_TRUE(ada.client->controls->tap_walk.go_to(before_door));
        ASSERT_TRUE(until([&] { return ada.client->me.cell == before_door; }));
        wait_ms(500);
        realm->send(SIGSTOP);
        ada.client->body->step(Way::NORTH);
        wait_ms(c.away_ms);
        realm->send(SIGCONT);
        wait_ms(2000);
        ASSERT_TRUE(ada.client) << ada.lost;
        EXPECT_TRUE(is_well_in(c.area)) << c.area << ": " << ada.client->area.name;
    }
}

}  // namespace
