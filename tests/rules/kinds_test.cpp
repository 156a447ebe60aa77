#include "rules/things/kinds.h"

#include <gmock/gmock.h>

#include "core/digest.h"
#include "core/json.h"
#include "json.h"

TEST(Kinds, LeapsClearWhatIsLow) {
    std::vector<std::string> low;
    for (const std::string& kind : Kinds::all_kinds())
        if (Kinds::row(kind).jump_over) low.push_back(kind);
    EXPECT_THAT(
        low, testing::UnorderedElementsAre("spiky-bush", "round-bush", "bushberry-bush", "boulder", "chest", "anthill",
                                           "cat-basket", "fern-clump", "snail-log", "reed-clump", "ingredient-patch"));
}

TEST(Kinds, EveryPlaceholderRowCountsForTheHash) {
    EXPECT_EQ(Kinds::stand_in_hash(), Digest::sha256(Json::write_sorted(Kinds::stand_in_rows())).substr(0, 12))
        << "run tools/tidy_tables.py";
}

TEST(Kinds, ReadsRowsAsTheyAreMeant) {
    const Kinds::Instead table(json(R"({"kinds": {
        "imp": {"family": "creature", "hpMax": 6.9, "targets": "tree", "followGap": 0, "seat": [0.5, 0.4],
                "dropChance": 1.5, "heals": {"amount": 1, "everySec": 2, "cells": 1}, "breath": {"range": 8},
                "boss": {}, "spills": {"min": 3}, "guards": 7, "footprint": [0, 3.5], "bodySet": "small",
                "open": [[0, 1], [0, 9], 4, [0, 1]],
                "roams": {"crossOneIn": 5, "crossOneInFrom": {"village": -2}},
                "familiar": {"hpMax": 10, "scale": 9, "bodySet": "smaller"}},
        "urn": {"spills": {"kws": [33]}, "heals": {"amount": 1, "everySec": 2}, "breath": {"type": "gale"}}}})"));
    const KindRow& imp = Kinds::row("imp");
    EXPECT_EQ(imp.name, "imp");
    EXPECT_EQ(imp.hp_max, 6);
    EXPECT_TRUE(imp.is_hostile());
    EXPECT_EQ(imp.follow_gap, 1);
    EXPECT_EQ(imp.seat, (std::array<double, 3>{0, 0, 0}));
    EXPECT_EQ(imp.drop_chance, 1.0);
    EXPECT_TRUE(imp.heals);
    EXPECT_FALSE(imp.breath);
    EXPECT_FALSE(imp.guards);
    EXPECT_EQ(imp.boss->loot_sec, 120.0);
    EXPECT_TRUE(imp.spills.is_null());
    EXPECT_EQ(imp.footprint, (Footprint{1, 3}));
    EXPECT_EQ(imp.open, (std::vector<Step>{{0, 1}}));
    EXPECT_EQ(imp.cross_one_in("village"), 0);
    EXPECT_EQ(imp.cross_one_in("forest"), 5);
    EXPECT_EQ(imp.familiar_scale, 2.0);
    EXPECT_EQ(Kinds::made_row("imp").hp_max, 10);
    EXPECT_EQ(Kinds::made_row("imp").targets, "tree");

    EXPECT_FALSE(Kinds::row("urn").heals);
    EXPECT_EQ(Kinds::row("urn").breath->size_times, 1.0);
    EXPECT_FALSE(Kinds::row("urn").spills.is_null());
    EXPECT_THAT(Kinds::body_sets(), testing::ElementsAre("small"));

    EXPECT_EQ(Kinds::name_of("nobody"), "nobody");
    EXPECT_EQ(Kinds::row("nobody").follow_gap, 2);
    EXPECT_EQ(Kinds::row("nobody").family, Family::NONE);
}

