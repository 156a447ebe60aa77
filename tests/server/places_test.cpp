// Places of the game, played through: what quests promise there is neither given away nor out of reach.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include "core/files.h"
#include "core/json.h"
#include "core/random.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "server/door/player_channel.h"
#include "server/spells/payments.h"
#include "server/spells/spell_desk.h"
#include "server/test_area.h"

namespace {

Value read(const std::string& path) { return Json::read(NativeFiles::read("content/" + path).content).value(); }

// As the realm starts it for the first time.
Value start_of(const std::string& slug) {
    const Value world = read("quillhaven.world.json"), ground = read("areas/" + slug + ".ground.json");
    const auto is_it = [&](const Value& row) { return text_of(row, "slug") == slug; };
    Value area = *std::ranges::find_if(world["areas"].items(), is_it), cells = Value::array(), doors = Value::array();
    for (const char* const side : {"width", "height"}) area.set(side, ground[side]);
    for (const Value& row : ground["rows"].items())
        for (const std::string& kw : Text::split(row.as_text(), " "))
            if (!kw.empty()) cells.push(Text::to_int(kw).value());
    for (const Value& door : world["portals"].items())
        if (text_of(door, "fromAreaSlug") == slug)
            doors.push(Value::object({{"x", door["fromCell"][0]}, {"y", door["fromCell"][1]}}));
    return Value::object({{"area", area},
                          {"ground", cells},
                          {"regions", area["regions"]},
                          {"portals", doors},
                          {"placements", read("areas/" + slug + ".placed.json")["placements"]}});
}

struct Place : TestArea {
    explicit Place(const std::string& slug) : TestArea(start_of(slug)), ada(join("ada")) {}

    ComplexItem* first(std::string_view kind) {
        for (auto& [id, thing] : area.entities)
            if (thing.kind == kind) return &thing;
        return nullptr;
    }
    // Whether it stands there, or why it may not.
    std::string build(const std::string& tower, const Cell& at) {
        area.channel->peers.find(ada)->account.learn(tower);
        body("ada").grid_position = at + Step{1, 1};
        forget();
        say(ada, "cast_spell", Value::object({{"spellId", tower}, {"x", at.x}, {"y", at.y}}));
        for (const Message& price : asked().of("inventory_spend"))
            tell_as(price.id, "inventory_spend_result", Value::object({{"entityId", "p-ada"}, {"ok", true}}));
        const Value& told = heard(ada).last("cast_result");
        return flag_of(told, "ok") ? "stands" : text_of(told, "reason");
    }
    // Why the pot may not stand there, if it may not. It is put away again.
    std::string brew(const Cell& from, Way facing) {
        area.channel->peers.find(ada)->account.unlocks.push("cauldron");
        body("ada").grid_position = from;
        area.doings["p-ada"].facing = facing;
        say(ada, "cauldron_open");
        const std::string reason = text_of(heard(ada).last("cauldron_opened"), "reason");
        say(ada, "cauldron_close");
        return reason;
    }
    void pass_sec(int seconds) {
        for (; seconds > 0; --seconds) {
            say(ada, "ping");
            run_ms(950);
        }
    }

    PeerId ada;
};

}  // namespace

// Their builder sits.
TEST(Places, TheOldTreeWantsMoreThanOneTower) {
    const Step around[] = {{0, -2}, {3, 0}, {0, 3}, {-2, 0}};
    const struct {
        const char* tower;
        int count;
        const char* result;
    } cases[] = {{"lightning-tower", 1, "lost"},
                 {"fireball-tower", 1, "lost"},
                 {"rock-blast-tower", 1, "lost"},
                 {"rock-blast-tower", 4, "won"}};
    for (const auto& c : cases) {
        const Random::ByHand chance;
        Place grove("the-grove");
        const Cell tree = grove.first("grove-tree")->grid_position;
        for (int i = 0; i < c.count; ++i) EXPECT_EQ(grove.build(c.tower, tree + around[i]), "stands");
        grove.body("ada").grid_position = tree + Step{9, 6};
        for (int i = 0; i < 20 && grove.asked().of("mini_game_result").empty(); ++i) grove.pass_sec(10);
        EXPECT_EQ(text_of(grove.asked().last("mini_game_result"), "result"), c.result) << c.count << ' ' << c.tower;
    }
}

