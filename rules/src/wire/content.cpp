/*
 * Loads the content tables and then checks the links between them, which no table can check while
 * it is read alone. load gets each table first and then asks loose_end, which goes through the
 * kinds, then the spells, and ends the program through ContentFiles::refuse if something is amiss.
 * The checks share one fault string: each TableReader writes its finding there when it is
 * destroyed, and only if the string is still empty, so the first fault found is the one reported.
 */
#include "rules/wire/content.h"

#include <utility>

#include "core/lists.h"
#include "core/text.h"
#include "rules/people/watcher_rules.h"
#include "rules/rounds/duel_rules.h"
#include "rules/sky/hour_table.h"
#include "rules/sky/sky_rules.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "rules/wire/quests.h"
#include "rules/wire/table_reader.h"
#include "rules/world/ground_types.h"

namespace {

// An empty word means that the row has no such link, so it passes.
void check_kind(TableReader& row, std::string_view key, const std::string& kind) {
    row.check_word(key, kind, kind.empty() || Kinds::has_kind(kind));
}

void check_links(const KindRow& kind, std::string& fault) {
    // The fault is written when this reader goes out of scope; of several refusals for one row the
    // first is kept.
    TableReader row(fault, Text::format("the kind %s", kind.id));
    if (kind.family == Family::NONE) row.refuse("has no family");
    check_kind(row, "targets", kind.targets);
    check_kind(row, "pet", kind.pet);
    check_kind(row, "spawns", kind.spawns);
    check_kind(row, "sitsOn", text_of(kind.roams, "sitsOn"));
    for (const Value& other : kind.potters["by"].items()) check_kind(row, "by", other.as_text());
    // A guard's breath takes its strike from the tower spell of its type.
    if (kind.breath)
        row.check_word("type", kind.breath->type, Spells::spell_of(kind.breath->type + "-tower").tower.has_value());
    if (kind.stand_in.empty()) row.refuse("has no standIn, the shape that it has without a model");
}

// What it can't be sent without.
constexpr std::pair<Delivery, std::string_view> NEEDED[] = {{Delivery::AHEAD, "range"},
                                                            {Delivery::AHEAD, "speed"},
                                                            {Delivery::HOMING, "range"},
                                                            {Delivery::HOMING, "speed"},
                                                            {Delivery::AREA, "radius"}};

void check_links(const SpellRow& spell, const SpellTable& table, std::string& fault) {
    TableReader row(fault, Text::format("the spell %s", spell.id));
    row.check_word("type", spell.type, spell.type.empty() || holds(table.types, spell.type));
    // Only the type may be empty: category and base are looked up whatever they hold.
    row.check_word("category", spell.category, holds(Spells::cast_keys(), spell.category));
    row.check_word("base", spell.base, table.by_id.contains(spell.base));
    for (const std::string& kind : Spells::makes_kinds_of(spell.id)) check_kind(row, "kind", kind);
    check_kind(row, "becomes", spell.becomes);
    check_kind(row, "kind", spell.effect.kind);
    check_kind(row, "creature", spell.effect.creature);
    if (spell.ground)
        row.check_word("ladder", spell.ground->ladder, table.ground_ladders.contains(spell.ground->ladder));
    // A spell has to have an effect, make a kind, change the ground or become something; one of
    // the four is enough.
    if (spell.effect.empty() && Spells::makes_kinds_of(spell.id).empty() && !spell.ground && spell.becomes.empty())
        row.refuse("does nothing");
    // Needed numbers are looked up in the scaled effect and not in the row's own effect, so what
    // counts is what the spell ends up with after scaling.
    const ScaledSpell given = Spells::scaled_effect(spell.id);
    // "side" is the one scale that belongs to the ground; the others must name a number of the
    // scaled effect.
    for (const SpellWild& place : spell.wild)
        row.check_word("scales", place.scales,
                       place.scales == "side" ? spell.ground.has_value() : given.number(place.scales).has_value());
    for (const auto& [delivery, number] : NEEDED)
        if (spell.delivery == delivery && !given.number(number)) row.refuse(Text::format("has no %s", number));
    if (spell.ingredients.empty()) row.refuse("has no ingredients");
    if (spell.blurb.empty()) row.refuse("has no blurb");
}

}  // namespace

std::optional<Content::LooseEnd> Content::loose_end() {
    std::string fault;
    // If this sets the fault, the checks below still run but can't replace it.
    if (Kinds::row("player").hp_max == 0) fault = "the kind player has no health";
    // Both the plain row and the made row of a kind are checked, since a link may be broken in
    // just one of them.
    for (const std::string& kind : Kinds::all_kinds())
        for (const KindRow* row : {&Kinds::row(kind), &Kinds::made_row(kind)}) check_links(*row, fault);
    // Returning before the spells are checked keeps a fault paired with the file it came from.
    if (!fault.empty()) return LooseEnd{KindTable::FILE, fault};
    for (const SpellRow& spell : Spells::all()) check_links(spell, ContentTable<SpellTable>::get(), fault);
    if (!fault.empty()) return LooseEnd{SpellTable::FILE, fault};
    // Comes last, so that a broken link is reported ahead of rows that merely need tidying.
    if (!ContentTable<KindTable>::get().is_tidy)
        return LooseEnd{KindTable::FILE, "its placeholder rows are older than its kinds: run tools/tidy_tables.py"};
    return std::nullopt;
}

void Content::load() {
    ContentTable<ElementTable>::get();
    ContentTable<KindTable>::get();
    ContentTable<SpellTable>::get();
    ContentTable<QuestTable>::get();
    ContentTable<HourTable>::get();
    ContentTable<SkyThings>::get();
    ContentTable<DuelTimes>::get();
    ContentTable<WatcherTable>::get();
    // Has to follow the gets above, as loose_end looks across several tables.
    if (const auto end = loose_end()) ContentFiles::refuse(end->file, end->fault);
}
