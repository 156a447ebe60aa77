// Everybody who sits or lies in the real village gets up where the area says so, wherever they are pushed.
#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/control/controls.h"
#include "client/things/handling.h"
#include "client/things/resting.h"
#include "real_realm.h"
#include "rules/things/rest_rules.h"
#include "scene/scene.h"

namespace {

class Sitter final : public Guest {
public:
    explicit Sitter(const std::string& director) : Guest(director) {
        scene.sockets_due.connect([this] { Guest::frame(); });
    }
    ~Sitter() override { client.reset(); }
    void frame() override {
        const std::int64_t now_us = Clock::now_us();
        scene.frame(static_cast<double>(now_us - std::exchange(_last_us, now_us)) / 1e6);
    }
    // As a finger does it. The body walks there first.
    void rest_on(const EntityId& seat) {
        client->controls->tap_world(client->scene->camera().to_screen(client->entities->node_of(seat)->position()));
        client->handling->choose_carry_action(
            std::string(RestRules::action_of(client->entities->all.find(seat)->look.kind)));
    }

    Scene scene;

private:
    std::int64_t _last_us = Clock::now_us();
};

struct Furniture : RealRealm {
    Furniture() { guests = {&sitter}; }
    Sitter sitter{director()};
};

TEST_F(Furniture, LetsGoOfPlayersWhereTheAreaSaysSo) {
    sign_up(sitter, "rowan");
    sitter.enter();
    ClientMain& client = *sitter.client;
    client.scene->show_in(sitter.scene.root());
    ASSERT_TRUE(until([&] { return sitter.is_in("The Village of Tev") && client.body->node(); }));
    ASSERT_TRUE(until([&] { return client.scene->shows_area(); }));

    std::vector<EntityId> seats;
    for (const auto& [id, thing] : client.entities->all)
        if (!thing.kind->rest.empty()) seats.push_back(id);
    ASSERT_FALSE(seats.empty());
    for (const EntityId& seat : seats)
        for (const Way way : WAYS) {
            sitter.rest_on(seat);
            ASSERT_TRUE(until([&] { return client.resting->is_resting(); })) << seat << ' ' << word_of(way);
            ASSERT_TRUE(until([&] {  // as soon as there is breath for it
                client.body->step(way);
                return !client.resting->is_resting();
            }));
            ASSERT_TRUE(until([&] { return client.body->pending.empty(); }));
            EXPECT_EQ(client.body->record.grid_position, client.me.cell) << seat << ' ' << word_of(way);
        }
    EXPECT_EQ(client.body->corrections, 0);
}

}  // namespace
