#include <gmock/gmock.h>

#include <filesystem>

#include "client/ground/floor_cache.h"
#include "client/ground/packed_cells.h"
#include "core/files.h"
#include "own_folder.h"

using testing::ElementsAre;

namespace {

class FloorCacheTest : public testing::Test {
protected:
    void SetUp() override {
        PlayerFiles::set_root(_folder);
        for (std::size_t i = 0; i < _ground.size(); i += 5) _ground[i] = i % 2 ? 19 : 52;
    }
    void TearDown() override { std::filesystem::remove_all(_folder); }

    bool ready() {
        for (int i = 0; i < 5000 && !cache.poll(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return cache.poll();
    }
    AreaGrid grid() const {
        AreaGrid grid(12, 9);
        grid.apply_ground(_ground);
        return grid;
    }
    std::string digest() const { return FloorCache::digest_of(12, 9, 1, _ground); }
    std::string file() const { return cache.store_dir + "/" + PlayerFiles::list(cache.store_dir).at(0).name; }

    const std::string _folder = own_folder("floor-cache");
    std::vector<int> _ground = std::vector<int>(108, 2);
    FloorCache cache;
};

}  // namespace

TEST(FloorDigest, IsTheRealmsNameForAGround) { EXPECT_EQ(FloorCache::digest_of(2, 1, 1, {2, 16}), "8da8d41cb03e107a"); }

TEST_F(FloorCacheTest, HandsOverExactlyTheGroundThatItMade) {
    cache.prepare("a", 12, 9, 1, _ground);
    EXPECT_TRUE(cache.building(grid()));
    cache.prepare("a", 3, 3, 1, std::vector<int>(9, 2));
    ASSERT_TRUE(ready());
    const auto floor = cache.mesh_for(grid());
    ASSERT_TRUE(floor);
    EXPECT_EQ(floor->surfaces()[0].positions, GroundMesh::floor_work(grid()).arrays.positions);
    EXPECT_EQ(cache.cells_for(grid()).cells, GroundMesh::pack_cells(grid()));

    AreaGrid other = grid();
    other.set_ground({3, 3}, 57);
    EXPECT_FALSE(cache.mesh_for(other));
    EXPECT_FALSE(cache.take_grid(9, 12, 1, _ground));
    const auto taken = cache.take_grid(12, 9, 1, _ground);
    ASSERT_TRUE(taken);
    EXPECT_EQ(taken->levels, grid().levels);
    EXPECT_FALSE(cache.take_grid(12, 9, 1, _ground)) << "once";
}

TEST_F(FloorCacheTest, TakesNothingThatDoesNotFit) {
    cache.prepare("", 12, 9, 1, _ground);
    cache.prepare("short", 12, 10, 1, _ground);
    cache.prepare("unknown", 12, 9, 1, {});
    cache.threads_override = false;
    cache.prepare("no threads", 12, 9, 1, _ground);
    EXPECT_FALSE(cache.poll());
}

TEST_F(FloorCacheTest, FindsItsFloorsAgain) {
    cache.prepare(digest(), 12, 9, 1, _ground);
    ASSERT_TRUE(ready());
    EXPECT_THAT(cache.held_digests(), ElementsAre(digest()));
    const Surface made = cache.mesh_for(grid())->surfaces()[0];
    cache.clear();
    EXPECT_FALSE(cache.poll());
    cache.prepare(digest(), 12, 9, 1, {});
    ASSERT_TRUE(ready());
    EXPECT_EQ(cache.mesh_for(grid())->surfaces()[0].indices, made.indices);
}

// The realm would go on leaving out its ground.
TEST_F(FloorCacheTest, AFloorThatIsNotWhatItsNameSaysGoes) {
    cache.prepare(digest(), 12, 9, 1, _ground);
    ASSERT_TRUE(ready());
    const std::string path = file(), whole = PlayerFiles::read(path).content;
    const auto expect_gone = [&](const std::string& name, const std::string& content, int height, const char* what) {
        const std::string place = std::string(path).replace(path.find(digest()), digest().size(), name);
        PlayerFiles::write(place, content);
        cache.clear();
        cache.prepare(name, 12, height, 1, {});
        EXPECT_FALSE(cache.poll()) << what;
        EXPECT_THAT(cache.held_digests(), ElementsAre()) << what;
        PlayerFiles::write("floors/x.floor", "");
    };
    expect_gone(digest(), whole, 10, "of another size");
    expect_gone(digest(), whole.substr(0, whole.size() / 2), 9, "cut off");
    expect_gone(digest(), "floor", 9, "of another sort");
    expect_gone(digest(), "", 9, "empty");
    expect_gone("0123456789abcdef", whole, 9, "of another ground");
    for (std::size_t at = 0; at < whole.size(); at += whole.size() / 20) {
        std::string damaged = whole;
        damaged[at] = static_cast<char>(damaged[at] ^ 4);
        expect_gone(digest(), damaged, 9, "damaged");
    }
}

TEST_F(FloorCacheTest, KeepsTheNewestFloorsOfThisBuild) {
    PlayerFiles::write("floors/old-12345678.floor", "of another build");
    PlayerFiles::write("floors/note.txt", "of somebody else");
    const auto floor = std::make_shared<Mesh>();
    for (const char* digest : {"a", "b", "c", "d", "e", "f", "g"}) {
        cache.store(grid(), floor, digest);
        for (const auto& file : std::filesystem::directory_iterator(_folder + "/floors"))
            last_write_time(file, file.last_write_time() - std::chrono::seconds(1));
    }
    EXPECT_THAT(cache.held_digests(), ElementsAre("g", "f", "e", "d", "c", "b"));
    EXPECT_EQ(PlayerFiles::list("floors").size(), 7u);
}
