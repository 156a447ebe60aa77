// What may be done where the player stands: the area's rules, or those of the region around the body.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "client/client_feature.h"
#include "core/signal.h"
#include "core/value.h"
#include "rules/world/region_rules.h"

class ClientMain;
namespace SpellBookRules {
struct Place;
}

class PlaceRules final : public ClientFeature {
public:
    explicit PlaceRules(ClientMain& client);

    const Value& rules_here() const;
    const Region* region_here() const;  // nothing outside of all regions
    bool harm_here() const;             // by the area's own rules alone
    bool may_jump() const;              // here, or because the account has learned to

    static bool may_cast(const Value& rules, std::string_view kind);  // a kind is a cast key
    static bool may_cast_anywhere(const Value& area_rules, const std::vector<Region>& regions, std::string_view kind);
    bool may_cast_here(std::string_view kind) const { return may_cast(rules_here(), kind); }
    bool may_cast_in_area(std::string_view kind) const;

    SpellBookRules::Place place_for_book() const;

    Signal<const Region*> region_changed;
    Signal<> cast_kinds_changed;

    void frame();  // follows the body
    void area_forgotten() override { _region = -1; }

private:
    ClientMain& _client;
    int _region = -1;
};
