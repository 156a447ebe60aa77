/*
 * Checks file access on a real folder: the player's files, which can be changed, and the game's
 * files, which packs can cover. The fixture points both static roots at neighbouring folders and
 * puts a file named secret beside them, so that a path climbing out of either root would reach
 * something real. The tests then go through writing and moving, the kinds of failure, refused
 * paths, and packs both sound and broken.
 */
#include "core/files.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>

#include "core/clock.h"
#include "own_folder.h"

namespace {

namespace fs = std::filesystem;

class Files : public testing::Test {
protected:
    // The player folder is not made here, so the first write through PlayerFiles has to create it.
    // NativeFiles takes full paths and is bound to neither root.
    Files() : folder(own_folder("files")) {
        fs::create_directories(folder / "assets/ui");
        GameFiles::set_root(folder / "assets");
        PlayerFiles::set_root(folder / "player");
        NativeFiles::write(folder / "assets/ui/kinds.json", "delivered");
        NativeFiles::write(folder / "secret", "nobody's business");
    }
    ~Files() override { fs::remove_all(folder); }

    const fs::path folder;
};

}  // namespace

TEST_F(Files, PlayersFilesAreWrittenWholeAndForTheOwnerAlone) {
    EXPECT_TRUE(PlayerFiles::write("realms/north/session.json", "a longer first text"));
    // The second text is shorter, so a write over the old bytes without cutting them off would
    // leave a tail.
    EXPECT_TRUE(PlayerFiles::write("realms/north/session.json", "short"));
    EXPECT_EQ(PlayerFiles::read("realms/north/session.json").content, "short");

    struct stat about{};
    ASSERT_EQ(::stat(PlayerFiles::native_path("realms/north/session.json").c_str(), &about), 0);
    // The mask keeps the nine permission bits: the owner may read and write the file, and group
    // and others get nothing. Folders made on the way need 0700, as they can't be entered without
    // the execute bit.
    EXPECT_EQ(about.st_mode & 0777, 0600u);
    ASSERT_EQ(::stat(PlayerFiles::native_path("realms").c_str(), &about), 0);
    EXPECT_EQ(about.st_mode & 0777, 0700u);

    // Both writes must fail without leaving a trace, which the count of entries below would show.
    EXPECT_FALSE(PlayerFiles::write("realms/north", "a folder stands there"));
    EXPECT_FALSE(PlayerFiles::write("realms/north/session.json/below", "a file stands there"));
    const auto entries = PlayerFiles::list("realms/north");
    ASSERT_EQ(entries.size(), 1u);  // and nothing half written beside it
    EXPECT_EQ(entries[0].name, "session.json");
    EXPECT_EQ(entries[0].size, 5);
    EXPECT_FALSE(entries[0].is_folder);
    EXPECT_NEAR(static_cast<double>(entries[0].changed_ms), static_cast<double>(Clock::wall_ms()), 10'000);
    EXPECT_TRUE(PlayerFiles::list("realms")[0].is_folder);

    EXPECT_TRUE(PlayerFiles::write("grown", "whole"));
    EXPECT_TRUE(PlayerFiles::move("grown", "realms/north/session.json"));
    // The first move took "grown" away, so this one has no source; it must fail and leave the
    // target as it is.
    EXPECT_FALSE(PlayerFiles::move("grown", "realms/north/session.json"));
    EXPECT_EQ(PlayerFiles::read("realms/north/session.json").content, "whole");
    EXPECT_EQ(PlayerFiles::size_of("realms/north/session.json"), 5);
    EXPECT_EQ(PlayerFiles::size_of("realms/north"), -1);

    EXPECT_TRUE(PlayerFiles::remove("realms/north/session.json"));
    EXPECT_FALSE(PlayerFiles::remove("realms/north/session.json"));
    EXPECT_FALSE(PlayerFiles::exists("realms/north/session.json"));
}

TEST_F(Files, AbsentIsNotUnreadable) {
    using PlayerFiles::Failure;
    // An empty file and a failed read may both come with empty content, so failure is what tells
    // them apart.
    PlayerFiles::write("folder/file", "");
    EXPECT_EQ(PlayerFiles::read("folder/file").failure, Failure::NONE);
    EXPECT_EQ(PlayerFiles::read("folder/other").failure, Failure::ABSENT);
    EXPECT_EQ(PlayerFiles::read("none/other").failure, Failure::ABSENT);
    EXPECT_EQ(PlayerFiles::read("folder").failure, Failure::UNREADABLE);
    EXPECT_TRUE(PlayerFiles::list("none").empty());
}

TEST_F(Files, NoPathLeavesItsFolder) {
    EXPECT_FALSE(PlayerFiles::move("../secret", "mine"));
    // The length 3 keeps the zero byte in the last path; system calls would stop there and act on
    // "a" instead.
    const std::string cases[] = {"../secret", "a/../../secret", "/etc/passwd", "..", std::string("a\0b", 3)};
    for (const std::string& path : cases) {
        EXPECT_FALSE(PlayerFiles::read(path)) << path;
        EXPECT_FALSE(PlayerFiles::write(path, "")) << path;
        EXPECT_FALSE(PlayerFiles::remove(path)) << path;
        EXPECT_FALSE(GameFiles::exists(path)) << path;
        EXPECT_FALSE(GameFiles::read(path)) << path;
    }
    EXPECT_TRUE(fs::exists(folder / "secret"));
    // Two leading dots are harmless in a longer name, so the check must compare whole parts of the
    // path, not beginnings.
    EXPECT_TRUE(PlayerFiles::write("..named", "no way out"));
}

TEST_F(Files, PacksStandBeforeTheGamesFiles) {
    EXPECT_EQ(GameFiles::read("client/ui/kinds.json"), "delivered");
    EXPECT_FALSE(GameFiles::exists("bodies/oba.glb"));
    EXPECT_FALSE(GameFiles::exists("ui"));

    const std::string pack = folder / "characters.pack";
    ASSERT_TRUE(GameFiles::write_pack(
        pack, {{"ui/kinds.json", "newer"}, {"bodies/oba.glb", std::string("\0\n\xff", 3)}, {"empty", ""}}));
    // The pack also holds "ui/kinds.json" and "empty", which lie outside "bodies/". One such entry
    // refuses the whole pack, and none of it may be laid over.
    EXPECT_FALSE(GameFiles::lay_over(pack, "bodies/"));  // which is not all that it holds
    EXPECT_EQ(GameFiles::read("client/ui/kinds.json"), "delivered");
    ASSERT_TRUE(GameFiles::lay_over(pack));
    fs::remove(pack);  // it stays in use
    EXPECT_EQ(GameFiles::read("client/ui/kinds.json"), "newer");
    EXPECT_EQ(GameFiles::read("bodies/oba.glb"), std::string("\0\n\xff", 3));
    // An entry of no bytes is found and empty, which differs from an absent one.
    EXPECT_EQ(GameFiles::read("empty"), "");

    std::vector<std::string> answers;
    // Answers arrive through poll(), in the order asked for, so the loop below has to call it
    // until all three are there. The missing file answers too, with no value; otherwise that loop
    // would not end.
    for (const char* path : {"bodies/oba.glb", "ui/none", "ui/kinds.json"})
        GameFiles::load(path, [&](auto content) { answers.push_back(content.value_or("nothing")); });
    while (answers.size() < 3) GameFiles::poll();
    EXPECT_EQ(answers, (std::vector<std::string>{std::string("\0\n\xff", 3), "nothing", "newer"}));
}

TEST_F(Files, BrokenPacksAreRefused) {
    const std::string pack = folder / "broken.pack";
    // A pack opens with its name, version 1 and the byte length of a JSON index, then a line
    // break, the index and the contents. Here the header is cut short, of another version, or
    // gives a length that is negative, too large for an integer or beyond the end of the file. In
    // the last two cases at + size would overflow 64 bits, so a plain sum could pass a bounds
    // check.
    const std::string cases[] = {
        "",
        "QUILLPACK 1 ",
        "QUILLPACK 2 2\n{}",
        "QUILLPACK 1 -1\n{}",
        "QUILLPACK 1 99999999999999999999\n{}",
        "QUILLPACK 1 50\n{}",
        "QUILLPACK 1 2\n[]",
        "QUILLPACK 1 27\n{\"broken\":{\"at\":0,\"size\":2}}x",
        "QUILLPACK 1 28\n{\"broken\":{\"at\":-1,\"size\":1}}x",
        "QUILLPACK 1 46\n{\"broken\":{\"at\":9223372036854775807,\"size\":1}}x",
        "QUILLPACK 1 46\n{\"broken\":{\"at\":1,\"size\":9223372036854775807}}x",
    };
    for (const std::string& content : cases) {
        NativeFiles::write(pack, content);
        EXPECT_FALSE(GameFiles::lay_over(pack)) << content;
    }
    EXPECT_FALSE(GameFiles::lay_over(folder / "none"));
    EXPECT_FALSE(GameFiles::exists("broken"));
}
