#include "client/spells/spell_book_rules.h"

#include <algorithm>

#include "core/lists.h"
#include "core/text.h"
#include "rules/spells/spells.h"

std::vector<SpellBookRules::Chapter> SpellBookRules::chapters(const Owned& owned) {
    std::vector<Chapter> chapters;
    for (const bool battle : {true, false})
        for (const std::string& key : Spells::cast_keys()) {
            if (Spells::in_grouping(key, "battle") != battle) continue;
            Chapter chapter{key, std::string(Spells::cast_key_name(key)), {}};
            for (const SpellRow& spell : Spells::all())
                if (spell.category == key && holds(owned, spell.id)) chapter.spells.push_back(spell.id);
            if (!chapter.spells.empty()) chapters.push_back(std::move(chapter));
        }
    return chapters;
}

int SpellBookRules::page_of(const Owned& owned, std::string_view spell) {
    for (const Row& row : rows(chapters(owned), {}))
        if (!row.spell.empty() && row.spell == spell) return row.number;
    return 0;
}

std::vector<SpellBookRules::Row> SpellBookRules::rows(const std::vector<Chapter>& chapters, const Folded& folded) {
    std::vector<Row> rows;
    int page = 0;
    for (const Chapter& chapter : chapters) {
        rows.push_back({chapter.id, "", static_cast<int>(chapter.spells.size())});
        for (const std::string& spell : chapter.spells) {
            ++page;
            if (!folded.contains(chapter.id)) rows.push_back({"", spell, page});
        }
    }
    return rows;
}

SpellBookRules::Folded SpellBookRules::toggle_fold(Folded folded, const std::string& chapter) {
    if (folded.erase(chapter) == 0) folded.insert(chapter);
    return folded;
}

std::string SpellBookRules::pick(const Owned& owned, const std::string& last) {
    if (!last.empty() && holds(owned, last)) return last;
    const std::vector<Chapter> all = chapters(owned);
    return all.empty() ? "" : all.front().spells.front();
}

SpellBarRules::Bar SpellBookRules::drop(const SpellBarRules::Bar& bar, const std::string& spell, int from, int over) {
    if (over >= 0) return SpellBarRules::place(bar, spell, over);
    return from >= 0 ? SpellBarRules::remove(bar, spell) : bar;
}

std::string SpellBookRules::word_text(std::string_view spell_name) {
    return Text::format(
        "Twelve is all it holds, and until now it filled itself. Drag %s onto a slot to give it a place, or drag a "
        "spell off. You can change your mind any time, here in the book.",
        spell_name);
}

std::string SpellBookRules::count_line(const Owned& owned, const SpellBarRules::Bar& bar) {
    if (owned.empty()) return "No spells yet";
    const auto on_bar =
        std::count_if(bar.begin(), bar.end(), [&](const std::string& spell) { return holds(owned, spell); });
    return Text::format("%d %s · %d on your bar", owned.size(), owned.size() == 1 ? "spell" : "spells", on_bar);
}

SpellBookRules::Explainer SpellBookRules::explainer(std::string_view cast_key, const Place& place) {
    return {std::string(Spells::cast_key_blurb(cast_key)), std::string(Spells::cast_key_where(cast_key)),
            place_line(cast_key, place)};
}

std::string SpellBookRules::place_line(std::string_view cast_key, const Place& place) {
    const std::string trimmed = Text::trim(place.name);
    const std::string name = trimmed.empty() ? "this area" : trimmed;
    const auto any = [&place](auto&& holds_for) {
        return std::any_of(place.regions.begin(), place.regions.end(), holds_for);
    };

    if (cast_key == "attack") {
        const bool harm = RegionRules::has_rule(place.rules, "harm");
        if (harm && RegionRules::has_rule(place.rules, "pvp"))
            return Text::format("In %s attack spells cause damage.", name);
        const bool arena = any([](const Region& region) { return region.type == "arena"; });
        return Text::format(harm ? "In %s attack spells hurt creatures, but not other players.%s"
                                 : "In %s attack spells do not cause damage.%s",
                            name, arena ? " Unless you are in the battle arena." : "");
    }
    if (cast_key == "tower" || cast_key == "terraforming") {
        if (RegionRules::has_rule(place.rules, Text::format("cast:%s", cast_key)))
            return Text::format("In %s you can cast them.", name);
        const bool somewhere = any([&](const Region& region) { return holds(region.cast, cast_key); });
        return Text::format("In %s you cannot cast them.%s", name, somewhere ? " Except in the battle arena." : "");
    }
    return "";
}

std::vector<int> SpellBookRules::catalysts_missing(std::string_view spell, const SpellBarRules::Bag& bag,
                                                   const SpellFills& fills) {
    const std::map<int, int> needs = SpellRecipes::needs(spell, fills);
    std::vector<int> missing;
    for (const int kw : Spells::spell_of(spell).catalysts)
        if (SpellBarRules::held(bag, kw) - SpellBarRules::held(needs, kw) < 1) missing.push_back(kw);
    return missing;
}

std::string SpellBookRules::catalyst_line(std::string_view spell, const SpellBarRules::Bag& bag,
                                          const SpellFills& fills) {
    const std::vector<int> missing = catalysts_missing(spell, bag, fills);
    return missing.empty() ? "" : Spells::need_line(missing.front());
}

bool SpellBookRules::castable(std::string_view spell, const SpellBarRules::Bag& bag, const SpellFills& fills) {
    return SpellBarRules::casts_affordable(spell, bag, fills) > 0;
}
