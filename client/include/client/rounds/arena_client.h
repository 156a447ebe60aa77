// The arenas of the area: who fights there, which steps their edges hold, and what the player reads of it.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include "client/area/move_checks.h"
#include "client/client_feature.h"
#include "client/rounds/arena_boundary.h"
#include "client/rounds/arena_cards.h"
#include "core/signal.h"

class AreaView;
class ClientMain;

class ArenaClient final : public ClientFeature {
public:
    explicit ArenaClient(ClientMain& client);

    ArenaRules::HeldStates states;

    std::function<bool()> has_attack_spell;  // without one nobody gets in

    // Whether to go in there, over the edge at that cell; `answer` says it.
    Signal<const Region&, const Cell&> ask;
    void answer(const std::string& region, bool yes, const Cell& cell);

    Signal<const std::string&, double> notice;        // the words, and for how many seconds
    Signal<const VersusFight&, std::int64_t> versus;  // and for how many milliseconds
    Signal<const FightResult&, std::int64_t> result;
    Signal<const std::string&, bool> hud_line;  // "" for none, and whether it is urgent
    Signal<> area_left;                         // questions and cards go with it

    bool is_fighting() const;  // the player, or about to
    bool has_begun() const;    // the player's fight: nobody stands still any more
    Signal<> fights_changed;

    void stand_in(AreaView& view);  // the flames around the arenas
    ArenaBoundary* boundary_of(const std::string& region) const;

    void frame(double seconds);
    void area_forgotten() override;

private:
    bool _holds(const MoveRules::Move& move);
    void _say_once(const ArenaRules::Gate& gate, const std::string& sentence);
    void _maybe_ask(const ArenaRules::Gate& gate, const MoveRules::Move& move);

    const Region* _region(const std::string& id) const;
    void _apply_state(const Value& told);
    void _apply_refused(const Value& told);
    void _apply_versus(const Value& told);
    void _maybe_result(const std::string& region, const ArenaRules::Held* before);
    Fighter _fighter(const EntityId& id) const;
    void _refresh_line();
    void _look_for_foe();

    ClientMain& _client;
    std::map<std::string, Handle<ArenaBoundary>> _boundaries;
    std::map<std::string, VersusFight> _versus_cards;
    std::map<std::string, ArenaCards::ResultKey> _results;

    bool _asking = false;  // a question is up, or a yes waits for the area
    struct Entering {
        std::string region;
        Cell cell;
        Way way = Way::NONE;  // into it
        std::int64_t since_ms = 0;
    };
    std::optional<Entering> _entering;
    std::int64_t _quiet_until_ms = 0;
    std::map<std::pair<std::string, ArenaRules::Gate::Why>, std::int64_t> _said_ms;  // by arena and reason
    ArenaRules::Gate::Why _held_why = ArenaRules::Gate::OPEN;
    std::string _line;
    bool _line_urgent = false;
    double _since_refreshed = 0;
    bool _is_foe_away = false;
};