// Towers fall, but others can follow, for as long as somebody likes.
TEST(Places, NobodyShutsTheWaysThatDoorsLeadTo) {
    const struct {
        const char* slug;
        std::vector<Cell> wall;
    } cases[] = {
        {"ember-wilds", {{25, 13}, {26, 13}}},                                             // the pass to the sage
        {"ember-wilds", {{51, 25}, {52, 25}}},                                             // the way to the lair
        {"the-grove", {{25, 16}, {25, 17}, {27, 14}, {25, 18}, {25, 19}}},                 // the way in
        {"ember-wilds", {{11, 40}, {8, 41}, {11, 41}, {11, 42}, {11, 43}}},                // around Oba
        {"ember-wilds", {{24, 5}, {25, 5}, {24, 6}, {26, 6}, {24, 7}, {25, 7}, {26, 7}}},  // around Sorrel
    };
    for (const auto& c : cases) {
        Place place(c.slug);
        for (const Cell& cell : c.wall)
            EXPECT_EQ(place.build("blocking-tower", cell), cell == c.wall.back() ? "WALLS_OFF" : "stands") << cell;
    }

    // Golems break down what stands around the old tree.
    Place grove("the-grove");
    const Cell tree = grove.first("grove-tree")->grid_position;
    for (int x = -2; x <= 3; ++x)
        for (int y = -2; y <= 3; ++y)
            if (x == -2 || x == 3 || y == -2 || y == 3)
                EXPECT_EQ(grove.build("blocking-tower", tree + Step{x, y}), "stands") << x << ' ' << y;

    // Two who brew side by side in the pass, and one in the gap of the hedge around the Storyteller.
    Place pass("ember-wilds"), village("village-of-tev");
    EXPECT_EQ(pass.brew({26, 14}, Way::NORTH), "");
    pass.area.add(ComplexItem::thing("bens", {25, 13}, "cauldron"));
    EXPECT_EQ(pass.brew({26, 14}, Way::NORTH), "NO_ROOM");
    EXPECT_EQ(village.brew({10, 37}, Way::NORTH), "NO_ROOM");
}

// From both sides of the ring, by two who walk until their spells reach, and cast as soon as they may.
TEST(Places, SpellsThatNeedNoAimBeatEachOtherInACircle) {
    const std::string circle[] = {"fireball-homing", "fireball-area", "narwhal-blast-homing"};
    for (int i = 0; i < 3; ++i) {
        const Random::ByHand chance;
        Place place("the-sand-ring");
        const Region& ring = place.area.regions.at(0);
        const int left = ring.rect.x, right = left + ring.rect.width - 1, row = ring.rect.y + ring.rect.height / 2;
        const struct {
            std::string account, foe, spell;
            PeerId peer;
            int door, start;
        } fighters[] = {{"ada", "ben", circle[i], place.ada, left - 1, left},
                        {"ben", "ada", circle[(i + 1) % 3], place.join("ben"), right + 1, right}};
        for (const auto& it : fighters) {
            place.area.channel->peers.find(it.peer)->account.learn(it.spell);
            place.body(it.account).grid_position = {it.door, row};
            place.say(it.peer, "arena_enter", Value::object({{"regionId", ring.id}, {"x", it.start}, {"y", row}}));
        }
        place.run_ms(2500);
        for (int ticks = 0; ticks < 400 && place.asked().of("duel_result").empty(); ++ticks) {
            for (const auto& [account, foe, id, peer, door, start] : fighters) {
                ComplexItem& body = place.body(account);
                const int way = place.body(foe).grid_position.x - body.grid_position.x;
                const SpellRow& spell = Spells::spell_of(id);
                const auto reach = spell.delivery == Delivery::AREA ? spell.effect.radius : spell.effect.range;
                if (std::abs(way) <= reach.value())
                    place.area.spell_desk->cast(body, id);
                else if (ticks % 3 == 0)
                    body.grid_position.x += way > 0 ? 1 : -1;
                if (place.area.payments->is_waiting(account))
                    place.tell("inventory_spend_result", Value::object({{"entityId", body.id}, {"ok", true}}));
            }
            place.tick();
        }
        EXPECT_EQ(text_of(place.asked().last("duel_result"), "winner"), "ada")
            << circle[i] << " against " << circle[(i + 1) % 3];
    }
}

// With bare hands, and without a step.
TEST(Places, TheFirstHoundIsBeatenByWhoeverStaysBesideIt) {
    const Random::ByHand chance;
    Place wilds("ember-wilds");
    ComplexItem& ada = wilds.body("ada");
    ada.grid_position = wilds.first("lone-den")->grid_position + Step{0, -1};
    for (int i = 0; i < 60 && !wilds.first("lone-hound"); ++i) wilds.pass_sec(1);
    ASSERT_TRUE(wilds.first("lone-hound"));
    for (int i = 0; i < 60 && wilds.first("lone-hound"); ++i) wilds.pass_sec(1);
    EXPECT_FALSE(wilds.first("lone-hound"));
    EXPECT_GT(ada.hp, ada.hp_max / 2);
}

TEST(Places, AllHoundsTakeWhoeverLooksLikeThemForOneOfTheirs) {
    for (const char* const den : {"hound-den", "lone-den"}) {
        const Random::ByHand chance;
        Place wilds("ember-wilds");
        ComplexItem& ada = wilds.body("ada");
        ada.set_form("fire-hound");
        ada.grid_position = wilds.first(den)->grid_position + Step{0, -1};
        wilds.forget();
        wilds.pass_sec(60);
        EXPECT_TRUE(wilds.heard(wilds.ada).of("hit").empty()) << den;
    }
}
