/*
 * Holds the tables of how spells and statuses look and answers questions from them. A spell is
 * found by the look its effect names; a hit is turned into a mark with a word, a size and perhaps
 * a status, and mark_colour then colours it. For statuses it makes the chips with their remaining
 * seconds, the keys that tell whether something drawn has changed, and the rules for fading and
 * disguise. The tables are built at first use and stay, so references and pointers into them
 * remain valid.
 */
#include "client/spells/spell_looks.h"

#include <algorithm>
#include <array>

#include "client/spells/spell_bar_rules.h"
#include "core/json.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "rules/world/ground_types.h"
#include "shot_parts.h"

namespace {

using Token = SpellLook::Token;
using enum SpellLook::Flight;
using enum SpellLook::Cloud;

// Looks that help differ only in colours and token: they fly straight as a bubble, trail their
// tokens, leave no cloud and use the glow for the ring as well.
SpellLook helps(std::string_view name, const Colour& glow, const Colour& core, const Token& token) {
    return {name, false, glow, core, STRAIGHT, ShotHeads::bubble, ShotTrails::tokens, glow, token, NO_CLOUD};
}

// Rows are found by name, which must match the look that a spell's effect gives. The last number
// of a Token is its weight: above zero the pieces come down, below zero they float up.
const auto& looks() {
    static const std::array all = {
        SpellLook{"fireball", true, hex("ff7a1f"), hex("ffe58a"), STRAIGHT, ShotHeads::fire, ShotTrails::fire,
                  hex("ff7a1f"), Token{Piece::FLAME, hex("ff8a24"), 0.26f, -0.7f}, SOOT},
        SpellLook{"freeze", true, hex("8fe3ff"), hex("f4fdff"), STRAIGHT, ShotHeads::ice, ShotTrails::flakes,
                  hex("4f86e6"), Token{Piece::SHARD, hex("9fe4ff"), 0.2f, 0.5f}, FROST},
        SpellLook{"slow", true, hex("6dbf3a"), hex("c9ee8a"), STRAIGHT, ShotHeads::goo, ShotTrails::drops,
                  hex("5fb52e"), Token{Piece::DROP, hex("6dbf3a"), 0.2f, 1}, NO_CLOUD},
        SpellLook{"narwhal", true, hex("74b8ee"), hex("e8f6ff"), IN_AN_ARC, ShotHeads::narwhal, ShotTrails::drops,
                  hex("3f7fd0"), Token{Piece::DROP, hex("5aa6ea"), 0.2f, 1}, NO_CLOUD},
        SpellLook{"rock", true, hex("d9a85a"), hex("fff0c8"), IN_AN_ARC, ShotHeads::rock, ShotTrails::dust,
                  hex("b07a32"), Token{Piece::CHIP, hex("b58a56"), 0.2f, 1.1f}, DUST},
        SpellLook{"gale", true, hex("a8ecc8"), hex("f4fff8"), THROWN, ShotHeads::wind, ShotTrails::curls, hex("5fc79a"),
                  Token{Piece::CURL, hex("a8ecc8"), 0.34f, -0.2f}, NO_CLOUD},
        SpellLook{"water", true, hex("3fb0f0"), hex("e2f6ff"), STRAIGHT, ShotHeads::jet, ShotTrails::drops,
                  hex("2f9be0"), Token{Piece::DROP, hex("3fb0f0"), 0.22f, 1}, NO_CLOUD},
        helps("healing", hex("8fe0a0"), hex("f0fff2"), {Piece::CROSS, hex("5fd07a"), 0.17f, -0.9f}),
        helps("health", hex("ff7d7d"), hex("ffeceb"), {Piece::HEART, hex("ff5d6d"), 0.18f, -0.9f}),
        helps("stamina", hex("ffad4d"), hex("fff3e0"), {Piece::BOLT, hex("ffa030"), 0.2f, -0.9f}),
        helps("speed", hex("f2d97a"), hex("fffbe8"), {Piece::CURL, hex("f2d05a"), 0.28f, -0.6f}),
        helps("invisibility", hex("cdc3ec"), hex("ffffff"), {Piece::SPARK, hex("d6caff"), 0.24f, -0.9f}),
        helps("shield", hex("a6c8f2"), hex("f4f9ff"), {Piece::SHIELD, hex("8fc0ff"), 0.19f, -0.9f}),
        helps("rebound", hex("8d9cf2"), hex("ffffff"), {Piece::HOOK, hex("8d9cf2"), 0.19f, -0.9f}),
    };
    return all;
}

// The order of the rows is the order in which chips appear. A row with an empty word gets no chip,
// and one with an empty mark puts no word over the body, yet status_look still finds both. A kw
// above zero makes SpellAir::say leave room for a badge.
const auto& statuses_known() {
    static const std::array all = {
        StatusLook{Statuses::FROZEN, "Frozen", "Frozen!", "Frozen for {time}", hex("8fe3ff"), hex("8ecdf2"), 3, true},
        StatusLook{Statuses::SLOWED, "Slowed", "Slowed!", "Slowed for {time}", hex("7cc94a"), hex("a8dc8a"), 39, true},
        StatusLook{Statuses::SHIELDED, "Shield", "Shield!", "Soaks up {amount} damage", hex("8ecdf2"), hex("bfe2f7"),
                   23},
        StatusLook{Statuses::REBOUND, "Rebound", "Rebound!", "Attacks bounce back for {time}", hex("8d9cf2"),
                   hex("b7c1f7"), 3},
        StatusLook{Statuses::HEARTY, "Health", "+Health", "{amount} more health for {time}", hex("ff7d7d"),
                   hex("ffa0a0"), 2},
        StatusLook{"vigour", "Stamina", "Stamina!", "More stamina for {time}", hex("f5d98a"), hex("ffc27a"), 42},
        StatusLook{"swift", "Speed", "Speed!", "Faster for {time}", hex("f2d97a"), hex("f5d98a"), 24},
        StatusLook{Statuses::INVISIBLE, "Unseen", "Unseen", "Unseen for {time}", hex("cdc3ec"), hex("ddd5f5"), 12},
        StatusLook{Statuses::DISGUISED, "Disguise", "Poof!", "Disguised for {time}", hex("8ed36e"), hex("a8dc8a")},
        StatusLook{Statuses::TINTED, "Colour", "Splash!", "", hex("e8a0d8"), hex("f2c6ea")},
        StatusLook{Statuses::STRANDED, "", "", "", hex("74b8ee"), hex("8ecdf2"), 0, true},
    };
    return all;
}

}  // namespace

