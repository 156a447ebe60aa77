#include "client/area/place_rules.h"

#include <algorithm>
#include <utility>

#include "client/area/belongings.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/session/account_session.h"
#include "client/spells/spell_book_rules.h"
#include "core/lists.h"
#include "rules/homes/land_rules.h"

PlaceRules::PlaceRules(ClientMain& client) : _client(client) {
    client.events.area_changed.connect([this](const std::string&) {
        _region = -1;
        cast_kinds_changed();
    });
}

const Region* PlaceRules::region_here() const {
    const std::vector<Region>& regions = _client.area.regions;
    return _region >= 0 && _region < static_cast<int>(regions.size()) ? &regions[static_cast<std::size_t>(_region)]
                                                                      : nullptr;
}

const Value& PlaceRules::rules_here() const {
    const Region* region = region_here();
    return region ? region->rules : _client.area.rules;
}

bool PlaceRules::harm_here() const { return RegionRules::has_rule(_client.area.rules, "harm"); }

bool PlaceRules::may_jump() const {
    return RegionRules::has_rule(_client.area.rules, "jump") || _client.belongings->has_unlocked("jump");
}

bool PlaceRules::may_cast(const Value& rules, std::string_view kind) {
    return !kind.empty() && RegionRules::has_rule(rules, "cast:" + std::string(kind));
}

bool PlaceRules::may_cast_anywhere(const Value& area_rules, const std::vector<Region>& regions, std::string_view kind) {
    return may_cast(area_rules, kind) ||
           std::any_of(regions.begin(), regions.end(), [&](const Region& region) { return holds(region.cast, kind); });
}

bool PlaceRules::may_cast_in_area(std::string_view kind) const {
    return may_cast_here(kind) || may_cast_anywhere(_client.area.rules, _client.area.regions, kind);
}

SpellBookRules::Place PlaceRules::place_for_book() const {
    SpellBookRules::Place place{_client.area.name, _client.area.rules, _client.area.regions};
    if (LandRules::is_visitor(_client.area.land_of, _client.session.account().id))  // guests shape no ground
        std::erase(place.rules.items(), Value("cast:terraforming"));
    return place;
}

void PlaceRules::frame() {
    if (!_client.body->is_here()) return;
    const int now = RegionRules::index_at(_client.area.regions, _client.body->record.grid_position);
    if (std::exchange(_region, now) == now) return;
    region_changed(region_here());
    cast_kinds_changed();
}
