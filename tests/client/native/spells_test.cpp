// A real battle: two players in the wilds against the hounds of a den, and what each sees of it.
#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/spells/battle.h"
#include "client/spells/spell_news.h"
#include "client/spells/status_marks.h"
#include "core/deferred.h"
#include "real_realm.h"
#include "scene/scene.h"
#include "text/world_text.h"

namespace {

constexpr const char* WILDS = "The Ember Wilds";
constexpr Cell BESIDE_THE_DEN{39, 24};

// A player whose world is drawn, though nobody looks.
struct Fighter final : Guest {
    explicit Fighter(const std::string& director) : Guest(director) { _scene.draws = false; }

    void enter_wilds() {
        enter();
        client->scene->show_in(_scene.root());
        client->battle->cast.connect([this](const Value& cast) { casts.push_back(text_of(cast, "spellId")); });
        client->battle->struck.connect([this](const Battle::Bolt& bolt) {
            if (!client->entities->node_of(bolt.target.entity_id)) killed_by_towers.push_back(bolt.target.entity_id);
        });
        client->spells->battle_spell_landed.connect([this](const Value& landed) {
            for (const Value& hit : landed["hits"].items())
                if (flag_of(hit, "died")) killed_by_spells.push_back(text_of(hit, "entityId"));
        });
    }
    void frame() override {
        Guest::frame();
        _scene.frame(0.005);
        Deferred::run();
        if (!client || !client->scene->view()) return;
        for (const auto& child : client->scene->view()->children())
            if (const auto* const word = dynamic_cast<WorldText*>(child.get()); word && read.insert(word->id()).second)
                words += word->text() + " ";
    }
    void cast(const std::string& spell, const Cell& at = {-1, -1}) {
        Value wish = Value::object({{"entityId", client->me.id}, {"spellId", spell}});
        if (at.x >= 0) wish.set("x", at.x), wish.set("y", at.y);
        client->game.send("cast_spell", wish);
    }

    std::vector<std::string> casts, killed_by_spells, killed_by_towers;
    std::string words;

private:
    std::set<Node::Id> read;
    Scene _scene;
};

TEST_F(RealRealm, TwoFightInTheWildsAndSeeEachOthersSpells) {
    Fighter wren(director()), rowan(director());
    guests = {&wren, &rowan};
    sign_up(wren, "wrenny");
    sign_up(rowan, "rowan");
    rewrite_accounts([at = BESIDE_THE_DEN](Value& account) mutable {
        Value bag = Value::array();
        for (int kw = 1; kw <= 64; ++kw) bag.push(Value::object({{"kw", kw}, {"quantity", 99}}));
        account.set("bag", bag);
        account.set("spells", Value::array({"narwhal-blast-homing", "shield", "healing-area", "lightning-tower"}));
        account.set("areaId", "ember-wilds");
        account.set(
            "body",
            Value::object(
                {{"entityId", account["bodyId"]}, {"accountId", account["id"]}, {"x", at.x}, {"y", at.y}, {"hp", 20}}));
        at.y += 1;
    });
    wren.enter_wilds();
    rowan.enter_wilds();
    ASSERT_TRUE(until([&] {
        return wren.is_in(WILDS) && rowan.is_in(WILDS) && rowan.client->entities->node_of(wren.client->me.id);
    }));

    // What lies on one of them, the other sees.
    wren.cast("shield");
    ASSERT_TRUE(until([&] {
        const EntityNode* const body = rowan.client->entities->node_of(wren.client->me.id);
        return body && StatusMarks::of(*body);
    }));
    EXPECT_EQ(rowan.casts, std::vector<std::string>{"shield"});
    EXPECT_NE(rowan.words.find("Shield!"), std::string::npos) << rowan.words;

    // Hounds come out of their den: one falls to a spell, and another to a tower.
    std::int64_t next_ms = 0;
    EXPECT_TRUE(until(
        [&] {
            if (Clock::now_ms() >= next_ms) {
                next_ms = Clock::now_ms() + 700;
                wren.cast("narwhal-blast-homing");
            }
            return !rowan.killed_by_spells.empty();
        },
        60'000))
        << wren.words;
    EXPECT_NE(rowan.words.find("!"), std::string::npos) << "water is strong against fire: " << rowan.words;
    rowan.cast("lightning-tower", BESIDE_THE_DEN + Step{1, 1});
    EXPECT_TRUE(until([&] { return !wren.killed_by_towers.empty(); }, 60'000)) << wren.words;
    for (const Fighter* const one : {&wren, &rowan})
        EXPECT_TRUE(until([&] { return !one->client->scene->view()->child("FlyingShot"); }));
}

}  // namespace
