// The world map: what is read, what is in view, and whose names show.
#include "core/json.h"
#include "core/text.h"
#include "engine/ui/screen_fixture.h"
#include "rules/wire/content.h"
#include "screens/map/map_canvas.h"
#include "screens/map/map_labels.h"
#include "screens/map/map_view.h"
#include "screens/map/world_map_screen.h"

namespace {

// Feeds small JSON documents to the world map and checks what comes out at each stage: the areas'
// boxes and roads, the player's spot, the view that the map opens with, and the places of names.
// Boxes are in map units, and a MapView turns them into screen positions by its zoom and pan. The
// tests on MapCanvas put these stages together, with fingers on the screen or with bubbles beside
// the names. This helper loads Content before it reads, and dereferences the parsed text at once,
// so a test must hand it valid JSON.
WorldMap read_map(const std::string& text) {
    Content::load();
    return WorldMap::read(*Json::read(text));
}

TEST(WorldMaps, AskTheDirectorsSiteAndShowASessionToNobodyElse) {
    // The scheme follows the socket's, wss to https and ws to http. Spaces around the address are
    // dropped, and a slash at its end isn't doubled.
    EXPECT_EQ(WorldMapScreen::map_url(" wss://play.example.com/director/ "),
              "https://play.example.com/director/world-map.json");
    EXPECT_EQ(WorldMapScreen::map_url("ws://127.0.0.1:7000"), "http://127.0.0.1:7000/world-map.json");
    const std::pair<const char*, bool> cases[] = {{"https://play.example.com/world-map.json", true},
                                                  {"http://127.0.0.1:7000/world-map.json", true},
                                                  {"http://localhost/world-map.json", true},
                                                  {"http://play.example.com/world-map.json", false},
                                                  {"http://127.0.0.1.example.com/world-map.json", false},
                                                  {"http://localhost@example.com/world-map.json", false},
                                                  {"http://localhost:80@example.com/world-map.json", false}};
    for (const auto& [url, may] : cases) EXPECT_EQ(WorldMapScreen::may_carry_token(url), may) << url;
}

TEST(WorldMaps, PlaceAreasWhateverTheDocumentSays) {
    const WorldMap map = read_map(R"({"areas": [
        {"id": "a", "gridWidth": 50, "gridHeight": 40, "mapX": 0, "mapY": 0},
        {"id": "inside", "parentAreaId": "a", "gridWidth": 9, "gridHeight": 9},
        {"id": "huge", "gridWidth": 2000000000, "gridHeight": 2000000000, "groundCells": "AAAA"},
        {"id": "fog", "fogged": true, "gridWidth": 8, "gridHeight": 8, "holes": [[1, 1], {"x": 2, "y": 2}]},
        {"id": "far", "gridWidth": 10, "gridHeight": 10, "mapX": 1e300, "mapY": 0}, 7],
        "portals": [{"fromAreaId": "a", "toAreaId": "inside"}, {"fromAreaId": "a", "toAreaId": "huge"},
                    {"fromAreaId": "a", "toSpecial": "home_area"}, {"fromAreaId": "a", "toAreaId": null}]})");
    // A cell is two units wide, and mapX and mapY give the centre: 50 by 40 cells around 0, 0
    // reach from -50, -40 to 50, 40.
    EXPECT_EQ(*map.areas[0].box, (Rect{{-50, -40}, {100, 80}}));
    // An area with a parent gets no box, so the optional has to be checked before it is used.
    EXPECT_FALSE(map.areas[1].box);
    // Areas without a usable position stand in a row below the others, here 60 under the lower
    // edge at 40. Each begins 30 after the one before: -50 + 60 + 30 = 40, then 40 + 60 + 30 =
    // 130. The huge and the fogged one measure 60 by 60 whatever their cells say, while the last
    // keeps its 10 cells, 20 units.
    EXPECT_EQ(*map.areas[2].box, (Rect{{-50, 100}, {60, 60}}));
    EXPECT_EQ(*map.areas[3].box, (Rect{{40, 100}, {60, 60}}));
    EXPECT_EQ(*map.areas[4].box, (Rect{{130, 100}, {20, 20}}));
    EXPECT_EQ(map.roads.size(), 2U);
}

TEST(WorldMaps, OutlineWhatIsThere) {
    const MapShape shape = MapShape::read({4, 3}, *Json::read("[[0, 0], [1, 1], [9, 9], 5]"));
    // One run for the top row without its corner, two for the middle row on either side of its
    // hole, one for the last row. The cell at 9, 9 lies outside and 5 is no cell, so neither
    // changes anything.
    EXPECT_EQ(shape.runs.size(), 4U);
    float length = 0;
    // Lengths are added up rather than edges counted, so it doesn't matter how a straight side is
    // divided.
    for (const MapShape::Edge& edge : shape.edges) length += glm::distance(edge.from, edge.to);
    EXPECT_EQ(length, 18);  // 14 around it, as the corner takes nothing off, and 4 around the hole
}

