// Chairs and beds of the real realm: who sits on them gets up where the area says so, and guests may use them too.
#include "client/area/entities.h"
#include "client/area/footing.h"
#include "client/area/houses.h"
#include "client/area/local_body.h"
#include "client/area/talks.h"
#include "client/area/world_scene.h"
#include "client/control/controls.h"
#include "client/things/carrying.h"
#include "client/things/handling.h"
#include "client/things/knocking.h"
#include "client/things/own_land.h"
#include "client/things/resting.h"
#include "real_realm.h"
#include "rules/bodies/rest_rules.h"
#include "rules/things/kinds.h"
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
    void tap(const glm::vec3& place) { client->controls->tap_world(client->scene->camera().to_screen(place)); }
    // False while somebody stands before it everywhere.
    bool rest_on(const EntityId& seat) {
        const glm::vec3& place = client->entities->node_of(seat)->position();
        for (const float aside : {0.0f, 0.25f, -0.25f, 0.5f, -0.5f}) {
            const glm::vec3 point = place + glm::vec3(aside, 0, 0);
            if (!client->talks->person_under(client->scene->camera().to_screen(point)).empty()) continue;
            tap(point);
            client->handling->choose_carry_action(
                std::string(RestRules::action_of(client->entities->all.find(seat)->look.kind)));
            return true;
        }
        return false;
    }

    Scene scene;

private:
    std::int64_t _last_us = Clock::now_us();
};

struct Furniture : RealRealm {
    Furniture() { guests = {&sitter}; }
    void come(Sitter& who) {
        who.enter();
        who.client->scene->show_in(who.scene.root());
        ASSERT_TRUE(until([&] { return who.is_in("The Village of Tev") && who.client->scene->shows_area(); }));
    }
    // From everything in this area that is sat or lain on.
    void rise_each_way() {
        const ClientMain& client = *sitter.client;
        std::vector<EntityId> seats;
        ASSERT_TRUE(until([&] {
            for (const auto& [id, thing] : client.entities->all)
                if (!thing.kind->rest.empty() && thing.node) seats.push_back(id);
            return !seats.empty();
        }));
        for (const EntityId& seat : seats)
            for (const Way way : WAYS) {
                ASSERT_TRUE(until([&] { return sitter.rest_on(seat); }));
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
    Sitter sitter{director()};
};

TEST_F(Furniture, LetsGoOfPlayersWhereTheAreaSaysSo) {
    sign_up(sitter, "rowan");
    come(sitter);
    rise_each_way();

    const ClientMain& client = *sitter.client;
    for (const auto& [cell, portal] : client.area.grid->portals)
        if (portal.dest_special == "home_area") client.own_land->walk_onto_portal(cell);
    ASSERT_TRUE(until([&] { return client.area.is_home && client.scene->shows_area(); }));
    rise_each_way();
}

TEST_F(Furniture, LetsGoOfWhoeverPlaysOnElsewhere) {
    Sitter other(director());
    sign_up(sitter, "rowan");
    come(sitter);
    EntityId seat;
    ASSERT_TRUE(until([&] {
        for (const auto& [id, thing] : sitter.client->entities->all)
            if (!thing.kind->rest.empty() && thing.node) seat = id;
        return !seat.empty() && sitter.rest_on(seat);
    }));
    ASSERT_TRUE(until([&] { return sitter.client->resting->is_resting(); }));

    guests = {&sitter, &other};
    other.session.start_session();  // the same account
    ASSERT_TRUE(until([&] { return other.session.state() == AccountSession::SIGNED_IN; }));
    come(other);
    LocalBody& body = *other.client->body;
    ASSERT_TRUE(until([&] { return body.node() && !body.node()->pose().empty(); })) << "it sits there, too";
    ASSERT_TRUE(until([&] { return body.step(Way::SOUTH), !other.client->resting->is_resting(); }));
    ASSERT_TRUE(until([&] { return body.pending.empty(); }));
    EXPECT_EQ(body.record.grid_position, other.client->me.cell);
    EXPECT_EQ(body.corrections, 0);
}

TEST_F(Furniture, IsThereForGuestsWhoWereLetIn) {
    Sitter owner(director());
    guests = {&sitter, &owner};
    sign_up(sitter, "rowan");
    sign_up(owner, "wrenny");
    come(sitter);
    come(owner);
    Knocking &guest = *sitter.client->knocking, &host = *owner.client->knocking;
    host.house_knock_request.connect(
        [&](const std::string& knock, const std::string&) { host.answer_knock(knock, true); });
    guest.house_knock_offer.connect([&](const std::string&, int x, int y) { guest.knock_at(x, y); });

    std::optional<Cell> house;
    ASSERT_TRUE(until([&] {
        for (const auto& [at, one] : sitter.client->houses->all)
            if (text_of(one.owner, "entityId") == owner.client->me.id && flag_of(one.owner, "online")) house = at;
        return house.has_value();
    }));
    ASSERT_TRUE(sitter.client->controls->tap_walk.go_to(HouseRules::doorstep_of(*house)));
    ASSERT_TRUE(until([&] { return !sitter.client->controls->tap_walk.is_live(); }));
    sitter.tap(sitter.client->footing->place_of(*house + Step{1, 0}) + glm::vec3(0, 1, 0));
    ASSERT_TRUE(until([&] { return sitter.client->area.is_home && sitter.client->scene->shows_area(); }));

    const Entity* bed = nullptr;
    ASSERT_TRUE(until([&] {
        for (const auto& [id, thing] : sitter.client->entities->all)
            if (thing.look.kind == "bed" && thing.node) bed = &thing;
        return bed != nullptr;
    }));
    const EntityId id = bed->look.id;
    ASSERT_TRUE(until([&] { return sitter.rest_on(id); }));
    EXPECT_TRUE(until([&] { return sitter.client->resting->is_resting(); }));
    EXPECT_EQ(sitter.client->body->node()->pose(), "asleep");

    std::string words;
    sitter.client->carrying->carry_resolved.connect(
        [&](bool, const std::string&, const std::string& why) { words = why; });
    sitter.tap(sitter.client->entities->node_of(id)->position());
    sitter.client->handling->choose_carry_action("pick_up");
    EXPECT_TRUE(until([&] { return !words.empty(); }));
    EXPECT_EQ(words, HouseRules::VISITOR_MESSAGE);
}

}  // namespace