// --- Spells ---

const SpellLook& SpellLooks::look_named(std::string_view name) {
    // The fallback is a look that helps, so a spell with an unknown look name does not count as an
    // attack here.
    static const SpellLook unknown =
        helps("", hex("f3e3b0"), hex("ffffff"), {Piece::SPARK, hex("f3e3b0"), 0.22f, -0.8f});
    const auto known =
        std::find_if(looks().begin(), looks().end(), [&](const SpellLook& look) { return look.name == name; });
    return known == looks().end() ? unknown : *known;
}

const SpellLook& SpellLooks::look_of(std::string_view spell) { return look_named(Spells::spell_of(spell).effect.look); }

// Attacks have no mote; other spells take the element of the ingredient they use most.
const Element* SpellLooks::mote_of(std::string_view spell) {
    return look_of(spell).attacks ? nullptr : GroundTypes::element_of(SpellBarRules::distinguishing_kw(spell));
}

// --- Hits ---

HitMark SpellLooks::hit_mark(const Value& hit) {
    // The first thing that fits wins, so the order is the rule: a bounce hides the damage, and
    // damage hides what was soaked. A hit with damage 5 and soaked 3 shows "-5", and "Blocked"
    // appears only when no damage got through.
    if (flag_of(hit, "rebound")) return {HitMark::BOUNCED, "Bounced!"};
    if (const int damage = int_of<int>(hit, "damage"); damage > 0) {
        const std::string& matchup = text_of(hit, "matchup");
        if (matchup == "strong") return {HitMark::HURT, Text::format("-%d!", damage), HitMark::STRONG};
        return {HitMark::HURT, Text::format("-%d", damage), matchup == "weak" ? HitMark::WEAK : HitMark::PLAIN};
    }
    if (int_of(hit, "soaked") > 0) return {HitMark::SOAKED, "Blocked"};
    if (const int healed = int_of<int>(hit, "healed"); healed > 0)
        return {HitMark::HEALED, Text::format("+%d", healed)};
    // An id that is not in the table falls through to the empty mark, for which SpellAir::say
    // shows nothing.
    if (const StatusLook* const status = status_look(text_of(hit, "status")))
        return {HitMark::STATUS, std::string(status->mark), HitMark::PLAIN, status};
    return {};
}

