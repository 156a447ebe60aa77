// Pictures of the ground, judged by their pixels.
#include "client/ground/area_view.h"
#include "client/ground/ground_atlas.h"
#include "client/ground/ground_chunks.h"
#include "engine/render/studio.h"
#include "rules/grids.h"
#include "rules/world/ground_types.h"

namespace {

struct GroundStudio : Studio {
    explicit GroundStudio(const glm::vec3& moved_by = glm::vec3(0)) : moved(moved_by) {
        AreaView::threads_override = false;
        view().surroundings.ambient_strength = 1;
        camera.height = 12;
        camera.set_position(glm::vec3(5, 20, 12) + moved);
        camera.look_at(glm::vec3(5, 0, 5) + moved);
    }
    ~GroundStudio() { AreaView::threads_override.reset(); }

    AreaView& show(const AreaGrid& grid, bool live = false) {
        AreaView& area = scene.root().make<AreaView>();
        area.set_position(moved);
        area.ground_live = live;
        area.build(std::make_shared<AreaGrid>(grid));
        return area;
    }
    glm::vec3 moved;
};

// A large picture of a ground over magenta, without smoothed edges: `height` cells of it, seen from `way`.
Picture over_magenta(const AreaGrid& grid, const glm::vec3& at, const glm::vec3& way, float height) {
    GroundStudio studio;
    View& world = studio.scene.root().make<View>("world", 480, 480);
    world.samples = 0;
    world.surroundings.colour = {1, 0, 1, 1};
    world.surroundings.ambient_strength = 1;
    world.make<AreaView>().build(std::make_shared<AreaGrid>(grid));
    Camera& camera = world.make<Camera>();
    camera.lens = Camera::Lens::ORTHOGRAPHIC;
    camera.height = height;
    camera.set_position(at + way * 30.0f);
    camera.look_at(at);
    studio.scene.frame(0);
    return world.read();
}

// Of what can be reached from the picture's border without leaving that colour, nothing; else how many pixels have it.
int enclosed(const Picture& picture, const Colour& colour) {
    const int width = picture.width(), height = picture.height();
    const auto has = [&](int x, int y) { return picture.colour(x, y) == colour; };
    std::vector<bool> outside(static_cast<std::size_t>(width * height));
    std::vector<glm::ivec2> next;
    const auto reach = [&](int x, int y) {
        if (x < 0 || y < 0 || x >= width || y >= height || !has(x, y)) return;
        if (const auto at = static_cast<std::size_t>(y * width + x); !outside[at])
            outside[at] = true, next.emplace_back(x, y);
    };
    for (int i = 0; i < width; ++i) reach(i, 0), reach(i, height - 1), reach(0, i), reach(width - 1, i);
    while (!next.empty()) {
        const glm::ivec2 at = next.back();
        next.pop_back();
        for (int y = -1; y <= 1; ++y)
            for (int x = -1; x <= 1; ++x) reach(at.x + x, at.y + y);
    }
    int count = 0;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) count += has(x, y) && !outside[static_cast<std::size_t>(y * width + x)];
    return count;
}

// How far apart two pictures are, all in all.
void expect_alike(const Picture& a, const Picture& b, const char* what, double most = 0.25) {
    ASSERT_EQ(a.bytes().size(), b.bytes().size());
    double sum = 0;
    for (std::size_t i = 0; i < a.bytes().size(); ++i) sum += std::abs(a.bytes()[i] - b.bytes()[i]);
    EXPECT_LT(sum / static_cast<double>(a.bytes().size()), most) << what;
}

const AreaGrid& island() {
    static const AreaGrid grid = grid_of({"..ww..o...", ".~~ww.....", ".~~w..^^^.", "......^^^.", "..+++.^^^.",
                                          "./+++.....", "..+++..BB.", "s.....lBB.", "ss....ll..", "mm........"});
    return grid;
}

}  // namespace

TEST(GroundPictures, EveryFloorOfAGroundLooksTheSame) {
    Picture wanted;
    {
        GroundStudio elsewhere({64, 0, -32});
        elsewhere.show(island());
        wanted = elsewhere.shoot();
    }
    GroundStudio studio;
    AreaView& whole = studio.show(island());
    expect_alike(studio.shoot(), wanted, "moved away");
    ASSERT_GT(wanted.drawn().width, 50);

    // As an island or the cache has it: places and triangles alone.
    Surface bare;
    bare.positions = whole.floor_mesh()->surfaces()[0].positions;
    bare.indices = whole.floor_mesh()->surfaces()[0].indices;
    whole.paint().put_on(*whole.child<MeshNode>("ground"), Mesh::make(std::move(bare)));
    expect_alike(studio.shoot(), wanted, "bare");
    whole.free_now();

    studio.show(island(), true);
    expect_alike(studio.shoot(), wanted, "in chunks");
}

