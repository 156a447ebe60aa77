// Pictures that the page fetches when somebody needs them.
#include <gtest/gtest.h>

#include <filesystem>

#include "client/models/model_pictures.h"
#include "client/stage/model_still.h"
#include "core/colour.h"
#include "core/files.h"
#include "scene/scene.h"

// Checks that a still of a rug isn't awaited while the picture of its pattern is absent, whereas a
// chest, requested in the same scene, is.
TEST(FarPictures, ComeBeforeTheStillThatShowsThem) {
    constexpr const char* RUG = "objects/rugs/rose_prayer";
    // Removed first, so the pattern is absent whatever an earlier run left behind.
    std::filesystem::remove(GameFiles::native_path(ModelPictures::of_rug(RUG)));
    Scene scene;
    ModelStill::request(scene.root(), RUG, Colour(), 96);
    EXPECT_FALSE(ModelStill::awaited(scene.root())) << "it would be drawn without its pattern, and kept";
    ModelStill::request(scene.root(), "objects/chest", Colour(), 96);
    EXPECT_TRUE(ModelStill::awaited(scene.root()));
}
