// Brewing over the area: the panel while the player's cauldron is out, the words when something goes wrong with it, and
// later the offer to keep what came out.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/lifetime.h"
#include "core/task.h"
#include "core/value.h"
#include "rules/spells/spell_recipes.h"
#include "screens/panels/cauldron_panel.h"
#include "screens/shell/hud_gate.h"

class ClientMain;
class Hud;
class PlayerState;
class Reveals;

class BrewHost {
public:
    static constexpr std::int64_t OFFER_DELAY_MS = 1500;

    BrewHost(ClientMain& client, PlayerState& state, Control& over, Hud& hud, HudGate& gate, Reveals& reveals);
    ~BrewHost();

    bool go_back();  // whether there was a cauldron to leave
    static bool is_offer_due(const std::string& spell, const PlayerState& state);

private:
    void _hear_cauldron();
    void _open();
    void _close(bool by_player);
    void _settle(const Value& result);
    void _hear_again(const Value& brew);
    void _consider(const Value& brew);
    void _answer(const std::string& spell, bool keeps);
    void _tell_closed(std::string_view reason, int lost);

    Task<> _calm();
    Task<> _offer(std::string spell, WildFills fills);
    Task<> _tell_recipe(std::string spell, Value recipe);
    Control& _ask_to_keep(Control& host, const std::string& spell, const WildFills& fills);

    ClientMain& _client;
    PlayerState& _state;
    Control& _over;
    Hud& _hud;
    HudGate& _gate;
    Reveals& _reveals;
    Handle<CauldronPanel> _panel;
    Hold _hides_hud;
    int _offers = 0;  // questions that are about to come up
    Signal<> _hurried;
    std::string _asked;          // the last spell that the player was asked about
    std::optional<bool> _keeps;  // and what they said
    Lifetime _life;
    TaskOwner _tasks;
};
