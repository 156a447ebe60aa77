#include "screens/map/world_map.h"

#include <algorithm>
#include <cmath>

#include "client/area/land_view.h"
#include "client/rule_presets.h"
#include "core/lists.h"
#include "core/text.h"
#include "rules/world/ground_types.h"

namespace {

constexpr glm::vec2 FOG_SIZE{60, 60};  // in units of the map
constexpr float FARTHEST = 1e5f;       // a place beyond it is none

std::optional<float> place_of(const Value& told) {
    const std::optional<double> at = told.real();
    return at && std::abs(*at) <= FARTHEST ? std::optional(static_cast<float>(*at)) : std::nullopt;
}

std::shared_ptr<Texture> ground_picture(const glm::ivec2& cells, const Value& told) {
    const std::optional<std::string> bytes = Text::base64_decode(told.as_text());
    const auto count = static_cast<std::size_t>(cells.x) * static_cast<std::size_t>(cells.y);
    if (!bytes || count == 0 || bytes->size() < count) return nullptr;
    Picture picture(cells.x, cells.y);
    for (int y = 0; y < cells.y; ++y)
        for (int x = 0; x < cells.x; ++x) {
            const int kw = static_cast<unsigned char>((*bytes)[static_cast<std::size_t>(y * cells.x + x)]);
            if (!GroundTypes::is_kw(kw)) continue;
            static const Colour UNREAD{1, 0, 1};
            picture.set_colour(x, y, Colour::from_hex(GroundTypes::ground_of(kw).colour).value_or(UNREAD));
        }
    return Texture::make(std::move(picture), Texture::Sampling::NEAREST);
}

}  // namespace

// --- Shapes ---

bool MapShape::is_solid(const glm::ivec2& cell) const {
    return cell.x >= 0 && cell.y >= 0 && cell.x < cells.x && cell.y < cells.y &&
           solid[static_cast<std::size_t>(cell.y * cells.x + cell.x)];
}

MapShape MapShape::read(const glm::ivec2& cells, const Value& holes) {
    MapShape shape;
    shape.cells = cells;
    shape.solid.assign(static_cast<std::size_t>(cells.x) * static_cast<std::size_t>(cells.y), true);
    for (const Value& hole : holes.items()) {
        if (hole.size() != 2) continue;
        const glm::ivec2 at(hole[0].as_int<int>(-1), hole[1].as_int<int>(-1));
        if (shape.is_solid(at)) shape.solid[static_cast<std::size_t>(at.y * cells.x + at.x)] = false;
    }
    // Whatever borders on what isn't there, as long stretches: along the rows, then down the columns.
    const auto add_edges = [&shape](int lines, int length, bool across) {
        const auto cell = [across](int line, int along) {
            return across ? glm::ivec2(along, line) : glm::ivec2(line, along);
        };
        const auto point = [across](int line, int along) {
            return across ? glm::vec2(along, line) : glm::vec2(line, along);
        };
        for (int line = 0; line <= lines; ++line)
            for (int along = 0, from = 0; along <= length; ++along) {
                const auto is_edge = [&](int at) {
                    return at < length && shape.is_solid(cell(line, at)) != shape.is_solid(cell(line - 1, at));
                };
                if (is_edge(along) && (along == 0 || !is_edge(along - 1))) from = along;
                if (along > 0 && !is_edge(along) && is_edge(along - 1))
                    shape.edges.push_back({point(line, from), point(line, along)});
            }
    };
    add_edges(cells.y, cells.x, true);
    add_edges(cells.x, cells.y, false);
    for (int y = 0; y < cells.y; ++y)
        for (int x = 0, from = 0; x <= cells.x; ++x) {
            if (shape.is_solid({x, y})) continue;
            if (x > from) shape.runs.push_back({{from, y}, {x - from, 1}});
            from = x + 1;
        }
    return shape;
}

// --- Areas ---

// The realm's own word goes before what the area's rules and type would have it.
bool MapArea::players_can_hurt(const Value& told) {
    const Value& resolved = told["effectiveRules"];
    if (!resolved.is_array()) return RulePresets::players_can_hurt(told["rules"], text_of(told, "areaType"));
    return holds(resolved.items(), Value("pvp")) && holds(resolved.items(), Value("harm"));
}

MapArea MapArea::read(const Value& told) {
    MapArea area;
    area.id = text_of(told, "id");
    area.name = text_of(told, "name");
    area.type = text_of(told, "areaType");
    area.is_public = text_of(told, "access") == "public";
    area.is_fogged = flag_of(told, "fogged");
    area.is_land = LandView::is_land(told);
    area.is_yours = LandView::is_yours(told);
    area.hurts = !area.is_fogged && players_can_hurt(told);
    const glm::ivec2 cells(int_of<int>(told, "gridWidth"), int_of<int>(told, "gridHeight"));
    if (std::min(cells.x, cells.y) > 0 && std::max(cells.x, cells.y) <= MOST_CELLS) area.cells = cells;
    if (area.cells.x == 0) return area;
    area.ground = ground_picture(area.cells, told["groundCells"]);
    if (!area.is_fogged && told["holes"].size() > 0) area.shape = MapShape::read(area.cells, told["holes"]);
    return area;
}

