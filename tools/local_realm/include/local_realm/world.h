// The world as its makers left it: areas, their ground, what stands there, and the doors between them.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"

struct WorldArea {
    std::string slug, name;
    Value told;  // its row in the world file
    int width = 0, height = 0, layers = 1;
    Value ground;  // a kw for each cell
    Value placements;
    Value portals;  // rows, as an area starts with them
    Cell entry;
    Value landings;  // where people come in by a door

    bool is_home() const { return text_of(told, "areaType") == "home"; }
    bool is_land() const { return text_of(told, "areaType") == "land"; }
    bool is_own() const { return is_home() || is_land(); }  // everybody has one like it
    bool is_room() const { return !told["parentAreaSlug"].is_null(); }
    bool plays_tag() const { return flag_of(told, "tag", true); }
    bool is_on_map() const { return told["mapX"].is_number() && told["mapY"].is_number(); }
    std::string digest_of(const Value& any_ground) const;  // by which clients know a ground that they hold
};

// Everybody's home and land are areas of their own, made after the one home and the one land in the world file.
class World {
public:
    // Nothing, with a word to whoever made it, when a file is missing or of no use.
    static std::optional<World> read(const std::string& folder);

    const std::vector<WorldArea>& areas() const { return _areas; }
    const Value& doors() const { return _file["portals"]; }
    const std::string& start() const { return text_of(_file, "start"); }
    const WorldArea* find(std::string_view area_id) const;

    static std::string home_of(const AccountId& account) { return HOME + account; }
    static std::string land_of(const AccountId& account) { return LAND + account; }
    static AccountId owner_of(std::string_view area_id);  // "" for what is nobody's own

private:
    static inline const std::string HOME = "home-", LAND = "land-";

    bool _read_area(const std::string& folder, const Value& row);
    Value _portals_from(std::string_view slug) const;
    Value _landings_in(std::string_view slug) const;
    const WorldArea* _by_slug(std::string_view slug) const;

    Value _file;
    std::vector<WorldArea> _areas;
};
