// The round that is played in an area of mini-games: against the dens of a hollow, or against a boss. It is decided
// once, and begins anew by itself.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/world/cell.h"
#include "server/feature.h"

class AreaServer;
struct GroundItem;
struct Hollow;

class GameRound final : public Feature {
public:
    explicit GameRound(AreaServer& area) : _area(area) {}

    void tick(std::int64_t now_ms);                                     // also while the area sleeps
    bool rests() const { return _state == LOST || _state == RESTING; }  // nobody fights until the next one
    bool is_lost() const { return _state == LOST; }
    bool is_decided() const { return _state != PLAYING; }

    bool has_goal() const;  // dens let out only so many
    int budget_of_a_den() const;

    void take_boss(ComplexItem& boss, const std::vector<int>& loot);  // as it is placed; none: it is rolled
    void saw_fall(const ComplexItem& gone, std::string_view cause);
    void saw_lifted(const std::vector<GroundItem>& items, const EntityId& by);  // "" for what water took

    void hydrate(const Value& saved);  // once everything stands
    void save(Value& state) const override;
    bool outlives(const ComplexItem& thing) const;  // what it leaves for the next round, or the next start

    void add_to_area(RowWriter& area) const override;
    Value wire() const;  // null where no rounds are played

private:
    enum State : std::uint8_t {
        PLAYING,
        LOST,
        WON,     // its reward lies there
        RESTING  // won, and nothing is left to take
    };
    enum class Lying : bool { GOES, STAYS };

    Hollow _hollow() const;  // empty against a boss
    void _win(const Hollow& hollow);
    void _win_against_boss(const ComplexItem& boss);
    void _lose(const Hollow& hollow);
    void _decide(State state, std::string_view result, double rests_sec = 0);
    std::size_t _lay_reward(const Hollow& hollow, const std::vector<int>& left = {});
    template <class IsFoe>
    void _let_vanish(IsFoe&& is_foe);
    void _begin_anew(Lying lying);
    void _make_room();
    int _rests_sec() const;

    AreaServer& _area;
    State _state = PLAYING;
    std::int64_t _rests_until_ms = 0;
    int _stopped = 0;  // creatures, in this round
    EntityId _boss;
    std::string _boss_kind;  // "" in a hollow
    Cell _boss_home;
};