// --- The whole ---

WorldMap WorldMap::read(const Value& document) {
    WorldMap map;
    map.server = document["server"]["name"].as_text("—");
    const Value::Array& told = document["areas"].items();
    for (std::size_t i = 0; i < std::min(told.size(), MOST_AREAS); ++i) map.areas.push_back(MapArea::read(told[i]));
    map._place_areas(document["areas"]);
    for (const Value& road : document["portals"].items()) map._read_road(road);

    const Value& house = document["yourHouse"];
    const int at = map.find(text_of(house, "areaId"));
    if (house.is_object() && at >= 0 && map.areas[static_cast<std::size_t>(at)].cells.x > 0) {
        constexpr glm::vec2 MIDDLE{1.5f, 1};  // of a house, from its first cell
        const glm::vec2 cell(int_of<int>(house, "x"), int_of<int>(house, "y"));
        map.house = Spot{at, (cell + MIDDLE) / glm::vec2(map.areas[static_cast<std::size_t>(at)].cells)};
    }
    return map;
}

// Those that have no place of their own stand in a row below all others.
void WorldMap::_place_areas(const Value& told) {
    constexpr float BELOW = 60, APART = 30;
    std::vector<std::size_t> unplaced;
    glm::vec2 corner(0);  // the lower left one of all that is placed
    bool any = false;
    const auto size_of = [](const MapArea& area) {
        return area.is_fogged || area.cells.x == 0 ? FOG_SIZE : glm::vec2(area.cells) * MapArea::UNITS_PER_CELL;
    };
    for (std::size_t i = 0; i < areas.size(); ++i) {
        const Value& row = told[i];
        if (!text_of(row, "parentAreaId").empty()) continue;
        const auto x = place_of(row["mapX"]), y = place_of(row["mapY"]);
        if (!x || !y) {
            unplaced.push_back(i);
            continue;
        }
        const glm::vec2 size = size_of(areas[i]), at = glm::vec2(*x, *y) - size / 2.0f;
        areas[i].box = Rect{at, size};
        corner =
            any ? glm::vec2(std::min(corner.x, at.x), std::max(corner.y, at.y + size.y)) : at + glm::vec2(0, size.y);
        any = true;
    }
    glm::vec2 at = corner + glm::vec2(0, BELOW);
    for (const std::size_t i : unplaced) {
        areas[i].box = Rect{at, size_of(areas[i])};
        at.x += areas[i].box->size.x + APART;
    }
}

void WorldMap::_read_road(const Value& told) {
    MapRoad road;
    road.id = text_of(told, "id");
    road.from = find(text_of(told, "fromAreaId"));
    road.leads_home = text_of(told, "toSpecial") == "home_area";
    road.to = road.leads_home ? road.from : find(text_of(told, "toAreaId"));
    if (road.from < 0 || road.to < 0) return;
    const MapArea &from = areas[static_cast<std::size_t>(road.from)], &to = areas[static_cast<std::size_t>(road.to)];
    if (!from.box || !to.box) return;
    road.is_private = !road.leads_home && !(from.is_public && to.is_public);
    road.is_one_way = !flag_of(told, "bidirectional", true);
    road.is_gated = told["criteria"].size() > 0;
    roads.push_back(std::move(road));
}

int WorldMap::find(std::string_view id) const {
    const auto area = std::find_if(areas.begin(), areas.end(), [id](const MapArea& one) { return one.id == id; });
    return id.empty() || area == areas.end() ? -1 : static_cast<int>(area - areas.begin());
}

int WorldMap::own_land() const {
    const auto area = std::find_if(areas.begin(), areas.end(), [](const MapArea& one) { return one.is_yours; });
    return area == areas.end() || !area->box ? -1 : static_cast<int>(area - areas.begin());
}

// Whoever is inside something stands at its door.
std::optional<WorldMap::Spot> WorldMap::find_player(const Value& info) const {
    const auto cell_of = [&info](const char* key) {
        const Value::Array& pair = info[key].items();
        return pair.size() == 2 ? glm::ivec2(pair[0].as_int<int>(-1), pair[1].as_int<int>(-1)) : glm::ivec2(-1);
    };
    glm::ivec2 cell = cell_of("parentCell"), cells(0);
    int area = cell.x >= 0 ? find(Text::trim(text_of(info, "parentSlug"))) : -1;
    if (area >= 0) {
        cells = areas[static_cast<std::size_t>(area)].cells;
    } else {
        std::string id = Text::trim(text_of(info, "slug"));
        if (id.empty() && flag_of(info, "isHome")) id = "your-home";
        if (id.empty()) id = text_of(info, "landId");
        area = find(id);
        cell = cell_of("cell");
        cells = {int_of<int>(info, "width"), int_of<int>(info, "height")};
    }
    if (area < 0 || !areas[static_cast<std::size_t>(area)].box) return std::nullopt;
    if (std::min(cells.x, cells.y) <= 0) return Spot{area};
    return Spot{area, glm::clamp((glm::vec2(cell) + 0.5f) / glm::vec2(cells), 0.0f, 1.0f)};
}
