#include "server/rounds/hollow.h"

#include "core/text.h"
#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/creatures/kind_targets.h"
#include "server/things/placements.h"

Hollow Hollow::of(AreaServer& area) {
    Hollow hollow;
    const ComplexItem* first_den = nullptr;
    for (const auto& [id, thing] : area.entities) {
        if (!thing.owner_account_id.empty() || Kinds::row(thing.kind).spawns.empty()) continue;
        if (!first_den) first_den = &thing;
        ++hollow.dens;
    }
    const KindRow& den = Kinds::row(first_den ? first_den->kind : "spawn-point");
    hollow.brood = den.spawns;
    hollow.goal =
        first_den ? int_of<int>(area.placements->own(first_den->id), "stopToWin", den.stop_to_win) : den.stop_to_win;
    hollow.guard = Kinds::row(hollow.brood).targets;
    hollow.guarded = KindTargets::first_of(area, hollow.guard);
    return hollow;
}

std::string Hollow::brood_words() const {
    constexpr std::string_view STONE = "stone ";
    const std::string name = Text::lower(Kinds::name_of(brood));
    if (name.empty()) return "";
    return (name.starts_with(STONE) ? name.substr(STONE.size()) : name) + "s";
}

bool Hollow::bursts() const { return !Kinds::row(guard).spills.is_null(); }

int Hollow::reward_kw() const {
    const KindRow& kind = Kinds::row(guard);
    if (!kind.rewards.empty()) return kind.rewards.front();
    const Value::Array& kws = kind.spills["kws"].items();
    return kws.empty() ? 0 : kws.front().as_int<int>();
}

std::string Hollow::reward_name() const {
    if (bursts()) return "dyes";
    const Element* element = GroundTypes::element_of(reward_kw());
    return element && !element->name.empty() ? element->name : "reward";
}