Colour SpellLooks::mark_colour(const HitMark& mark, const SpellLook& look) {
    switch (mark.kind) {
        case HitMark::HURT:
            return hex(mark.size == HitMark::STRONG ? "ffd23f" : mark.size == HitMark::WEAK ? "e4ddd0" : "ff7a5c");
        case HitMark::HEALED:
            return hex("7cc46a");
        case HitMark::SOAKED:
        case HitMark::BOUNCED:
            return hex("f2ead8");
        default:
            // A mark without a status takes the glow of the spell, so it has a colour even when
            // nothing was recognised.
            return mark.status ? mark.status->word_colour : look.glow;
    }
}

// --- Statuses ---

std::string StatusLook::says(std::string_view amount, std::string_view time) const {
    // A text may lack either placeholder: "Faster for {time}" simply ignores the amount.
    return Text::replace(Text::replace(does, "{amount}", amount), "{time}", time);
}

const StatusLook* SpellLooks::status_look(std::string_view id) {
    const auto& all = statuses_known();
    const auto known = std::find_if(all.begin(), all.end(), [&](const StatusLook& look) { return look.id == id; });
    return known == all.end() ? nullptr : &*known;
}

std::span<const StatusLook> SpellLooks::status_looks() { return statuses_known(); }

int SpellLooks::seconds_left(std::int64_t ends_ms, std::int64_t now_ms) {
    // Rounds up, so that a status shows 1 until its very end: 1 ms left gives 1, 2000 ms give 2
    // and 2001 ms give 3. Times already past give 0, and the clamp comes before the cast so that a
    // far end cannot overflow an int.
    return static_cast<int>(std::clamp<std::int64_t>((ends_ms - now_ms + 999) / 1000, 0, 1'000'000));
}

std::vector<StatusChip> SpellLooks::chips(const Statuses& statuses, std::int64_t now_ms) {
    std::vector<StatusChip> all;
    // Goes through the table and not the statuses, so that chips keep their places whatever order
    // the statuses come in.
    for (const StatusLook& look : statuses_known()) {
        const Status* const status = look.word.empty() ? nullptr : statuses.find(look.id);
        const int seconds = status ? seconds_left(status->ends_ms, now_ms) : 0;
        // Covers three cases at once: no word to show, status not held, and status already over.
        if (seconds == 0) continue;
        all.push_back({status->id, look.word, seconds, look.colour, look.kw, look.bad, status->data});
    }
    return all;
}

std::string SpellLooks::names_of(const Statuses& statuses) {
    std::vector<std::string> ids;
    for (const Status& status : statuses) ids.push_back(status.id);
    // Sorted, so that the same set of statuses gives the same text in whatever order they are
    // held.
    std::sort(ids.begin(), ids.end());
    return Text::join(ids, ",");
}

std::string SpellLooks::marks_key(const Statuses& statuses) {
    std::string key = names_of(statuses);
    // For these two the id alone does not tell what is drawn, so their data goes into the key,
    // written with sorted fields to make equal data read equal. ends_ms is left out: a status that
    // is merely prolonged keeps its key.
    for (const std::string_view id : {Statuses::TINTED, Statuses::DISGUISED})
        if (const Status* const status = statuses.find(id)) key += "|" + Json::write_sorted(status->data);
    return key;
}

bool SpellLooks::drawn(const Statuses& statuses, bool is_local) {
    // Others vanish altogether when invisible; the local one stays drawn, and fade_for makes it
    // faint instead.
    return is_local || !statuses.holds(Statuses::INVISIBLE);
}

float SpellLooks::fade_for(const Statuses& statuses, bool is_local, float row_fade) {
    // The larger fade wins, so a row that is already fainter than SELF_UNSEEN_FADE is not made
    // clearer by being unseen.
    return is_local && statuses.holds(Statuses::INVISIBLE) ? std::max(row_fade, SELF_UNSEEN_FADE) : row_fade;
}

std::string SpellLooks::disguise_of(const Statuses& statuses) {
    const Status* const status = statuses.find(Statuses::DISGUISED);
    if (!status) return {};
    const std::string& kind = text_of(status->data, "kind");
    // A disguise without a kind gets the fallback, so that an empty result means just one thing:
    // no disguise.
    return kind.empty() ? std::string(DISGUISE_FALLBACK) : kind;
}