TEST(Kinds, RefusesWhatCantBeMeant) {
    const struct {
        const char *row, *fault;
    } cases[] = {
        {R"({"family": "creture"})", R"(the kind imp has the family "creture", which nobody knows)"},
        {R"({"hpMax": -5})", "the kind imp has a hpMax below 0"},
        {R"({"hpMax": "10"})", "the kind imp has a hpMax that is no number"},
        {R"({"drops": [23, 160]})", "the kind imp names an element that is not within 1 to 64"},
        {R"({"spills": {"roll": [{"kws": [999]}]}})", "the kind imp names an element that is not within 1 to 64"},
        {R"({"brewer": {"gathers": [99999999999]}})", "the kind imp names an element that is not within 1 to 64"},
        {R"({"generates": {"kw": 340}})", "the kind imp generates what is no element"},
        {R"({"generates": {"kw": 34, "scatter": -1}})", "the kind imp has a scatter below 0"},
        {R"({"familiar": {"speed": 1e300}})", "the kind imp has a speed beyond 1000000"},
        {R"({"standIn": "sphere"})", R"(the kind imp has the standIn "sphere", which nobody knows)"},
        {R"({"rest": "lying"})", R"(the kind imp has the rest "lying", which nobody knows)"},
        {R"({"nature": "ice"})", R"(the kind imp has the nature "ice", which nobody knows)"},
        {R"({"atack": 2})", R"(the kind imp has the key "atack", which nobody reads)"},
        {R"({"guards": {"aggro": 8, "leesh": 18}})", R"(the kind imp has the key "leesh", which nobody reads)"},
        {R"({"familiar": {"hpMx": 8}})", R"(the kind imp has the key "hpMx", which nobody reads)"},
        {R"({"roams": {"roost": {"feather": {}}}})", R"(the kind imp has the key "feather", which nobody reads)"},
        {R"({"waves": [{"form": 2}]})", R"(the kind imp has the key "form", which nobody reads)"},
        {R"({"family": "object", "hpMax": 5, "generates": {"kw": 0}})", ""},
    };
    for (const auto& c : cases) {
        std::string fault;
        KindTable::read(Value::object({{"kinds", Value::object({{"imp", json(c.row)}})}}), fault);
        EXPECT_EQ(fault, c.fault) << c.row;
    }
}

TEST(Kinds, AnOlderClientLearnsWhatItLacks) {
    const Kinds::Instead table(json(R"({"kinds": {"cat": {"flies": false}}, "standInsHash": "0123456789ab",
                                        "standIns": {"cat": {"standIn": "ball", "colour": "#aabbcc"}}})"));
    EXPECT_TRUE(Kinds::stand_ins_for_hello(Value()).is_null()) << "a client from before placeholder rows";
    EXPECT_TRUE(Kinds::stand_ins_for_hello("0123456789ab").is_null());
    EXPECT_EQ(Kinds::stand_ins_for_hello("ffffffffffff").size(), 1U);

    const Value told = json(R"({"cat": {"standIn": "box", "flies": true}, "junk": 4, "moth": {"standIn": "sphere",
                                "name": "Moth", "flies": true, "hpMax": 2, "model": "creatures/moth"}})");
    EXPECT_EQ(Kinds::learn(told), 1);
    EXPECT_EQ(Kinds::learn(told), 0);
    EXPECT_EQ(Kinds::learn("no rows"), 0);
    EXPECT_FALSE(Kinds::row("cat").flies);
    EXPECT_EQ(Kinds::stand_in_of("cat"), "ball");
    EXPECT_EQ(Kinds::stand_in_colour_of("cat"), "#aabbcc");
    EXPECT_TRUE(Kinds::is_learned("moth") && Kinds::row("moth").flies);
    EXPECT_EQ(Kinds::row("moth").hp_max, 2);
    EXPECT_EQ(Kinds::row("moth").model, "") << "only what a placeholder may say";
    EXPECT_EQ(Kinds::stand_in_of("moth"), "box");
    EXPECT_EQ(Kinds::stand_in_of("nobody"), "person");
    EXPECT_THAT(Kinds::all_kinds(), testing::ElementsAre("cat"));
}
