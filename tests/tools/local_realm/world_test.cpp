/*
 * Checks that a world is refused when an entry or a door does not give its cells as pairs of
 * numbers. One small area is written once, and the world file is written anew for each try, so the
 * first try, which must open, shows that the later refusals come from the changed part alone.
 */
#include "local_realm/world.h"

#include <gtest/gtest.h>

#include "core/files.h"
#include "own_folder.h"

TEST(World, OpensOnlyWithACellForEachEntryAndDoor) {
    const std::string folder = own_folder("world");
    std::filesystem::create_directories(folder + "/areas");
    const auto opens = [&](const std::string& entry, const std::string& door) {
        NativeFiles::write(folder + "/quillhaven.world.json",
                           R"({"start": "glade", "areas": [{"slug": "glade", "entry": )" + entry +
                               R"(}], "portals": [{"fromAreaSlug": "glade", "toAreaSlug": "glade", )" + door + "}]}");
        return World::read(folder).has_value();
    };
    // Two cells side by side, so [0, 0] and [1, 0] both lie within the area.
    NativeFiles::write(folder + "/areas/glade.ground.json", R"({"width": 2, "height": 1, "rows": ["2 2"]})");
    NativeFiles::write(folder + "/areas/glade.placed.json", "{}");

    EXPECT_TRUE(opens("[0, 0]", R"("fromCell": [0, 0], "toCell": [1, 0])"));
    EXPECT_FALSE(opens(R"({"x": 0, "y": 0})", R"("fromCell": [0, 0], "toCell": [1, 0])"));
    EXPECT_FALSE(opens("[0, 0]", R"("fromCell": {"x": 0, "y": 0}, "toCell": [1, 0])"));
    EXPECT_FALSE(opens("[0, 0]", R"("fromCell": [0, 0])"));
    std::filesystem::remove_all(folder);
}
