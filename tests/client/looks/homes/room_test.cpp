// Rooms: what stands in each wall, and which of them the camera looks past.
#include "client/homes/room.h"

#include <gmock/gmock.h>

#include "core/text.h"
#include "scene/visual.h"

namespace {

using testing::ElementsAre;

// Doors are portals in the grid, and the walls take them from there. A cell at the edge belongs to
// the wall it touches, a corner cell to two.
AreaGrid grid_with(int width, int height, std::initializer_list<Cell> doors) {
    AreaGrid grid(width, height);
    for (const Cell& door : doors) grid.set_portal(door, {});
    return grid;
}

// A wall without a "poles" child counts as having none, so a missing swarm shows up as a wrong
// number and not as a crash.
std::size_t posts_of(const Node& wall) {
    const auto* const poles = wall.child<MeshSwarm>("poles");
    return poles ? poles->count() : 0;
}

TEST(RoomWalls, HaveTheirPosts) {
    // A tent 10 wide instead of 12 has one post fewer in its north and south walls, while the door
    // at {0, 4} costs the west wall none. In the home, the door at {0, 0} touches the north and
    // the west wall, but only the west one loses a post, from 3 to 2.
    const struct {
        const char* what;
        const char* kind;
        AreaGrid grid;
        std::vector<std::size_t> posts;  // north, south, west, east
    } cases[] = {
        {"a tent", "bazaar-tent", grid_with(12, 12, {{6, 11}, {0, 4}}), {5, 5, 5, 5}},
        {"a narrow tent", "bazaar-tent", grid_with(10, 12, {}), {4, 4, 5, 5}},
        {"a workshop", "workshop-hut", grid_with(12, 12, {{6, 11}}), {3, 3, 1, 1}},
        {"a home", "player-home", grid_with(16, 10, {{8, 0}}), {3, 3, 3, 3}},
        {"a home with its door in a corner", "player-home", grid_with(16, 10, {{0, 0}}), {3, 3, 2, 3}},
        {"a hut too narrow for a window", "player-home", grid_with(16, 2, {}), {3, 3, 1, 1}},
    };
    for (const auto& c : cases) {
        const RoomWalls room(Enclosures::style_of(c.kind), c.grid);
        std::vector<std::size_t> posts;
        for (const char* wall : {"wall-north", "wall-south", "wall-west", "wall-east"})
            posts.push_back(posts_of(*room.child(wall)));
        EXPECT_EQ(posts, c.posts) << c.what;
    }
    // The two ends come first, then the posts between, so the list isn't sorted. The inner ones
    // stand 1.24 to either side of the middle at 5.
    EXPECT_THAT(RoomWalls::side_wall_posts(10), ElementsAre(0, 10, testing::FloatEq(3.76f), testing::FloatEq(6.24f)));
}

// A door or a window is more to draw.
TEST(RoomWalls, HaveDoorsWherePeopleComeInAndWindowsElsewhere) {
    // Counts the corners of a wall's canvas. The style is a copy, so its height can be changed for
    // one call, and the room is gone again when the number is returned.
    const auto corners = [](const AreaGrid& grid, const char* wall, float height = 5.2f) {
        EnclosureStyle style = Enclosures::style_of("player-home");
        style.room_height = height;
        const RoomWalls room(style, grid);
        return room.child(wall)->child<MeshNode>("canvas")->mesh()->surfaces().front().corner_count();
    };
    const AreaGrid closed = grid_with(16, 10, {}), north = grid_with(16, 10, {{8, 0}}),
                   corner = grid_with(16, 10, {{0, 0}});
    EXPECT_GT(corners(north, "wall-north"), corners(closed, "wall-north"));
    EXPECT_EQ(corners(north, "wall-south"), corners(closed, "wall-south"));
    // One door in the corner works on both walls: the north wall gains an opening, and the west
    // wall gives up its window.
    EXPECT_GT(corners(corner, "wall-north"), corners(closed, "wall-north"));
    EXPECT_LT(corners(corner, "wall-west"), corners(closed, "wall-west")) << "the window makes room for the door";
    // At a height of 1.5 the closed wall is plain, so here the one with the door has more corners.
    EXPECT_LT(corners(closed, "wall-west", 1.5f), corners(grid_with(16, 10, {{0, 5}}), "wall-west", 1.5f))
        << "a low wall has no window, but a door";
}

// They lean into the room, so each is the shorter, the farther it reaches.
TEST(RoomWalls, MeetInTheCorners) {
    for (const char* kind : {"bazaar-tent", "workshop-hut", "player-home"}) {
        const EnclosureStyle style = Enclosures::style_of(kind);
        const RoomWalls room(style, grid_with(12, 12, {}));
        const auto mesh = room.child("wall-north")->child<MeshNode>("canvas")->mesh();
        float farthest = 0;
        for (const glm::vec3& at : mesh->surfaces().front().positions) {
            // Only what lies above the room's height is looked at; the upright part below may
            // touch the neighbours.
            if (at.y < style.room_height + 0.1f) continue;
            // Cells are centred on whole numbers, so a room of 12 runs from -0.5 to 11.5. A point
            // that reaches 2 into the room must keep more than 1.95 from both side walls, so its x
            // lies between 1.45 and 9.55.
            const float reach = at.z + 0.5f;
            farthest = std::max(farthest, reach);
            EXPECT_GT(std::min(at.x + 0.5f, 11.5f - at.x), reach - 0.05f) << kind << ": it runs through its neighbour";
        }
        // Without this the test would pass if the loop had skipped every point.
        EXPECT_GT(farthest, 1) << kind;
    }
}

TEST(RoomWalls, AreOutOfTheWayOfTheCamera) {
    // One room goes through all the cases, so walls must also come back: after the south wall
    // alone, the west one alone has to be hidden.
    RoomWalls room(Enclosures::style_of("bazaar-tent"), grid_with(12, 12, {}));
    const struct {
        glm::vec3 eye;
        const char* hidden;
    } cases[] = {
        {{5.5f, 1, 5.5f}, ""},
        {{5.5f, 10, 18.5f}, "wall-south"},
        {{-7.5f, 10, 5.5f}, "wall-west"},
        {{-7.5f, 10, 18.5f}, "wall-south wall-west"},
        {{5.5f, 9, 11.2f}, "wall-south"},  // below its roof edge, from above
        {{5.5f, 9, 9}, ""},
        {{5.5f, 1, 11.35f}, "wall-south"},  // at its foot
    };
    for (const auto& c : cases) {
        room.look_from(c.eye);
        std::vector<std::string> hidden;
        // The names come in the order of the room's children, which is why the table has south
        // before west.
        for (const auto& wall : room.children())
            if (!wall->visible()) hidden.push_back(wall->name());
        EXPECT_EQ(Text::join(hidden, " "), c.hidden) << c.eye.x << ' ' << c.eye.y << ' ' << c.eye.z;
    }
}

TEST(Room, TakesTheColoursOfWhoeverLivesThere) {
    const auto grid = std::make_shared<AreaGrid>(grid_with(16, 10, {}));
    Room room(grid, "player-home", std::nullopt);
    constexpr Colour BLUE{0.1f, 0.2f, 0.9f};
    // Blue is what has more than three times as much blue as red, as BLUE has with 0.9 against
    // 0.1. The wall is looked up again at each call, since recolour may have put another in its
    // place.
    const auto has_blue = [&] {
        const auto& colours =
            room.child("Room")->child("wall-north")->child<MeshNode>("canvas")->mesh()->surfaces().front().colours;
        return std::any_of(colours.begin(), colours.end(), [](const Colour& one) { return one.b > 3 * one.r; });
    };
    // Colours that come before build are kept for it, and no room is made just to wear them.
    room.recolour(WornColours{BLUE, BLUE});
    EXPECT_FALSE(room.child("Room")) << "it isn't built yet";
    room.build();
    EXPECT_TRUE(has_blue());
    room.recolour(std::nullopt);
    EXPECT_FALSE(has_blue());
    // child finds a single node of a name, so only counting shows whether a recolour left the old
    // room standing beside the new.
    const auto is_room = [](const auto& child) { return child->name() == "Room"; };
    EXPECT_EQ(std::count_if(room.children().begin(), room.children().end(), is_room), 1);
}

TEST(Enclosures, ReadWhatTheKindTells) {
    EXPECT_TRUE(Enclosures::is_room_kind("bazaar-tent"));
    EXPECT_FALSE(Enclosures::is_room_kind("boulder"));
    // A kind that is no room still gets a style, the plain one, so callers need not ask
    // is_room_kind first.
    const EnclosureStyle plain = Enclosures::style_of("boulder");
    EXPECT_FALSE(plain.planks);
    EXPECT_EQ(plain.canvas, hex("b8322b"));
}

TEST(Enclosures, StandAsTentsAndHuts) {
    const auto tent = Enclosures::build_object("bazaar-tent"), hut = Enclosures::build_object("workshop-hut");
    EXPECT_EQ(tent->children().size(), 3u);
    EXPECT_EQ(hut->children().size(), 2u);
    // Only the canvas is measured, so other children don't add to the height.
    const auto top = [](const Node& of) { return of.child<MeshNode>("canvas")->mesh()->bounds().high.y; };
    EXPECT_NEAR(top(*hut), 3.23, 0.05);
    EXPECT_LT(top(*hut), top(*tent));
}

}  // namespace
