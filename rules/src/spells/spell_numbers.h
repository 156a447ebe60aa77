// The numbers of a spell's blocks by their keys: read, checked and scaled alike.
#pragma once

#include <array>
#include <variant>

#include "rules/spells/spell_effect.h"
#include "rules/world/area_grid.h"

namespace SpellNumbers {

// A spell with more than this is a slip, and would stop an area's clock.
inline constexpr double MOST = 1e6;
inline constexpr double MOST_SECONDS = 1e9;
inline constexpr double MOST_CELLS = AreaGrid::MAX_SIDE;
inline constexpr double MOST_CREATURES = 100;

template <class Block>
struct Entry {
    std::string_view key;
    std::variant<std::optional<double> Block::*, std::optional<int> Block::*> member;
    double most;
};

inline constexpr std::array<Entry<SpellEffect>, 8> EFFECT = {{{"damage", &SpellEffect::damage, MOST},
                                                              {"heal", &SpellEffect::heal, MOST},
                                                              {"seconds", &SpellEffect::seconds, MOST_SECONDS},
                                                              {"amount", &SpellEffect::amount, MOST},
                                                              {"count", &SpellEffect::count, MOST_CREATURES},
                                                              {"range", &SpellEffect::range, MOST_CELLS},
                                                              {"radius", &SpellEffect::radius, MOST_CELLS},
                                                              {"speed", &SpellEffect::speed, MOST}}};

inline constexpr std::array<Entry<SpellTower>, 4> TOWER = {{{"reach", &SpellTower::reach, MOST_CELLS},
                                                            {"everySec", &SpellTower::every_sec, MOST_SECONDS},
                                                            {"lifeSec", &SpellTower::life_sec, MOST_SECONDS},
                                                            {"hp", &SpellTower::hp, MOST}}};

}  // namespace SpellNumbers
