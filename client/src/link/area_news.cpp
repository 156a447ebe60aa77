/*
 * Listens for the server's messages about an area and passes them on as events, changing the
 * client's state where needed. The constructor registers the handlers, with those for mini game
 * rounds in _hear_of_rounds. Short ones read their fields and tell the events at once, and longer
 * ones have methods of their own. The rounds share _round, which hello_ack fills and later
 * messages use for what they leave out.
 */
#include "client/link/area_news.h"

#include "client/boss_round.h"
#include "client/client_main.h"
#include "client/link/arrival_words.h"

// The handlers hold this object and the client by reference, so both must live as long as messages
// can still call them.
AreaNews::AreaNews(ClientMain& client) : _client(client) {
    GameMessages& messages = client.game.messages;
    // Names the client's own events, so the handlers that capture it still reach them after the
    // constructor has ended.
    const AreaEvents& tell = client.events;

    messages.on("spell_update", [this](const Value& payload) { _handle_spell_update(payload); });
    messages.on("quest_update", [this](const Value& payload) { _handle_quest_update(payload); });
    messages.on("house_refused", [this](const Value& payload) { _handle_house_refused(payload); });
    messages.on("area_closing", [this](const Value& payload) { _handle_area_closing(payload); });

    _hear_of_rounds();

    // Something other than an object is stored as an empty one, so home_owner can be read like an
    // object either way.
    messages.on("home_owner", [&client](const Value& payload) {
        client.area.home_owner = payload["homeOwner"].is_object() ? payload["homeOwner"] : Value::object();
    });
    messages.on("inventory_update", [&tell](const Value& payload) {
        tell.inventory_item_updated(int_of<int>(payload, "kw"), int_of<int>(payload, "quantity"),
                                    flag_of(payload, "first"));
    });
    // A message without a key is dropped.
    messages.on("unlock_update", [&tell](const Value& payload) {
        if (const std::string& key = text_of(payload, "key"); !key.empty()) tell.unlock_granted(key);
    });
    messages.on("cast_result", [&tell](const Value& payload) {
        tell.cast_resolved(flag_of(payload, "ok"), text_of(payload, "spellId"), text_of(payload, "reason"),
                           text_of(payload, "message"));
    });
    messages.on("spell_cast", [&tell](const Value& payload) { tell.battle_spell_cast(payload); });
    messages.on("spell_landed", [&tell](const Value& payload) { tell.battle_spell_landed(payload); });
    messages.on("knock_request", [&tell](const Value& payload) {
        tell.house_knock_request(text_of(payload, "knockId"), text_of(payload, "fromName"));
    });
    messages.on("knock_gone", [&tell](const Value& payload) { tell.house_knock_gone(text_of(payload, "knockId")); });
    messages.on("chest_moved", [&tell](const Value& payload) { tell.chest_moved(payload); });
    messages.on("chest_closed", [&tell](const Value& payload) { tell.chest_closed(text_of(payload, "entityId")); });
    // Only a refusal is told. A drop that worked passes without an event here.
    messages.on("cauldron_drop_result", [&tell](const Value& payload) {
        if (!flag_of(payload, "ok"))
            tell.cauldron_drop_refused(int_of<int>(payload, "kw"), text_of(payload, "reason"),
                                       text_of(payload, "message"));
    });
    messages.on("cauldron_keep_result", [&tell](const Value& payload) {
        if (!flag_of(payload, "ok"))
            tell.cauldron_keep_refused(text_of(payload, "reason"), text_of(payload, "message"));
    });
}

