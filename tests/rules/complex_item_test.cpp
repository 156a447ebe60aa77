/*
 * Checks how an item is read from JSON and written back, and how it takes a blow. Text goes
 * through Json::read and EntityFactory::from_dict to an item, and to_dict brings it back for
 * comparison. The later tests use the same path to show which fields a kind refuses, which numbers
 * are held within bounds and where the health limits come from.
 */
#include "rules/things/complex_item.h"

#include <gtest/gtest.h>

#include "core/json.h"
#include "rules/things/kinds.h"

namespace {

ComplexItem read(std::string_view text) { return EntityFactory::from_dict(Json::read(text).value()); }

}  // namespace

TEST(ComplexItem, ComesBackFromItsDictionary) {
    const char* rows[] = {
        R"({"entityId": "p1", "accountId": "a", "x": 3, "y": 4, "layer": 1, "seed": "s", "displayName": "Mira", "slot": 4,
            "awayAt": 1757300000000, "hp": 2, "form": "cat", "appearance": {"eyes": "sparkle", "hair": null}})",
        R"({"entityId": "c1", "kind": "mud-monster", "ownerAccountId": "a", "pet": true, "hp": 5})",
        R"({"entityId": "c2", "kind": "fire-dragon", "loot": [49, 30]})",
        R"({"entityId": "t1", "kind": "chest", "facing": "west"})",
        R"({"entityId": "t2", "kind": "signpost", "title": "Fireball", "text": "", "spellId": "fireball"})",
        R"({"entityId": "t3", "kind": "ingredient-patch", "sheds": 20, "region": "the-ring"})",
        R"({"entityId": "t4", "kind": "tower", "hp": 7, "hpMax": 44, "tower": {"spell": "freeze-tower-gold",
            "material": "gold", "type": "freeze", "reach": 5, "everySec": 2, "expiresAt": null}})",
        R"({"entityId": "t5", "kind": "tower", "hpMax": 9, "tower": {"spell": "wall", "material": "stone", "blocks": true,
            "expiresAt": 1757300000000}})",
        R"({"entityId": "x", "accountId": "a", "kind": "nobody-knows"})",
    };
    // The first dictionary may hold more keys than the row gave, so only the given ones are
    // compared. The second trip starts from a full dictionary and must change nothing at all.
    for (const char* row : rows) {
        const Value given = Json::read(row).value();
        const ComplexItem item = EntityFactory::from_dict(given);
        const Value dict = item.to_dict();
        for (const auto& [key, value] : given.entries())
            if (key != "appearance") EXPECT_EQ(dict[key], value) << row << ": " << key;
        const ComplexItem again = EntityFactory::from_dict(dict);
        EXPECT_EQ(again.to_dict(), dict);
        EXPECT_EQ(again.sort, item.sort) << row;
    }
    // The row names two picks, yet all seven are written, which is why the loop above leaves this
    // key out.
    EXPECT_EQ(read(rows[0]).to_dict()["appearance"].size(), 7U);
}

TEST(ComplexItem, TakesOnlyWhatItCanBe) {
    // A chest with fields that belong to other kinds: they vanish from the dictionary. Slot 99
    // comes down to 8, an x of 1e300 becomes 0, and of the four loot entries only the 2 is kept.
    const ComplexItem thing =
        read(R"({"kind": "chest", "accountId": "a", "slot": 99, "sheds": -3, "facing": "southwest",
                                       "spellId": "fireball", "form": "nobody-knows", "hp": 9, "hpMax": 9, "x": 1e300,
                                       "loot": [2, "x", 0, 1e300], "tower": {"spell": "s", "material": "stone"}})");
    EXPECT_EQ(thing.to_dict(), Json::read(R"({"entityId": "", "accountId": "a", "x": 0, "y": 0, "layer": 0, "seed": "",
                                              "kind": "chest", "displayName": "", "slot": 8, "loot": [2]})"));
    EXPECT_TRUE(thing.is_alive()) << "what has no health can't be dead";

    const ComplexItem golem = read(R"({"kind": "stone-golem", "accountId": "a", "seed": "s", "hp": 99, "hpMax": 500})");
    EXPECT_TRUE(golem.is_creature());
    // Joined, the two strings are empty only if both are: a creature takes neither account nor
    // seed from its row.
    EXPECT_EQ(golem.account_id + golem.character_seed, "");
    EXPECT_EQ(golem.hp_max, Kinds::row("stone-golem").hp_max);
    EXPECT_EQ(golem.hp, golem.hp_max);
    EXPECT_TRUE(read("{}").is_player());
    EXPECT_EQ(read(R"({"kind": "tower", "hpMax": 500})").hp_max, Kinds::row("tower").hp_max);
}

TEST(ComplexItem, AMadeCreatureIsAsStrongAsItsMaker) {
    const KindRow& wild = Kinds::row("fire-hound");
    const KindRow& made = Kinds::made_row("fire-hound");
    // Were both rows equally strong, the checks below couldn't tell which one was used.
    ASSERT_LT(wild.hp_max, made.hp_max);
    const ComplexItem pet = read(R"({"kind": "fire-hound", "ownerAccountId": "a", "hp": 12})");
    EXPECT_EQ(pet.hp_max, made.hp_max);
    EXPECT_EQ(pet.hp, 12);
    EXPECT_EQ(read(R"({"kind": "fire-hound", "hp": 12})").hp, wild.hp_max);
}

TEST(ComplexItem, EveryBlowHurts) {
    // Defence is taken off the attack, but 1 gets through at least: 1 against 5 still deals 1. No
    // more is dealt than there is health: 50 against 1 would be 49, yet a body with 2 loses 2.
    const struct {
        int hp, attack, defence, dealt;
    } cases[] = {{30, 3, 0, 3}, {30, 1, 5, 1}, {2, 50, 1, 2}};
    for (const auto& c : cases) {
        ComplexItem body;
        body.hp = c.hp;
        body.hp_max = 30;
        body.defence = c.defence;
        EXPECT_EQ(body.take_hit(c.attack), c.dealt);
        EXPECT_EQ(body.hp, c.hp - c.dealt);
        EXPECT_EQ(body.is_alive(), c.hp > c.dealt);
    }
    EXPECT_EQ(ComplexItem().take_hit(5), 0);
}

TEST(ComplexItem, KeepsThePicksThatItKnows) {
    Appearance looks;
    looks.read(Json::read(R"({"eyes": "sparkle", "nose": null, "mouth": "", "shirt": "teal", "junk": "x"})").value());
    // Null and plain text leave the picks as they were, while the empty object further down clears
    // them.
    for (const Value& nothing : {Value(), Value("text")}) looks.read(nothing);
    EXPECT_EQ(looks.wire(),
              Json::read(R"({"eyes": "sparkle", "nose": null, "mouth": null, "hair": null, "shirt": "teal",
                                           "pants": null, "character": null})"));
    looks.read(Value::object());
    EXPECT_TRUE(looks.empty());
}
