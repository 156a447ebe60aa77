// What is kept for a device, and when it counts.
#include "client/session/device_choices.h"

#include <gtest/gtest.h>

#include "client/session/device_text.h"
#include "client/sky/sky_painted.h"
#include "core/files.h"

namespace {

// A value that was told wins whatever the mode: "detailed" beats a stored "simple" even in
// developer mode. The stored one is looked at in developer mode alone, after trimming and lowering
// its case, so " Simple\n" counts as simple. An unknown word such as "fancy" falls back to
// detailed.
TEST(GraphicsTier, CountsAsStoredInDeveloperModeAlone) {
    const struct {
        const char *told, *stored;
        bool dev_mode;
        std::string_view tier;
    } cases[] = {
        {"", "", false, GraphicsTier::DETAILED},       {"", "simple", false, GraphicsTier::DETAILED},
        {"", " Simple\n", true, GraphicsTier::SIMPLE}, {"", "fancy", true, GraphicsTier::DETAILED},
        {"simple", "", false, GraphicsTier::SIMPLE},   {"detailed", "simple", true, GraphicsTier::DETAILED},
    };
    for (const auto& c : cases) EXPECT_EQ(GraphicsTier::resolve(c.told, c.stored, c.dev_mode), c.tier) << c.stored;
}

TEST(SkyPref, TakesEveryLook) {
    for (const std::string_view look : SkyPainted::cycle()) EXPECT_EQ(SkyPref::normalise(look), look);
}

TEST(DeviceChoices, StayOnTheDeviceAndAreHeardOf) {
    PlayerFiles::set_root(testing::TempDir() + "choices");
    // Emptied first, as the test folder may still hold choices from an earlier run, and the
    // defaults expected below would then differ.
    for (const char* file : {"dev_mode", "control_mode", "graphics_tier", "sky_look_3"})
        DeviceText{std::string(file) + ".txt", "tev_" + std::string(file)}.write("");
    DeviceChoices::read_again();
    DeviceChoices choices;
    std::string told;
    choices.control_mode_changed.connect([&](const ControlMode& mode) { (told += mode.word) += " "; });
    choices.graphics_tier_changed.connect([&](const std::string& tier) { told += tier + " "; });

    EXPECT_EQ(ControlPref::current().word, "camera");
    EXPECT_EQ(SkyPref::look(), "land-below");
    choices.set_control_mode("TAP");  // kept, but it doesn't count yet
    EXPECT_EQ(told, "");
    choices.set_dev_mode(true);
    choices.set_graphics_tier("simple");
    // An unknown mode is taken as camera, which is a change from tap and so is heard.
    choices.set_control_mode("nonsense");
    SkyPref::set_look("on");
    EXPECT_EQ(std::exchange(told, ""), "tap simple camera ");

    // Reading again shows that the choices were written down and not merely remembered.
    DeviceChoices::read_again();
    EXPECT_TRUE(DevMode::on());
    EXPECT_TRUE(SkyPref::on());
    EXPECT_EQ(GraphicsTier::current(), "simple");
    // The control mode is camera already, so the tier alone is heard to change.
    choices.set_dev_mode(false);
    EXPECT_EQ(told, "detailed ");
}

}  // namespace