// A device that turns out to be slow is painted for anew, while the player stands there.
TEST(GroundPictures, WeakDevicesSeeMuchTheSame) {
    for (const bool live : {false, true}) {
        GroundStudio studio;
        AreaView& area = studio.show(island(), live);
        const Picture wanted = studio.shoot();
        const auto* const chunks = area.child<GroundChunks>("ground");
        const Handle<MeshNode> floor = live ? *chunks->floor_of({0, 0}) : *area.child<MeshNode>("ground");
        GroundLook::simple = true;
        area.repaint();
        const Picture simple = studio.shoot();
        EXPECT_NE(simple, wanted);
        expect_alike(simple, wanted, "simple", 5);
        GroundLook::simple = false;
        area.repaint();
        expect_alike(studio.shoot(), wanted, "as before");
        EXPECT_TRUE(floor) << "nothing is built anew";
    }
}

TEST(GroundPictures, NoSkyShinesThroughTheGround) {
    const AreaGrid grid = grid_of({"..ww......", ".~~ww.....", ".~~w..^^^.", "......^^^.", "..+++.^^^.",  //
                                   "./+++.....", "..+++..BB.", "s.....lBB.", "ss....ll..", "mm--......"});
    for (const glm::vec3& way : {glm::vec3(0, .9f, .44f), {.43f, .8f, .42f}, {-.37f, .85f, -.37f}, {.13f, .97f, -.2f}})
        EXPECT_EQ(enclosed(over_magenta(grid, {4.5f, 0, 4.5f}, way, 15), {1, 0, 1, 1}), 0) << way.x << ' ' << way.z;
}

// Where two sides of a rock meet, no noise decides from which it is painted.
TEST(GroundPictures, RockDoesNotSpeckle) {
    const AreaGrid grid = grid_of({".....", ".BBB.", ".BBB.", ".BBB.", "....."});
    for (const glm::vec3& way : {glm::vec3(.71f, .6f, .36f), {-.4f, .5f, -.77f}}) {
        const glm::vec3 corner(way.x > 0 ? 3.2f : .8f, .5f, way.z > 0 ? 3.2f : .8f);
        const Picture rock = over_magenta(grid, corner, way, 1.6f);
        const auto apart = [&](int x, int y, int to_x, int to_y) {
            const Colour a = rock.colour(x, y), b = rock.colour(to_x, to_y);
            return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b);
        };
        int lonely = 0;
        for (int y = 1; y < rock.height() - 1; ++y)
            for (int x = 1; x < rock.width() - 1; ++x)
                lonely += std::min({apart(x, y, x - 1, y), apart(x, y, x + 1, y), apart(x, y, x, y - 1),
                                    apart(x, y, x, y + 1)}) > 0.12f;
        EXPECT_EQ(lonely, 0) << way.x << ' ' << way.z;
    }
}

// Where a path runs aslant, its cells lose their corners, and so do those of the meadow.
TEST(GroundPictures, PathsDoNotRunInSteps) {
    AreaGrid grid(12, 12);
    for (int y = 0; y < 12; ++y)
        for (int x = 0; x <= y; ++x) grid.set_ground({x, y}, 12);
    const Picture picture = over_magenta(grid, {5.5f, 0, 5.5f}, {0, 1, .001f}, 6);
    const auto is_path = [&](float x, float y) {
        const Colour colour = picture.colour(std::lround(240 + (x - 5.5f) * 80), std::lround(240 + (y - 5.5f) * 80));
        return colour.r > colour.g;
    };
    for (int i = 3; i < 8; ++i) {
        const auto middle = static_cast<float>(i);
        EXPECT_TRUE(is_path(middle, middle) && !is_path(middle + 1, middle)) << i;
        EXPECT_FALSE(is_path(middle + .45f, middle - .45f)) << i;
        EXPECT_TRUE(is_path(middle + .55f, middle + .45f)) << i;
    }
}

// Where three grounds meet, each edge runs on from cell to cell.
TEST(GroundPictures, NoGroundIsCutAlongTheBorderOfACell) {
    constexpr int CELL = 80;  // so many pixels has one
    AreaGrid grid(12, 12);
    for (int y = 0; y < 12; ++y)
        for (int x = 0; x < 12; ++x) grid.set_ground({x, y}, y / 2 % 2 == 1 ? 2 : x / 2 % 2 == 1 ? 12 : 3);
    const Picture picture = over_magenta(grid, {5.5f, 0, 5.5f}, {0, 1, .001f}, 6);
    int longest = 0;
    for (int border = CELL; border < picture.height(); border += CELL)
        for (const bool across : {false, true})
            for (int i = 0, cut = 0; i < picture.width(); ++i) {
                const Colour a = across ? picture.colour(border - 2, i) : picture.colour(i, border - 2),
                             b = across ? picture.colour(border + 1, i) : picture.colour(i, border + 1);
                cut = std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 0.3f ? cut + 1 : 0;
                longest = std::max(longest, cut);
            }
    EXPECT_LT(longest, CELL / 4);
}

