#include "rules/bodies/mud_rules.h"

#include <algorithm>

#include "rules/world/ground_types.h"

bool MudRules::is_muddy(int kw) { return GroundTypes::is_mud(kw); }

bool MudRules::is_washing(int kw) {
    if (!GroundTypes::is_liquid(kw)) return false;
    const Trigram lower = GroundTypes::lower_of(kw);
    return lower == Trigram::WATER || lower == Trigram::LAKE;
}

bool MudRules::leaving_mud(int kw_left, int kw_reached) { return is_muddy(kw_left) && !is_muddy(kw_reached); }

double MudRules::after_step(double mud, int kw) {
    if (is_muddy(kw)) return 1.0;
    return is_washing(kw) ? 0.0 : std::max(0.0, mud - 1.0 / FADE_STEPS);
}
