// What the tables name in each other: whoever edits one starts the game, and hears of a slip.
#include "rules/wire/content.h"

#include <gtest/gtest.h>

#include "core/files.h"
#include "json.h"
#include "rules/spells/spell_table.h"
#include "rules/things/kinds.h"

namespace {

// The delivered table, with another row.
Value with_row(std::string_view path, std::string_view rows, std::string_view id, std::string_view row) {
    // Both the file and the rows name must exist, for neither result is tested before it is
    // dereferenced. A table that is a list gets the row at its end and ignores the id; one that is
    // keyed gets it under the id, in place of any row that had it.
    Value file = json(*GameFiles::read(path));
    Value& all = *file.entries().find(rows);
    if (all.is_array())
        all.push(json(row));
    else
        all.set(id, json(row));
    return file;
}

}  // namespace

TEST(Content, AllThatIsDeliveredLeadsSomewhere) {
    // An empty result means that nothing is loose; otherwise it names the file and the fault.
    const auto end = Content::loose_end();
    EXPECT_FALSE(end) << end->file << ": " << end->fault;
}

TEST(Content, NamesWhatLeadsNowhere) {
    // Some rows have more than one gap, so the table also fixes which fault is told first. An
    // unknown name comes before a missing standIn, as "fire-huond" shows, and a missing family
    // comes before it too. The last row is complete in itself and so gets as far as the
    // placeholder check.
    const struct {
        const char *row, *fault;
    } kinds[] = {
        {R"({"family": "object", "spawns": "fire-huond"})",
         R"(the kind new has the spawns "fire-huond", which nobody knows)"},
        {R"({"family": "creature", "standIn": "ball", "familiar": {"targets": "wel"}})",
         R"(the kind new has the targets "wel", which nobody knows)"},
        {R"({"family": "creature", "roams": {"sitsOn": "lilly"}})",
         R"(the kind new has the sitsOn "lilly", which nobody knows)"},
        {R"({"family": "creature", "breath": {"type": "gael"}})",
         R"(the kind new has the type "gael", which nobody knows)"},
        {R"({"hpMax": 3})", "the kind new has no family"},
        {R"({"family": "object"})", "the kind new has no standIn, the shape that it has without a model"},
        {R"({"family": "object", "standIn": "box"})",
         "its placeholder rows are older than its kinds: run tools/tidy_tables.py"},
    };
    for (const auto& c : kinds) {
        // A named local, so that the changed table still lives while loose_end() looks at it, and
        // is gone before the next one is made.
        const Kinds::Instead table(with_row(KindTable::FILE, "kinds", "new", c.row));
        EXPECT_EQ(Content::loose_end().value().fault, c.fault);
    }
    // The same order of faults for spells: "gael" is told although that row has no ingredients or
    // blurb either, and the missing range comes before both. The last two rows differ by the
    // ingredients alone, which moves the fault on to the blurb.
    const struct {
        const char *row, *fault;
    } spells[] = {
        {R"({"id": "new", "category": "nature", "type": "gael"})",
         R"(the spell new has the type "gael", which nobody knows)"},
        {R"({"id": "new", "category": "nature", "base": "gael"})",
         R"(the spell new has the base "gael", which nobody knows)"},
        {R"({"id": "new", "category": "nature", "makes": {"kind": "lilly"}})",
         R"(the spell new has the kind "lilly", which nobody knows)"},
        {R"({"id": "new", "category": "nature", "ground": {"step": 1, "ladder": "hight"}})",
         R"(the spell new has the ladder "hight", which nobody knows)"},
        {R"({"id": "new", "category": "nature", "ground": {"to": 2}, "ingredients": [2],
             "wild": [{"at": 1, "scales": "damge"}]})",
         R"(the spell new has the scales "damge", which nobody knows)"},
        {R"({"id": "new", "category": "builder", "makes": {"into": "arms"}})", "the spell new does nothing"},
        {R"({"id": "new", "category": "attack", "delivery": "ahead", "effect": {"damage": 2, "speed": 7}})",
         "the spell new has no range"},
        {R"({"id": "new", "category": "terraforming", "ground": {"to": 2}})", "the spell new has no ingredients"},
        {R"({"id": "new", "category": "terraforming", "ground": {"to": 2}, "ingredients": [2]})",
         "the spell new has no blurb"},
    };
    for (const auto& c : spells) {
        // The id stays empty because a spell carries its own in the row, and that "new" is what
        // the faults quote.
        const ContentTable<SpellTable>::Instead table(with_row(SpellTable::FILE, "spells", "", c.row));
        EXPECT_EQ(Content::loose_end().value().fault, c.fault);
    }
}
