// Whole fights between watchers, on a ring of sand with nothing but the rules.
#include <gtest/gtest.h>

#include <array>
#include <deque>

#include "rules/people/watcher_rules.h"
#include "rules/spells/spells.h"

namespace {

constexpr CellRect RING{0, 0, 9, 7};
constexpr std::int64_t TICK_MS = 50, STEP_MS = 200, CAST_MS = 1000, LONGEST_MS = 300'000;

struct Fighter {
    const FighterRules::Skill& skill;
    const WatcherTable::Watcher& row;
    Cell at;
    Way facing;
    int hp = 20;
    std::map<int, int> bag = row.bag;
    std::map<std::string, std::int64_t> last_cast_ms = {}, statuses = {};  // when each was cast, and ends
    std::int64_t thinks_ms = skill.start_delay_ms, steps_ms = 0, casts_ms = 0;
    int orbit = 0;
    Way last_way = Way::NONE;
};

struct Bolt {
    Cell at;
    Way way;
    const SpellEffect* effect;
    int left;
    std::int64_t moves_ms;
    std::size_t target;
};

class Duel {
public:
    Duel(const std::string& a, const std::string& b, Random& random)
        : _random(random), _fighters{_enters(a, {1, 3}, Way::EAST), _enters(b, {7, 3}, Way::WEST)} {}

    // 0 or 1, or 2 for neither.
    std::size_t winner() {
        for (; _now_ms < LONGEST_MS; _now_ms += TICK_MS) {
            for (const std::size_t i : {0U, 1U}) _think(i);
            _fly();
            for (const std::size_t i : {0U, 1U})
                if (_fighters[i].hp <= 0) return 1 - i;
        }
        return 2;
    }

private:
    static Fighter _enters(const std::string& key, const Cell& at, Way facing) {
        const WatcherTable::Watcher& row = *WatcherRules::table().watchers.find(key);
        return {WatcherRules::table().skills.at(row.skill), row, at, facing};
    }

    bool _has(const Fighter& fighter, const std::string& status) const {
        const auto ends = fighter.statuses.find(status);
        return ends != fighter.statuses.end() && ends->second > _now_ms;
    }

    void _think(std::size_t number) {
        Fighter &fighter = _fighters[number], &enemy = _fighters[1 - number];
        if (_now_ms < fighter.thinks_ms || _now_ms < fighter.steps_ms) return;
        Occupancy occupied;
        occupied.take(enemy.at);
        FighterRules::Enemy seen{enemy.at, enemy.facing};
        for (const auto& [status, ends_ms] : enemy.statuses)
            if (ends_ms > _now_ms) seen.statuses.insert(status);
        const auto choice = FighterRules::decide({.occupied = occupied,
                                                  .walls = _walls,
                                                  .arena = RING,
                                                  .at = fighter.at,
                                                  .facing = fighter.facing,
                                                  .is_frozen = _has(fighter, "frozen"),
                                                  .is_ready = _now_ms >= fighter.casts_ms,
                                                  .known = fighter.row.spells,
                                                  .bag = fighter.bag,
                                                  .last_cast_ms = fighter.last_cast_ms,
                                                  .now_ms = _now_ms,
                                                  .enemy = seen,
                                                  .orbit = fighter.orbit,
                                                  .last_way = fighter.last_way},
                                                 fighter.skill, _random);
        using Decision = FighterRules::Decision;
        const bool steps = choice.what == Decision::STEP;
        if (choice.what != Decision::WAIT && choice.way != Way::NONE) fighter.facing = choice.way;
        if (steps) {
            fighter.at = fighter.at + step_of(choice.way);
            fighter.last_way = choice.way;
            fighter.orbit = choice.orbit.value_or(fighter.orbit);
            fighter.steps_ms = _now_ms + STEP_MS * (_has(fighter, "slowed") ? 2 : 1);
        }
        if (choice.what == Decision::CAST) _cast(fighter, 1 - number, choice.spell);
        const std::int64_t rest_ms = steps ? fighter.skill.step_think_ms : fighter.skill.think_ms;
        fighter.thinks_ms =
            _now_ms + static_cast<std::int64_t>(static_cast<double>(rest_ms) * _random.real(0.85, 1.15));
    }

