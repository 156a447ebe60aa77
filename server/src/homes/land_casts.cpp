/*
 * Judges casts by whose land the area is and how much already stands there. Both refusal methods
 * return nullopt when they have no objection, or else a code with a text for the player. The
 * limits keep no running total: the area's entities are counted afresh when a limit is asked
 * about.
 */
#include "server/homes/land_casts.h"

#include "rules/homes/land_rules.h"
#include "rules/spells/made_things.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/creatures/spawn_points.h"

namespace {

constexpr std::ptrdiff_t MOST_RESIDENTS = 30;

// The predicate's bool is added as 0 or 1, and every entity in the area is visited.
template <class Is>
std::ptrdiff_t count(const AreaServer& area, Is&& is) {
    std::ptrdiff_t found = 0;
    for (const auto& [id, thing] : area.entities) found += is(thing);
    return found;
}

}  // namespace

std::optional<Refusal> LandCasts::rooting_refusal(const AreaServer& area, const ComplexItem& caster,
                                                  std::string_view spell) {
    const AccountId& land_of = area.config.land_of;
    if (Spells::spell_of(spell).own_land_only && !LandRules::is_owner(land_of, caster.account_id))
        return Refusal{"OWN_LAND", "That only takes root in a land of your own"};
    // In an area with no owner the limit doesn't apply. Elsewhere all spawn points in the area
    // count, whoever made them.
    if (land_of.empty() || !MadeThings::is_spawn_point(Spells::makes_kind_of(spell))) return std::nullopt;
    const auto points = count(area, [](const ComplexItem& thing) { return MadeThings::is_spawn_point(thing.kind); });
    if (points < MadeThings::MAX_SPAWN_POINTS) return std::nullopt;
    // The text spells out the number, so it has to change along with MAX_SPAWN_POINTS.
    return Refusal{"SPAWN_POINTS_FULL", "Your land has four Spawn Points already"};
}

std::optional<Refusal> LandCasts::owner_refusal(const AreaServer& area, const ComplexItem& caster,
                                                std::string_view spell) {
    const AccountId& owner = area.config.land_of;
    if (owner.empty()) return std::nullopt;
    if (owner != caster.account_id) {
        // A visitor is refused ground spells only. Other spells pass here without the check for
        // fullness, which is for the owner's creatures.
        if (!Spells::spell_of(spell).ground) return std::nullopt;
        return Refusal{"NOT_YOURS", "This land isn't yours to shape"};
    }
    if (Kinds::row(Spells::makes_kind_of(spell)).family != Family::CREATURE) return std::nullopt;
    if (!is_full_for(area, owner)) return std::nullopt;
    return Refusal{"FULL", "Your land is full of creatures already"};
}

bool LandCasts::is_full_for(const AreaServer& area, const AccountId& owner) {
    if (!LandRules::is_owner(area.config.land_of, owner)) return false;
    // Dead residents and the broods of spawn points take up no room. With 29 others the land still
    // has space, and at 30 it is full.
    return count(area, [&](const ComplexItem& thing) {
               return LandRules::is_resident(owner, thing) && thing.is_alive() &&
                      !area.spawn_points->is_brood(thing.id);
           }) >= MOST_RESIDENTS;
}

bool LandCasts::are_free(const AreaServer& area, const ComplexItem& caster) {
    return LandRules::is_owner(area.config.land_of, caster.account_id);
}
