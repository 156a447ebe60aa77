#include "client/rounds/rounds.h"

#include <algorithm>

#include "client/area/entities.h"
#include "client/area/place_rules.h"
#include "client/client_main.h"
#include "client/rounds/boss_round.h"
#include "core/clock.h"
#include "rules/rounds/mini_game.h"
#include "rules/spells/spells.h"

namespace {
constexpr std::int64_t HINT_AFTER_ARRIVAL_MS = 9000, HINT_AFTER_RESET_MS = 5000;
}

Rounds::Rounds(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("area_update", [this](const Value& payload) {
        if (payload["miniGame"].is_object()) mini_game_changed(payload["miniGame"]);
    });
    messages.on("mini_game_over", [this](const Value& payload) {
        const std::string who = payload["brood"].as_text(brood());
        mini_game_over(Text::format("The %s broke through — this place starts again", who));
    });
    messages.on("mini_game_won", [this](const Value& payload) { _handle_won(payload); });
    messages.on("mini_game_claimed", [this](const Value& payload) {
        mini_game_notice(payload["message"].as_text("A new round begins in a moment"), false);
    });
    messages.on("mini_game_reset", [this](const Value& payload) {
        _hint_from_ms = Clock::now_ms() + HINT_AFTER_RESET_MS;
        mini_game_changed(payload["miniGame"].is_object() ? payload["miniGame"] : Value::object());
    });
}

void Rounds::arrive(const Value& round) {
    _round = round.is_object() ? round : Value::object();
    mini_game_changed(_round);
    _hint_from_ms = flag_of(_round, "won") ? -1 : Clock::now_ms() + HINT_AFTER_ARRIVAL_MS;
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
        mini_game_notice(Text::format("Stop %d %s and the %s will reward you", to_stop, brood(), guard), true);
}

void Rounds::_handle_won(const Value& payload) {
    _hint_from_ms = -1;
    if (!flag_of(payload, "boss")) return mini_game_notice(payload["message"].as_text("The hollow is safe"), true);
    const Value boss = Value::object({{"name", payload["name"]}, {"kind", _round["boss"]["kind"]}});
    mini_game_notice(BossRound::won_line(Value::object({{"boss", boss}, {"resetInSec", payload["resetInSec"]}})), true);
}

// --- What would help ---

std::string Rounds::hint_spell_for(bool is_mini_game, const Value& rules) {
    constexpr std::string_view TOWER = "tower", PLAIN = "lightning-tower";
    if (!is_mini_game || !PlaceRules::may_cast(rules, TOWER)) return "";
    if (Spells::spell_of(PLAIN).category == TOWER) return std::string(PLAIN);
    const std::vector<SpellRow>& all = Spells::all();
    const auto found = std::find_if(all.begin(), all.end(), [TOWER](const SpellRow& spell) {
        return spell.category == TOWER && spell.tower && !spell.tower->blocks;
    });
    return found == all.end() ? "" : found->id;
}

std::string Rounds::take_hint() {
    if (_hint_from_ms < 0 || Clock::now_ms() < _hint_from_ms) return "";
    const std::string spell = hint_spell_for(_client.area.is_mini_game, _client.place->rules_here());
    if (spell.empty() || !_lacks_what(Spells::makes_kind_of(spell))) return "";
    _hint_from_ms = -1;
    return spell;
}

bool Rounds::take_hint(const std::string& spell) {
    if (hint_spell_for(_client.area.is_mini_game, _client.place->rules_here()) != spell) return false;
    _hint_from_ms = -1;
    return true;
}

// Any tower will do.
bool Rounds::_lacks_what(std::string_view spell_makes) const {
    std::vector<std::string> standing;
    for (const auto& [id, other] : _client.entities->all)
        standing.emplace_back(other.look.kind == "tower" ? spell_makes : other.look.kind);
    return MiniGame::spell_hint_due(standing, spell_makes, false);
}