    void _cast(Fighter& fighter, std::size_t target, const std::string& spell) {
        for (const auto& [kw, count] : Spells::needs_of(spell)) fighter.bag[kw] -= count;
        fighter.last_cast_ms[spell] = _now_ms;
        fighter.casts_ms = _now_ms + CAST_MS;
        const SpellEffect& effect = Spells::spell_of(spell).effect;
        _bolts.push_back({fighter.at, fighter.facing, &effect, effect.range.value_or(7), _now_ms, target});
    }

    void _fly() {
        std::erase_if(_bolts, [&](Bolt& bolt) {
            if (_now_ms < bolt.moves_ms) return false;
            bolt.moves_ms += static_cast<std::int64_t>(1000 / bolt.effect->speed.value_or(8));
            bolt.at = bolt.at + step_of(bolt.way);
            Fighter& target = _fighters[bolt.target];
            if (bolt.at != target.at) return --bolt.left <= 0;
            target.hp -= static_cast<int>(bolt.effect->damage.value_or(0));
            if (!bolt.effect->status.empty())
                target.statuses[bolt.effect->status] =
                    _now_ms + static_cast<std::int64_t>(bolt.effect->seconds.value_or(0) * 1000);
            return true;
        });
    }

    Random& _random;
    const SpotSet _walls;
    std::array<Fighter, 2> _fighters;
    std::deque<Bolt> _bolts;
    std::int64_t _now_ms = 0;
};

}  // namespace

// Nobody waits for the other to move first, wherever he stands and looks.
TEST(WatcherFights, BeginEvenWithWhoStandsStill) {
    const Occupancy nobody;
    const SpotSet no_walls;
    Random random(3);
    for (const char* name : {"dot", "maren", "sable"}) {
        const WatcherTable::Watcher& row = *WatcherRules::table().watchers.find(name);
        FighterRules::Skill skill = WatcherRules::table().skills.at(row.skill);
        skill.mistake = skill.near_miss = skill.wild_cast = 0;  // no lucky slips
        for (int i = 0; i < RING.width * RING.height * 8; ++i) {
            const FighterRules::Enemy enemy{{i / 8 % RING.width, i / 8 / RING.width},
                                            WAYS[static_cast<std::size_t>(i % 8)]};
            for (const Cell& entry : {Cell(0, 0), {4, 0}, {8, 2}, {8, 6}, {3, 6}, {0, 3}}) {
                Cell at = entry;
                Way facing = Way::NONE;
                FighterRules::Decision choice;
                for (int tries = 0; tries < 20 && choice.what != FighterRules::Decision::CAST; ++tries) {
                    choice = FighterRules::decide({.occupied = nobody,
                                                   .walls = no_walls,
                                                   .arena = RING,
                                                   .at = at,
                                                   .facing = facing,
                                                   .known = row.spells,
                                                   .bag = row.bag,
                                                   .enemy = enemy},
                                                  skill, random);
                    if (choice.way != Way::NONE) facing = choice.way;
                    if (choice.what == FighterRules::Decision::STEP) at = at + step_of(choice.way);
                }
                ASSERT_TRUE(at == enemy.at || choice.what == FighterRules::Decision::CAST)
                    << name << " holds still at " << at << ", with somebody at " << enemy.at << " who looks "
                    << word_of(enemy.facing);
            }
        }
    }
}

TEST(WatcherFights, EndInTheOrderOfTheSkills) {
    constexpr int FIGHTS = 100;
    const struct {
        const char *better, *other;
    } pairs[] = {{"maren", "barnaby"}, {"maren", "dot"}, {"sable", "maren"}, {"sable", "barnaby"}, {"vesper", "tuck"}};
    for (const auto& pair : pairs) {
        Random random(11);
        std::array<int, 3> won{};
        for (int i = 0; i < FIGHTS; ++i) {
            const bool turned = i % 2 == 1;  // nobody has the better side
            const std::size_t winner =
                Duel(turned ? pair.other : pair.better, turned ? pair.better : pair.other, random).winner();
            ++won[winner == 2 ? 2 : winner ^ static_cast<std::size_t>(turned)];
        }
        EXPECT_GT(won[0], 2 * won[1]) << pair.better << " against " << pair.other << ", and " << won[2] << " draws";
        EXPECT_LT(won[2], FIGHTS / 3) << pair.better << " against " << pair.other;
    }
}
