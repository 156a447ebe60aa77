// Pictures of the ground, judged by their pixels.
#include "client/ground/area_view.h"
#include "client/ground/ground_atlas.h"
#include "engine/render/studio.h"
#include "rules/grids.h"

namespace {

// A studio whose camera looks down on a grid of ten by ten cells, with its middle at (5, 0, 5).
// Area and camera are shifted by the same amount, so a picture should not depend on where the
// ground lies.
struct GroundStudio : Studio {
    explicit GroundStudio(const glm::vec3& moved_by = glm::vec3(0)) : moved(moved_by) {
        // The override belongs to the class, not to one view. It is set here and taken back in the
        // destructor, so two of these studios must not overlap: the end of one would undo it for
        // the other.
        AreaView::threads_override = false;
        view().surroundings.ambient_strength = 1;
        camera.height = 12;
        camera.set_position(glm::vec3(5, 20, 12) + moved);
        camera.look_at(glm::vec3(5, 0, 5) + moved);
    }
    ~GroundStudio() { AreaView::threads_override.reset(); }

    // Place and ground_live are set before build(), which makes the floor. The grid is copied, and
    // the area stays in the scene until free_now() is called on it.
    AreaView& show(const AreaGrid& grid, bool live = false) {
        AreaView& area = scene.root().make<AreaView>();
        area.set_position(moved);
        area.ground_live = live;
        area.build(std::make_shared<AreaGrid>(grid));
        return area;
    }
    glm::vec3 moved;
};

// How far apart two pictures are, at their worst place and all in all.
void expect_alike(const Picture& a, const Picture& b, const char* what) {
    // A failed assertion leaves this function but not the test that called it. It keeps the loop
    // from reading past the end of the shorter picture.
    ASSERT_EQ(a.bytes().size(), b.bytes().size());
    double sum = 0;
    for (std::size_t i = 0; i < a.bytes().size(); ++i) sum += std::abs(a.bytes()[i] - b.bytes()[i]);
    // The mean difference for each byte decides, so a few pixels at an edge may differ, but a
    // change of the whole picture by one step would fail.
    EXPECT_LT(sum / static_cast<double>(a.bytes().size()), 0.25) << what;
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
        // In a block of its own, so that this studio is gone, and its override with it, before the
        // next one sets it again.
        GroundStudio elsewhere({64, 0, -32});
        elsewhere.show(island());
        wanted = elsewhere.shoot();
    }
    GroundStudio studio;
    AreaView& whole = studio.show(island());
    expect_alike(studio.shoot(), wanted, "moved away");
    // Empty pictures would be alike too, so there has to be something in this one.
    ASSERT_GT(wanted.drawn().width, 50);

    // As an island or the cache has it: places and triangles alone.
    Surface bare;
    // Takes over positions and indices and nothing else: the look has to come out the same without
    // the other vertex data.
    bare.positions = whole.floor_mesh()->surfaces()[0].positions;
    bare.indices = whole.floor_mesh()->surfaces()[0].indices;
    whole.child<MeshNode>("ground")->set_mesh(Mesh::make(std::move(bare)));
    expect_alike(studio.shoot(), wanted, "bare");
    // Taken away first, or the whole floor would still be drawn along with the chunks.
    whole.free_now();

    studio.show(island(), true);
    expect_alike(studio.shoot(), wanted, "in chunks");
}

TEST(GroundPictures, EachGroundHasItsOwnTile) {
    GroundStudio studio;
    studio.camera.set_position({5, 20, 5});
    // The camera looks straight down, so north is given as the upward direction. The usual one
    // would lie along the line of sight and settle nothing.
    studio.camera.look_at({5, 0, 5}, {0, 0, -1});
    // Shrinking to a single pixel leaves the average colour.
    const auto mean = [](const Picture& picture) {
        const Colour colour = picture.resized(1, 1).colour(0, 0);
        return glm::vec3(colour.r, colour.g, colour.b);
    };
    const std::vector<int> grounds = {2, 12, 37, 24, 41, 57};
    std::vector<glm::vec3> tiles, shown;
    for (const int kw : grounds) {
        // In the atlas the type picks the column and the variant the row, each TILE pixels in
        // size.
        tiles.push_back(mean(GroundAtlas::atlas()->picture().part({GroundTypes::type_index(kw) * GroundAtlas::TILE,
                                                                   GroundTypes::variant_index(kw) * GroundAtlas::TILE,
                                                                   GroundAtlas::TILE, GroundAtlas::TILE})));
        AreaGrid grid(11, 11);
        // 121 is 11 times 11, one value for each cell.
        grid.apply_ground(std::vector<int>(121, kw));
        AreaView& area = studio.show(grid);
        shown.push_back(mean(studio.shoot().part({16, 16, 32, 32})));
        area.free_now();
    }
    for (std::size_t i = 0; i < grounds.size(); ++i) {
        // The shown colour needn't equal its tile's. It is enough that no other tile in the list
        // is nearer.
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
    // Lets a second go by and then reads the view, so two calls in a row give pictures one second
    // apart.
    const auto later = [&] {
        studio.scene.frame(1);
        return studio.view().read();
    };
    const Picture before = later();
    EXPECT_NE(later(), before);
    area.set_ground_animation(false);
    // Taken after the animation was stopped, so the two pictures compared both show standing
    // water. The comparison keeps to an inner part of them.
    const Picture still = later();
    EXPECT_EQ(later().part({16, 16, 32, 20}), still.part({16, 16, 32, 20}));
    area.set_ground_animation(true);
}

TEST(GroundPictures, NightLeavesLavaAlone) {
    GroundStudio studio;
    AreaGrid grid(10, 10);
    // Lava fills the eastern half. The western half keeps the ground a new grid starts with.
    for (int y = 0; y < 10; ++y)
        for (int x = 5; x < 10; ++x) grid.set_ground({x, y}, 30);
    studio.show(grid);
    // Multiplying by black turns whatever the curtain covers to 0. The stencil spares the marked
    // pixels, so lava stays bright as long as its ground has marked them.
    const auto night = PlainMaterial::unlit({0, 0, 0}, Blending::MULTIPLY);
    night->priority = -100;
    night->depth_test = DepthTest::OFF;
    night->stencil = {Stencil::NOT_WHERE};
    MeshNode& curtain = studio.camera.make<MeshNode>(Shapes::quad({20, 20}), night);
    // Hung one unit in front of the camera as its child, so it stays before the lens.
    curtain.set_position({0, 0, -1});
    studio.shoot();
    EXPECT_EQ(studio.picture.colour(20, 32).g, 0) << "grass";
    EXPECT_GT(studio.picture.part({40, 24, 12, 12}).resized(1, 1).colour(0, 0).r, 0.4f) << "lava";
}
