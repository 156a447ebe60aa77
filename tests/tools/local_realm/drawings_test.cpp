// What the drawings of the world say is checked before it becomes content.
#include <gtest/gtest.h>

#include <filesystem>

#include "core/files.h"
#include "own_folder.h"
#include "program.h"

namespace {

// The maker of the world, in a folder of its own.
class Drawings : public testing::Test {
protected:
    // Lays out a small copy of the tree the maker works in. The script and the people file are
    // copied, so a run writes beside the copies. The assets are only linked, by an absolute path,
    // because a relative link would be looked up from the folder that holds it and not from the
    // working directory.
    Drawings() {
        std::filesystem::create_directories(folder / "tools/world");
        std::filesystem::copy("tools/make_world.py", folder / "tools");
        std::filesystem::create_directory_symlink(std::filesystem::absolute("assets"), folder / "assets");
        std::filesystem::create_directory(folder / "content");
        std::filesystem::copy("content/quillhaven.people.json", folder / "content");
    }
    // Removing the tree takes away the link to the assets but does not follow it, so the real
    // assets stay.
    ~Drawings() override { std::filesystem::remove_all(folder); }

    // The shell takes the first word after its command as $0, here the path of the script. Error
    // output is joined to the normal output so that line() can read a refusal, and exec puts
    // Python in the shell's place, so wait() gets the script's own exit code.
    Program make() const {
        return Program(
            {"/bin/sh", "-c", "exec /usr/bin/python3 \"$0\" 2>&1", (folder / "tools/make_world.py").string()});
    }

    // Set before the constructor's body fills it, and still there when the destructor's body
    // removes the tree.
    const std::filesystem::path folder = own_folder("drawings");
};

}  // namespace

// Who changes one sees the old ground in the game until the world is made anew.
TEST_F(Drawings, AreWhatTheWorldWasMadeFrom) {
    // The constructor has already made the target folder, so the recursive copy puts the drawings
    // straight into it.
    std::filesystem::copy("tools/world", folder / "tools/world", std::filesystem::copy_options::recursive);
    Program maker = make();
    ASSERT_EQ(maker.wait(), 0) << maker.line().value_or("");
    for (const auto& made : std::filesystem::recursive_directory_iterator(folder / "content")) {
        // The path without the test's folder, such as content/areas/glade.ground.json, also names
        // the delivered file when read from the working directory.
        const std::string file = std::filesystem::relative(made, folder).string();
        if (made.is_regular_file())
            EXPECT_TRUE(NativeFiles::read(made.path().string()).content == NativeFiles::read(file).content)
                << file << " is older than its drawing: run tools/make_world.py";
    }
}

TEST_F(Drawings, RefuseAWordThatNobodyKnows) {
    const struct {
        const char *line, *refusal;
    } cases[] = {
        {"u lounge-chiar", "isle.txt:2: there is no kind \"lounge-chiar\""},
        {"1 signpost spellId=firebal", "isle.txt:2: there is no spell \"firebal\""},
        {"2 patch kw=65", "isle.txt:2: there is no element \"65\""},
        {"rules jmup", "isle.txt:2: there is no rule \"jmup\""},
        {"region ring Ring 1,1,2,2 rules=harm,cast:atack", "isle.txt:2: there is no rule \"cast:atack\""},
        {"region ring Ring 1,1,2,2 mode=deul rules=harm", "isle.txt:2: there is no mode \"deul\""},
        {"G door to=isel", "isle.txt:2: there is no area \"isel\""},
        {"G door to=isle look=graet", "isle.txt:2: there is no look \"graet\""},
        {"G door to=isle front=esat:3", "isle.txt:2: there is no way \"esat\""},
        {"1 signpost txet=Hello", "isle.txt:2: there is no key \"txet\""},
        {"1 signpost region=rnig", "isle.txt:2: there is no region \"rnig\""},
        {"K player-home of=pmi", "isle.txt:2: there is no villager \"pmi\""},
        {"insdie isle", "isle.txt:2: there is no line \"insdie\""},
        {"G door look=great", "isle.txt:2: \"door\" has no key \"to\""},
        {"at 3", "isle.txt:2: \"at\" wants more words"},
        {"1 signpost title=\"Hello", "isle.txt:2: a quotation mark is missing"},
        {"name Island", "isle.txt:2: \"name\" is there twice"},
    };
    for (const auto& c : cases) {
        // The name takes the first line and the case the second, which is why the refusals say
        // isle.txt:2. It is also why "name Island" is a second name. The delivered drawings are
        // not copied here, and each case overwrites the one before, so isle.txt is the only
        // drawing.
        NativeFiles::write((folder / "tools/world/isle.txt").string(),
                           std::string("name Isle\n") + c.line + "\n@ entry\n\n.@.\n");
        Program maker = make();
        EXPECT_NE(maker.wait(), 0) << c.line;
        EXPECT_EQ(maker.line(), c.refusal);
    }
}
