/*
 * Gives back one hit point per full HEAL_EVERY_MS away, up to hp_max.
 */
#include "rules/death_rules.h"

#include <algorithm>

int DeathRules::healed_after(int hp, int hp_max, std::int64_t away_ms) {
    if (hp_max <= 0 || away_ms <= 0) return hp;
    return static_cast<int>(std::min<std::int64_t>(hp_max, hp + away_ms / HEAL_EVERY_MS));
}
