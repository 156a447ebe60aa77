/*
 * Spoils the game's own tables in one place at a time and checks that ClientContent::loose_end
 * names that fault in words. The rows are read from the real files, changed as a Value and put in
 * place of the loaded table by an Instead object, which has to live while loose_end runs. The
 * unchanged content must have no fault to begin with, or each later check would meet that one
 * first.
 */
#include "client/client_content.h"

#include <gtest/gtest.h>

#include "core/files.h"
#include "core/json.h"
#include "rules/spells/spell_table.h"
#include "rules/things/kinds.h"

TEST(ClientContent, NamesModelsAndLooksThatAreNotThere) {
    const auto end = ClientContent::loose_end();
    EXPECT_FALSE(end) << end->file << ": " << end->fault;

    Value kinds = *Json::read(*GameFiles::read(KindTable::FILE));
    kinds.entries().find("kinds")->entries().find("lamp")->set("model", "objects/lmap");
    {
        // The inner block ends the changed table before the spells are spoiled, so that the lamp's
        // model is not reported in place of their faults.
        const Kinds::Instead table(kinds);
        EXPECT_EQ(ClientContent::loose_end().value().fault,
                  R"(the kind lamp has the model "objects/lmap", which nobody knows)");
    }
    Value spells = *Json::read(*GameFiles::read(SpellTable::FILE));
    spells.entries().find("spells")->items()[0].set("effect", Value::object({{"look", "fierball"}}));
    {
        const ContentTable<SpellTable>::Instead table(spells);
        EXPECT_TRUE(
            ClientContent::loose_end().value().fault.ends_with(R"(has the look "fierball", which nobody knows)"));
    }
    // Each row gets past the check that stops the one before it. A builder's picture is named
    // after the kind it makes, an attack's after its sign. The last row borrows the sign "gale",
    // which has its picture, so that only the look is lacking.
    const std::pair<const char*, const char*> unfinished[] = {
        {R"({"id": "find-lamp", "category": "builder", "makes": {"kind": "lamp"}})", "the spell find-lamp has no sign"},
        {R"({"id": "find-lamp", "category": "builder", "sign": "found", "makes": {"kind": "lamp"}})",
         "the spell find-lamp lacks the picture ui/signs/things/lamp.png: run sign_stills"},
        {R"({"id": "bees", "category": "attack", "delivery": "ahead", "sign": "bees", "effect": {"look": "gale"}})",
         "the spell bees lacks the picture ui/signs/spell-bees.png: run paint_signs"},
        {R"({"id": "bees", "category": "attack", "delivery": "ahead", "sign": "gale", "effect": {"damage": 2}})",
         "the spell bees has no look"},
    };
    for (const auto& [row, fault] : unfinished) {
        // The table is read afresh each time, since the row pushed in the round before would still
        // be in it and be found first.
        spells = *Json::read(*GameFiles::read(SpellTable::FILE));
        spells.entries().find("spells")->push(*Json::read(row));
        const ContentTable<SpellTable>::Instead table(spells);
        EXPECT_EQ(ClientContent::loose_end().value().fault, fault);
    }
    spells = *Json::read(*GameFiles::read(SpellTable::FILE));
    // The row is looked up by what it becomes and not by its place, so the file may be sorted
    // otherwise.
    for (Value& spell : spells.entries().find("spells")->items())
        if (text_of(spell, "becomes") == "cat") spell.set("becomes", "witch");
    const ContentTable<SpellTable>::Instead table(spells);
    EXPECT_EQ(ClientContent::loose_end().value().fault,
              R"(the spell become-cat becomes a "witch", which has no model)");
}