// A shore looks like the meadow that it lies in, not like the rock that rises beside it.
TEST(GroundPictures, RockStaysOutOfTheBanksAroundIt) {
    AreaGrid grid(9, 9);
    for (int y = 0; y < 9; ++y)
        for (int x = 0; x < 9; ++x) grid.set_ground({x, y}, x < 4 && y < 5 ? 52 : y < 4 && x == 4 ? 52 : 2);
    grid.set_ground({4, 4}, 19);
    const Picture picture = over_magenta(grid, {4, 0, 4}, {0, 1, .001f}, 2);
    for (const float x : {-.4f, 0.f, .4f}) {
        const Colour bank = picture.colour(std::lround(240 + x * 240), std::lround(240 - .47f * 240));
        EXPECT_GT(bank.g, 1.3f * bank.r) << x;
    }
}

// An island comes out of the haze with all that pours over its rim.
TEST(GroundPictures, FallsFadeWithTheirIsland) {
    GroundStudio studio;
    AreaGrid grid(10, 10);
    for (int x = 2; x < 8; ++x) grid.set_ground({x, 9}, 30);
    AreaView& area = studio.show(grid);
    auto& rim = *area.child<MeshNode>("rim");
    rim.tint.a = 0;
    const Picture unseen = studio.shoot();
    rim.set_visible(false);
    expect_alike(unseen, studio.shoot(), "without its rim");
}

TEST(GroundPictures, EachGroundHasItsOwnTile) {
    GroundStudio studio;
    studio.camera.set_position({5, 20, 5});
    studio.camera.look_at({5, 0, 5}, {0, 0, -1});
    const auto mean = [](const Picture& picture) {
        const Colour colour = picture.resized(1, 1).colour(0, 0);
        return glm::vec3(colour.r, colour.g, colour.b);
    };
    const std::vector<int> grounds = {2, 12, 37, 24, 41, 57};
    std::vector<glm::vec3> tiles, shown;
    for (const int kw : grounds) {
        tiles.push_back(mean(GroundAtlas::atlas()->picture().part({GroundTypes::type_index(kw) * GroundAtlas::TILE,
                                                                   GroundTypes::variant_index(kw) * GroundAtlas::TILE,
                                                                   GroundAtlas::TILE, GroundAtlas::TILE})));
        AreaGrid grid(11, 11);
        grid.apply_ground(std::vector<int>(121, kw));
        AreaView& area = studio.show(grid);
        shown.push_back(mean(studio.shoot().part({16, 16, 32, 32})));
        area.free_now();
    }
    for (std::size_t i = 0; i < grounds.size(); ++i) {
        const auto nearest = std::min_element(tiles.begin(), tiles.end(), [&](const glm::vec3& a, const glm::vec3& b) {
            return glm::distance(a, shown[i]) < glm::distance(b, shown[i]);
        });
        EXPECT_EQ(nearest - tiles.begin(), static_cast<std::ptrdiff_t>(i)) << "ground " << grounds[i];
    }
}

TEST(GroundPictures, WaterMovesUntilItIsToldToStand) {
    GroundStudio studio;
    AreaGrid grid(10, 10);
    for (int y = 0; y < 10; ++y)
        for (int x = 0; x < 10; ++x) grid.set_ground({x, y}, 7);
    AreaView& area = studio.show(grid);
    auto& island = studio.view().make<MeshNode>();  // in its world, and in half of the picture
    island.set_position({5, 0.1f, 0});
    GroundLook::FloorPaint(10, 10, area.pictures()).put_on(island, area.floor_mesh());
    const auto later = [&] {
        studio.scene.frame(1);
        return studio.view().read();
    };
    const Picture before = later();
    EXPECT_NE(later(), before);
    area.set_ground_animation(false);
    const Picture still = later();
    EXPECT_EQ(later().part({16, 16, 32, 20}), still.part({16, 16, 32, 20}));
    area.set_ground_animation(true);
}

TEST(GroundPictures, NightLeavesLavaAlone) {
    GroundStudio studio;
    AreaGrid grid(10, 10);
    for (int y = 0; y < 10; ++y)
        for (int x = 5; x < 10; ++x) grid.set_ground({x, y}, 30);
    studio.show(grid);
    const auto night = PlainMaterial::unlit({0, 0, 0}, Blending::MULTIPLY);
    night->priority = -100;
    night->depth_test = DepthTest::OFF;
    night->stencil = {Stencil::NOT_WHERE};
    MeshNode& curtain = studio.camera.make<MeshNode>(Shapes::quad({20, 20}), night);
    curtain.set_position({0, 0, -1});
    studio.shoot();
    EXPECT_EQ(studio.picture.colour(20, 32).g, 0) << "grass";
    EXPECT_GT(studio.picture.part({40, 24, 12, 12}).resized(1, 1).colour(0, 0).r, 0.4f) << "lava";
}
