// Ada and Ben on open ground, three cells apart, who know every spell and look east. Both have 20 health, whatever the
// game gives its players.
#pragma once

#include <string>
#include <string_view>

#include "rules/spells/spells.h"
#include "server/door/player_channel.h"
#include "server/player.h"
#include "server/spells/body_statuses.h"

inline const Value NO = Value::object({{"ok", false}});  // the director's

struct Casters : Meadow {
    explicit Casters(const Cell& ben_at = {7, 4}) : Meadow(OPEN, {4, 4}) {
        area.config.pvp = true;
        ben = join_at("ben", ben_at);
        for (const PeerId peer : {ada, ben})
            for (const SpellRow& spell : Spells::all()) area.channel->peers.find(peer)->account.learn(spell.id);
        for (const char* const who : {"ada", "ben"}) body(who).hp = body(who).hp_max = 20;
        area.doings["p-ada"].facing = Way::EAST;
        forget();
    }

    // The reason of a refusal; "" for a cast that waits or is done.
    std::string cast(PeerId peer, std::string_view spell) {
        heard(peer).clear();
        say(peer, "cast_spell", Value::object({{"spellId", spell}}));
        return text_of(heard(peer).last("cast_result"), "reason");
    }
    // The director answers the newest question about a price, or another one.
    void pay(Value more = Value::object({{"ok", true}}), std::size_t before_last = 0) {
        const Messages asked_for = asked().of("inventory_spend");
        const Message& question = asked_for.at(asked_for.size() - 1 - before_last);
        more.set("entityId", question.payload["entityId"]);
        tell_as(question.id, "inventory_spend_result", more);
    }
    // Cast, paid for and landed.
    const Value& landed(PeerId peer, std::string_view spell) {
        EXPECT_EQ(cast(peer, spell), "");
        pay();
        run_ms(3000);
        return heard(peer).last("spell_landed");
    }
    bool holds(std::string_view account, std::string_view status) {
        return area.doing(body(account).id).statuses.holds(status);
    }
    void give(std::string_view account, std::string_view status, std::int64_t ms, double amount = 0) {
        area.statuses->give(body(account), {status, ms, amount});
    }

    static constexpr std::initializer_list<std::string_view> OPEN = {
        "................", "................", "................", "................",
        "................", "................", "................", "................",
        "................", "................", "................", "................"};
    PeerId ben;
};
