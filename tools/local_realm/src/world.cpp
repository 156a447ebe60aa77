#include "local_realm/world.h"

#include <algorithm>

#include "core/digest.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "core/text.h"

namespace {

std::optional<Value> read_file(const std::string& path) {
    const PlayerFiles::Found file = NativeFiles::read(path);
    std::optional<Value> value = file ? Json::read(file.content) : std::nullopt;
    if (value && value->is_object()) return value;
    Log::error("[realm] %s is missing, or no JSON object", path);
    return std::nullopt;
}

Cell cell_of(const Value& pair) { return {pair[0].as_int<int>(), pair[1].as_int<int>(), 0}; }

bool is_cell(const Value& pair) { return pair.items().size() == 2; }

Value numbers_of(const Value& rows) {
    Value numbers = Value::array();
    for (const Value& row : rows.items())
        for (const std::string& word : Text::split(row.as_text(), " "))
            if (!word.empty()) numbers.push(Text::to_int(word).value_or(-1));
    return numbers;
}

}  // namespace

std::string WorldArea::digest_of(const Value& any_ground) const {
    const std::string text = Text::format("%dx%dx%d|%s", width, height, layers, Json::write(any_ground));
    return Digest::sha1(text).substr(0, 16);
}

std::optional<World> World::read(const std::string& folder) {
    World world;
    const std::optional<Value> file = read_file(folder + "/quillhaven.world.json");
    if (!file) return std::nullopt;
    world._file = *file;
    for (const Value& row : world._file["areas"].items())
        if (!world._read_area(folder, row)) return std::nullopt;
    for (const Value& door : world.doors().items())
        if (!is_cell(door["fromCell"]) || !is_cell(door["toCell"])) {
            Log::error("[realm] A door of %s is on no cell, or leads to none", text_of(door, "fromAreaSlug"));
            return std::nullopt;
        }
    for (WorldArea& area : world._areas) {
        area.portals = world._portals_from(area.slug);
        area.landings = world._landings_in(area.slug);
    }
    if (world.find(world.start())) return world;
    Log::error("[realm] The world file names no area to start in");
    return std::nullopt;
}

bool World::_read_area(const std::string& folder, const Value& row) {
    WorldArea area;
    area.slug = text_of(row, "slug");
    area.name = text_of(row, "name");
    area.told = row;
    area.entry = cell_of(row["entry"]);
    if (!is_cell(row["entry"])) {
        Log::error("[realm] The entry of %s is no cell", area.slug);
        return false;
    }
    const auto ground = read_file(folder + "/areas/" + area.slug + ".ground.json");
    const auto placed = read_file(folder + "/areas/" + area.slug + ".placed.json");
    if (!ground || !placed) return false;

    area.width = int_of<int>(*ground, "width");
    area.height = int_of<int>(*ground, "height");
    area.layers = int_of<int>(*ground, "layers", 1);
    area.ground = numbers_of((*ground)["rows"]);
    area.placements = (*placed)["placements"];
    if (static_cast<std::int64_t>(area.ground.size()) != std::int64_t{area.width} * area.height * area.layers) {
        Log::error("[realm] The ground of %s has %d cells for %dx%dx%d", area.slug, area.ground.size(), area.width,
                   area.height, area.layers);
        return false;
    }
    _areas.push_back(std::move(area));
    return true;
}

Value World::_portals_from(std::string_view slug) const {
    Value rows = Value::array();
    for (const Value& door : doors().items()) {
        if (text_of(door, "fromAreaSlug") != slug) continue;
        const bool leads_home = text_of(door, "toSpecial") == "home_area";
        const auto home = std::ranges::find_if(_areas, &WorldArea::is_home);
        const WorldArea* to = !leads_home            ? _by_slug(text_of(door, "toAreaSlug"))
                              : home != _areas.end() ? &*home
                                                     : nullptr;
        const Cell at = cell_of(door["fromCell"]), arrival = cell_of(door["toCell"]);
        rows.push(Value::object({{"x", at.x},
                                 {"y", at.y},
                                 {"destAreaId", door["toAreaSlug"].as_text()},
                                 {"destX", arrival.x},
                                 {"destY", arrival.y},
                                 {"destSpecial", door["toSpecial"].as_text()},
                                 {"destName", leads_home ? "Home"
                                              : to       ? to->name
                                                         : text_of(door, "toAreaSlug")},
                                 {"destTag", !to || to->plays_tag()},
                                 {"destInterior", to && to->is_room()},
                                 {"look", door["look"].as_text()}}));
    }
    return rows;
}

Value World::_landings_in(std::string_view slug) const {
    Value cells = Value::array();
    for (const Value& door : doors().items())
        if (text_of(door, "toAreaSlug") == slug) cells.push(door["toCell"]);
    return cells;
}

const WorldArea* World::_by_slug(std::string_view slug) const {
    const auto area = std::ranges::find(_areas, slug, &WorldArea::slug);
    return area == _areas.end() ? nullptr : &*area;
}

const WorldArea* World::find(std::string_view area_id) const {
    if (owner_of(area_id).empty()) {
        const WorldArea* area = _by_slug(area_id);
        return area && !area->is_own() ? area : nullptr;
    }
    const bool is_home = area_id.starts_with(HOME);
    const auto own =
        std::ranges::find_if(_areas, [&](const WorldArea& area) { return is_home ? area.is_home() : area.is_land(); });
    return own == _areas.end() ? nullptr : &*own;
}

AccountId World::owner_of(std::string_view area_id) {
    for (const std::string& own : {HOME, LAND})
        if (area_id.starts_with(own)) return AccountId(area_id.substr(own.size()));
    return "";
}