TEST(WorldMaps, WarnOfAreasWherePlayersHurtEachOther) {
    // Where effectiveRules are given they outweigh rules, so the first case is harmless despite
    // its second list. In a shared area pvp counts only together with harm. A battle_arena needs
    // pvp alone, unless no-harm stands beside it.
    const std::pair<const char*, bool> cases[] = {
        {R"({"effectiveRules": ["harm", "cast:attack"], "rules": ["harm", "pvp"]})", false},
        {R"({"effectiveRules": ["harm", "pvp"]})", true},
        {R"({"rules": ["harm", "pvp"], "areaType": "shared"})", true},
        {R"({"rules": ["pvp"], "areaType": "shared"})", false},
        {R"({"rules": ["pvp"], "areaType": "battle_arena"})", true},
        {R"({"rules": ["pvp", "no-harm"], "areaType": "battle_arena"})", false},
        {"{}", false}};
    for (const auto& [area, hurts] : cases) EXPECT_EQ(MapArea::players_can_hurt(*Json::read(area)), hurts) << area;
}

TEST(WorldMaps, FindThePlayer) {
    const WorldMap map = read_map(R"({"areas": [{"id": "village", "gridWidth": 10, "gridHeight": 10},
        {"id": "your-home", "parentAreaId": "village"}, {"id": "land-ada", "gridWidth": 4, "gridHeight": 4}]})");
    const auto found = [&map](const char* info) {
        const auto spot = map.find_player(*Json::read(info));
        return spot ? Text::format("%d at %.2f,%.2f", spot->area, spot->share.x, spot->share.y) : "nowhere";
    };
    // The middle of the cell counts: (4 + 0.5) / 10 = 0.45 and (9 + 0.5) / 10 = 0.95.
    EXPECT_EQ(found(R"({"slug": "village", "cell": [4, 9], "width": 10, "height": 10})"), "0 at 0.45,0.95");
    // Whoever is at home is shown at the house's cell in the parent area, (2 + 0.5) / 10 = 0.25
    // across, and not at the cell indoors. The width is the village's own from the map, as the
    // info gives none.
    EXPECT_EQ(found(R"({"isHome": true, "parentSlug": "village", "parentCell": [2, 3], "cell": [7, 7]})"),
              "0 at 0.25,0.35");
    // Land is found by its landId. The spot is its middle, not (1 + 0.5) / 4 = 0.375, as the cell
    // comes without a width and height.
    EXPECT_EQ(found(R"({"slug": "", "landId": "land-ada", "cell": [1, 1]})"), "2 at 0.50,0.50");
    EXPECT_EQ(found(R"({"slug": "elsewhere"})"), "nowhere");
    EXPECT_EQ(found("{}"), "nowhere");
}

TEST(WorldMaps, BeginWithThePlayerAndTheirLandInView) {
    // What is passed as more goes in just before the closing brace, so it must begin with a comma.
    const auto row = [](const char* id, int x, int y, const char* more = "") {
        return Text::format(R"({"id": "%s", "gridWidth": 30, "gridHeight": 30, "mapX": %d, "mapY": %d%s})", id, x, y,
                            more);
    };
    const WorldMap map = read_map("{\"areas\": [" + row("a", 0, 0) + "," + row("b", 90, 0) + "," + row("c", 0, 90) +
                                  "," + row("d", 90, 90) + "," + row("player", 2500, 0) + "," +
                                  row("land", -2000, 1800, R"(, "areaType": "land", "ownerLabel": "yours")") + "]}");
    // A window without a size is treated as one of DESIGN_SIZE, so the view can be worked out
    // before there is a layout.
    for (const glm::vec2& window : {glm::vec2(844, 390), {422, 913}, {0, 0}}) {
        // 4 is the index of the player's area. It and the land lie some 2000 units from the four
        // in the cluster, and have to be in view all the same.
        const MapView view = MapView::home(map, window, 4);
        const Rect screen{{0, 0}, window.x > 0 ? window : MapView::DESIGN_SIZE};
        EXPECT_TRUE(screen.holds(view.to_screen(map.areas[4].box->centre())));
        EXPECT_TRUE(screen.holds(view.to_screen(map.areas[5].box->centre())));
    }
    // No player is given here. The three near areas span 150 units, from -30 to 120, which fit
    // into 390 more than twice over. With the far one it would be 9060 units in 844, and fit would
    // fall below 0.1.
    const MapView alone = MapView::home(read_map("{\"areas\": [" + row("a", 0, 0) + "," + row("b", 90, 0) + "," +
                                                 row("c", 0, 90) + "," + row("far", 9000, 0) + "]}"),
                                        {844, 390});
    EXPECT_GT(alone.fit, 1);  // who is far from all others doesn't count

    MapView zoomed = alone;
    // The reverse of to_screen(): the point of the map that lies under the focus, taken before the
    // zoom changes.
    const glm::vec2 focus(200, 100), under = (focus - zoomed.pan) / zoomed.zoom;
    // Far more than is allowed, so the zoom stops at its limit. The pan has to follow the zoom
    // that was really reached, or the point would slip from under the finger.
    zoomed.zoom_about(1000, focus);
    EXPECT_FLOAT_EQ(zoomed.zoom, alone.fit * MapView::ZOOM_IN_MAX);
    EXPECT_NEAR(glm::distance(zoomed.to_screen(under), focus), 0, 0.01f);
}

