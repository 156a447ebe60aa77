// Who strikes whom, what is cast, and what lies on bodies: as whoever draws it hears of it.
#include <gtest/gtest.h>

#include <utility>

#include "client/area/body_statuses.h"
#include "client/area/visitor.h"
#include "client/spells/battle.h"

namespace {

// Rows without the brackets around them, since update takes a bare list of rows.
constexpr const char* FIGHTERS = R"(
    {"entityId": "tower", "x": 1, "y": 1, "layer": 0, "kind": "lightning-tower"},
    {"entityId": "golem", "x": 5, "y": 5, "layer": 0, "kind": "stone-golem", "hp": 3, "hpMax": 20})";

// Looks through the whole body for one visual with a flash that is not fully clear. The walk goes
// on while the callback returns true, so it ends at the first one found.
bool flashes(const EntityNode& node) {
    bool any = false;
    node.walk([&](const Node& part) {
        const auto* const visual = dynamic_cast<const Visual*>(&part);
        any |= visual && visual->flash.a > 0;
        return !any;
    });
    return any;
}

TEST(Battle, TellsWhatFliesBetweenBodies) {
    // A bolt with no type, or a null one, takes the tower's own lightning. A damage of 0 flies
    // without a flash, while a missing damage still flashes. A target that is not there gets
    // neither, but a hit from an unknown striker is shown. For spells on the ground, 5 cells give
    // a reach of 1, and no count gives 0.
    const struct {
        const char *type, *message;
        std::string told;
        bool flashes;
    } cases[] = {
        {"bolt", R"({"from": "tower", "to": "golem", "damage": 2})", "lightning>golem", true},
        {"bolt", R"({"from": "tower", "to": "golem", "type": null})", "lightning>golem", true},
        {"bolt", R"({"from": "tower", "to": "golem", "damage": 0})", "lightning>golem", false},
        {"bolt", R"({"from": "tower", "to": "golem", "type": "fireball", "damage": 2})", "fireball>golem", true},
        {"bolt", R"({"from": "tower", "to": "nobody"})", "", false},
        {"hit", R"({"from": "nobody", "to": "golem"})", "", true},
        {"tag_swing", R"({"from": "golem", "to": ""})", "", false},
        {"spell_cast", R"({"spellId": "ember", "delivery": "ahead", "casterId": "golem"})", "cast", false},
        {"spell_cast", R"({"delivery": "ground", "x": 4, "y": 5, "cells": 5, "casterId": "golem"})", "ground1", false},
        {"spell_cast", R"({"delivery": "ground", "x": 40, "y": 5})", "ground0", false},
    };
    for (const auto& c : cases) {
        // A new visitor for each case, so that a flash from the one before cannot be taken for
        // this one's.
        Visitor visitor;
        visitor.come();
        visitor.update(FIGHTERS);
        std::string told;
        Battle& battle = *visitor.client().battle;
        battle.struck.connect([&](const Battle::Bolt& bolt) { told += bolt.type + ">" + bolt.target.entity_id; });
        battle.cast.connect([&](const Value&) { told += "cast"; });
        battle.reshaping.connect([&](const Battle::Reshaping& change) {
            told += "ground" + std::to_string(change.reach);
            // The two ground cases differ in both: the one inside the area names the golem as
            // caster, and the one at x 40 lies beyond the ground and names none.
            EXPECT_EQ(change.ground.has_value(), change.caster != nullptr);
        });
        visitor.hear(c.type, c.message);
        EXPECT_EQ(told, c.told) << c.message;
        EXPECT_EQ(flashes(*visitor.node("golem")), c.flashes) << c.message;
    }
}

TEST(Battle, ShowsTheBlowThatKills) {
    Visitor visitor;
    visitor.come();
    visitor.update(FIGHTERS);
    // The node is held by reference because the id stops leading to it once the golem is dead,
    // while the dying body is still drawn.
    const EntityNode& golem = *visitor.node("golem");
    // The death is told ahead of the blow that caused it. The bolt must still find the body and
    // make it flash.
    visitor.realm.tell_client("entity_died", Value::object({{"entityId", "golem"}}));
    visitor.hear("bolt", R"({"from": "tower", "to": "golem", "damage": 3})");
    EXPECT_EQ(visitor.node("golem"), nullptr);
    EXPECT_TRUE(flashes(golem));
}

TEST(BodyStatuses, AreNewsOnlyWhenTheyChange) {
    Visitor visitor;
    visitor.come();
    std::string told;
    BodyStatuses& statuses = *visitor.client().statuses;
    // This signal asks for drawing and comes even when the statuses are the same, while the one
    // below is for news about the player's own.
    statuses.shown.connect([&](const BodyStatuses::Wearer& wearer) { told += wearer.is_own ? "drawn " : "other "; });
    statuses.local_statuses_changed.connect([&](const Statuses& now) { told += now.empty() ? "none " : "news "; });
    // Time that merely runs down is no news: 8000 left, then 7900 after 100 ms, has the same end.
    // A new amount, new data or a later end is news: after 3000 more ms 4800 would be left of
    // 7800, but 8000 is told. Clearing is told once, and clearing nothing is silent.
    const struct {
        const char *id, *statuses;
        std::int64_t after_ms;
        std::string told;
    } rows[] = {
        {"me", "[]", 0, ""},
        {"me", R"([{"id": "slowed", "left": 8000, "amount": 0.5}])", 0, "drawn news "},
        {"me", R"([{"id": "slowed", "left": 7900, "amount": 0.5}])", 100, "drawn "},
        {"me", R"([{"id": "slowed", "left": 7800, "amount": 0.4}])", 100, "drawn news "},
        {"me", R"([{"id": "slowed", "left": 8000, "amount": 0.4}])", 3000, "drawn news "},
        {"me", R"([{"id": "tinted", "left": 900, "data": {"kw": 3}}])", 0, "drawn news "},
        {"me", R"([{"id": "tinted", "left": 900, "data": {"kw": 4}}])", 0, "drawn news "},
        {"me", "null", 0, "drawn none "},
        {"me", "null", 0, ""},
        {"friend", "null", 0, ""},
        {"friend", R"([{"id": "swift", "left": 900, "amount": 2}])", 0, "other "},
        {"me", "null", 0, "other "},
    };
    visitor.update(R"({"entityId": "friend", "x": 3, "y": 3, "layer": 0})");
    for (const auto& row : rows) {
        visitor.realm.clock.advance_ms(row.after_ms);
        // The friend's first row has no statuses and so clears them. That is why the last case,
        // which is about the player, still tells of the friend: it loses "swift" there.
        visitor.update(Text::format(R"({"entityId": "friend", "x": 3, "y": 3},
                                       {"entityId": "%s", "x": 3, "y": 3, "statuses": %s})",
                                    row.id, row.statuses));
        EXPECT_EQ(std::exchange(told, ""), row.told) << row.statuses;
    }
}

}  // namespace
