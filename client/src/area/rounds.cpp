#include "client/area/rounds.h"

#include "client/boss_round.h"
#include "client/client_main.h"

Rounds::Rounds(ClientMain& client) {
    GameMessages& messages = client.game.messages;
    messages.on("area_update", [this](const Value& payload) {
        if (payload["miniGame"].is_object()) mini_game_changed(payload["miniGame"]);
    });
    messages.on("mini_game_over", [this](const Value& payload) {
        const std::string brood = payload["brood"].as_text(_round["brood"].as_text("golems"));
        mini_game_over(Text::format("The %s broke through — this place starts again", brood));
    });
    messages.on("mini_game_won", [this](const Value& payload) { _handle_won(payload); });
    messages.on("mini_game_claimed", [this](const Value& payload) {
        mini_game_notice(payload["message"].as_text("A new round begins in a moment"), false);
    });
    messages.on("mini_game_reset", [this](const Value& payload) {
        mini_game_changed(payload["miniGame"].is_object() ? payload["miniGame"] : Value::object());
    });
}

void Rounds::arrive(const Value& round) {
    _round = round.is_object() ? round : Value::object();
    mini_game_changed(_round);
    if (_round["boss"].size() > 0) {
        if (BossRound::is_won(_round)) mini_game_notice(BossRound::won_line(_round), true);
        return;
    }
    const std::string guard = _round["guard"].as_text("Grove Tree");
    const std::int64_t to_stop = int_of(_round, "stopToWin");
    if (flag_of(_round, "won"))
        mini_game_notice(
            Text::format("This place is safe — the %s's reward lies beside it for whoever takes it", guard), true);
    else if (to_stop > 0)
        mini_game_notice(
            Text::format("Stop %d %s and the %s will reward you", to_stop, _round["brood"].as_text("golems"), guard),
            true);
}

void Rounds::_handle_won(const Value& payload) {
    if (!flag_of(payload, "boss")) return mini_game_notice(payload["message"].as_text("The hollow is safe"), true);
    const Value boss = Value::object({{"name", payload["name"]}, {"kind", _round["boss"]["kind"]}});
    mini_game_notice(BossRound::won_line(Value::object({{"boss", boss}, {"resetInSec", payload["resetInSec"]}})), true);
}