struct MapUnderFingers : ScreenTest {};

TEST_F(MapUnderFingers, MovesWithOneThatCameAlone) {
    MapCanvas& canvas = layer.make<MapCanvas>();
    canvas.fill();
    canvas.show(read_map(R"({"areas": [{"id": "a", "gridWidth": 30, "gridHeight": 30}]})"), Value::object());
    frame();
    const glm::vec2 home = canvas.view().pan;
    down({300, 200}, 0);
    move({340, 200}, 0);
    const glm::vec2 moved = canvas.view().pan;
    EXPECT_GT(moved.x, home.x);
    // A second finger ends the first one's hold on the map, even once it has lifted again: the way
    // from 340 to 350 leaves the pan exactly as it was.
    down({500, 200}, 1);
    up({500, 200}, 1);
    move({350, 200}, 0);
    EXPECT_TRUE(canvas.view().pan == moved);
}

// Where names lie beside the village, they seem to name its neighbours.
TEST_F(MapUnderFingers, NamesWhereThePlayerIsBeyondWhatIsSaidThere) {
    MapCanvas& canvas = layer.make<MapCanvas>();
    canvas.fill();
    // The house stands at the village's lower edge, above the place of its name.
    canvas.show(read_map(R"({"areas": [
            {"id": "village", "slug": "village", "name": "The Village of Tev", "gridWidth": 48, "gridHeight": 48,
             "mapX": 0, "mapY": 0},
            {"id": "grove", "name": "The Old Grove", "gridWidth": 29, "gridHeight": 25, "mapX": -90, "mapY": 14},
            {"id": "ring", "name": "The Sand Ring", "gridWidth": 27, "gridHeight": 20, "mapX": 88, "mapY": 12},
            {"id": "north", "name": "The Ember Wilds", "gridWidth": 56, "gridHeight": 48, "mapX": 0, "mapY": -200},
            {"id": "south", "name": "Quill's Land", "gridWidth": 32, "gridHeight": 32, "mapX": -40, "mapY": 120}],
            "yourHouse": {"areaId": "village", "x": 7, "y": 38}})"),
                *Json::read(R"({"slug": "village", "cell": [23, 24], "width": 48, "height": 48})"));
    frame();
    ASSERT_FALSE(canvas.names().empty());
    const Rect name = canvas.names()[0];
    for (const Rect& bubble : canvas.bubbles()) {
        // An empty bubble would meet nothing, and the next check would pass without having tested
        // anything.
        EXPECT_FALSE(bubble.empty());
        EXPECT_FALSE(bubble.meets(name));
    }
    // A name above or below the village shares its middle, while one beside it would be off by
    // half of both their widths.
    EXPECT_LT(std::abs(name.centre().x - canvas.size().x / 2), 20);
}

TEST(MapNames, BreakWhereBothLinesAreShortest) {
    const TextStyle style{.size = 13};
    EXPECT_EQ(MapLabels::label_lines("Cinder Hollow", style, 60), (std::vector<std::string>{"Cinder", "Hollow"}));
    // A single word has no place to break, so it stays whole even where it is wider than the line.
    EXPECT_EQ(MapLabels::label_lines("Bazaar", style, 10), std::vector<std::string>{"Bazaar"});
}

TEST(MapNames, NeverCoverEachOtherNorAnotherArea) {
    std::vector<MapLabels::Wish> crowd;
    // Three rows of three boxes, 30 wide and 34 apart, so only 4 units lie between them. A name of
    // 60 by 15 fits neither into a box nor into a gap. Number 4 is the one in the middle, with
    // neighbours on all sides.
    for (int i = 0; i < 9; ++i) crowd.push_back({{{i % 3 * 34, i / 3 * 34}, {30, 30}}, {60, 15}, 60});
    // An empty place means that the name is left out. A name may lie on its own area, hence the
    // skip where i equals j; only the one numbered must may lie on others' areas, and even that
    // one may not touch another name.
    const auto check = [&crowd](const std::vector<Rect>& places, std::size_t must) {
        for (std::size_t i = 0; i < places.size(); ++i)
            for (std::size_t j = 0; j < places.size(); ++j) {
                if (i == j || places[i].empty()) continue;
                EXPECT_FALSE(places[i].meets(places[j])) << i << " and " << j;
                if (i != must) {
                    EXPECT_FALSE(places[i].meets(crowd[j].box)) << i << " on " << j;
                }
            }
    };
    const auto free = MapLabels::place_labels(crowd, {}, 0, {});
    EXPECT_TRUE(free[4].empty());
    EXPECT_FALSE(free[0].empty());
    // The places are numbered 0 to 8, so 9 excuses none of them.
    check(free, 9);
    // The middle name is now demanded, so it gets a place although it has to lie on a neighbour's
    // area.
    const auto forced = MapLabels::place_labels(crowd, {4}, 1, {});
    EXPECT_FALSE(forced[4].empty());
    check(forced, 4);
}

}  // namespace