void AreaNews::_hear_of_rounds() {
    GameMessages& messages = _client.game.messages;
    const AreaEvents& tell = _client.events;
    // Kept because the later messages may name neither the brood nor the kind of boss.
    messages.on("hello_ack", [this](const Value& payload) { _round = payload["area"]["miniGame"]; });
    messages.on("mini_game_over", [this, &tell](const Value& payload) {
        // The message's own brood comes first, then the one from hello_ack, and golems if neither
        // has one.
        const std::string brood = payload["brood"].as_text(_round["brood"].as_text("golems"));
        tell.mini_game_over(Text::format("The %s broke through — this place starts again", brood));
    });
    messages.on("mini_game_won", [this, &tell](const Value& payload) {
        // A round without a boss needs only the message or its default text. The rest of the
        // handler is for bosses.
        if (!flag_of(payload, "boss"))
            return tell.mini_game_notice(payload["message"].as_text("The hollow is safe"), true);
        // Put together from two sources: the name comes with this message, the kind from the round
        // kept since hello_ack.
        const Value boss = Value::object({{"name", payload["name"]}, {"kind", _round["boss"]["kind"]}});
        tell.mini_game_notice(
            BossRound::won_line(Value::object({{"boss", boss}, {"resetInSec", payload["resetInSec"]}})), true);
    });
    messages.on("mini_game_claimed", [&tell](const Value& payload) {
        tell.mini_game_notice(payload["message"].as_text("A new round begins in a moment"), false);
    });
    messages.on("mini_game_reset", [this, &tell](const Value& payload) {
        // Replaced before the event, so that listeners already find the new items on the ground.
        _client.area.ground_items = payload["groundItems"].items();
        // Without a mini game the listeners get an empty object.
        tell.mini_game_changed(payload["miniGame"].is_object() ? payload["miniGame"] : Value::object());
    });
}

// The fills come first, so that a card of the new spell shows them.
void AreaNews::_handle_spell_update(const Value& payload) {
    const AreaEvents& tell = _client.events;
    const std::string& spell = text_of(payload, "spellId");
    if (payload.has("fills")) tell.spell_fills_updated(spell, payload["fills"], payload["recipe"]);
    // A message without this field is about fills alone, so the spell isn't slotted or learned
    // again. The field being there is what counts here. Its value is passed on below.
    if (!payload.has("first")) return;
    // Told before the spell is slotted and learned, and only for spells out of the cauldron.
    if (text_of(payload, "source") == "cauldron") tell.brewed_spell_added(spell);
    // -2 stands in when the message names no slot.
    tell.spell_slotted(spell, int_of<int>(payload, "slot", -2));
    tell.spell_learned(spell, flag_of(payload, "first"));
}

void AreaNews::_handle_quest_update(const Value& payload) {
    // A quest without a state counts as active.
    _client.events.quest_changed(text_of(payload, "questId"), payload["state"].as_text("active"),
                                 flag_of(payload, "isNew"));
    // The main quest is told only when the message has the field, so other updates leave it alone.
    if (payload.has("main")) _client.events.main_quest_changed(payload["main"]);
}

void AreaNews::_handle_house_refused(const Value& payload) {
    const std::string& reason = text_of(payload, "reason");
    // Two reasons share one sentence, as both mean that there is no house to enter.
    const bool is_gone = reason == "NOT_HERE" || reason == "NO_HOUSE";
    // The reasons are tried in turn, and an unknown or empty one ends at the last sentence, so the
    // player always gets an answer.
    _client.events.house_notice(reason == "TOO_FAR"   ? "Stand at the door"
                                : reason == "NO_PASS" ? "Knock first"
                                : is_gone             ? "That house isn't here any more"
                                                      : "The door won't open right now");
}

void AreaNews::_handle_area_closing(const Value& payload) {
    constexpr int EXPECTED_SEC = 15;
    const std::string& reason = text_of(payload, "reason");
    const std::string& why = text_of(payload, "why");
    // Only a shutdown whose why isn't "closed" is noted as an update, with 15 seconds as the
    // expected time. Other closings are just logged.
    if (reason == "shutdown" && why != "closed")
        _client.words->note_server_updating(text_of(payload, "message"), EXPECTED_SEC);
    _client.log("CLIENT_EVENT type=area_closing reason=%s why=%s", reason, why);
}
