// The character in its frame: turned, looked at closely, and dressed step by step.
#include "client/models/face_catalogue.h"
#include "client/rigged/body_set.h"
#include "engine/ui/screen_fixture.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "screens/account/age_question.h"
#include "screens/account/appearance_box.h"

namespace {

// Sets one entry of the look by reading a one-key object, so a test names just the part it is
// about.
Appearance wearing(std::string_view key, std::string_view id) {
    Appearance look;
    look.read(Value::object({{key, id}}));
    return look;
}

}  // namespace

TEST(AppearanceSteps, GoThroughAllThatMayBeWorn) {
    // The expected ids below rest on this table and its order of elf, oba and imp, so it has to
    // stay in scope until the last step.
    const FaceCatalogue::Instead table(Value::object(
        {{"characters", Value::array({Value::object({{"id", "elf"}}), Value::object({{"id", "oba"}, {"given", true}}),
                                      Value::object({{"id", "imp"}})})},
         {"shirts", Value::array({Value::object({{"id", "red"}})})}}));
    // Without extras the given character is passed over: elf leads to imp, and imp wraps round to
    // elf. Naming oba puts it after the free ones, so imp leads to oba and oba back to elf. An
    // extra that the table doesn't hold, such as ogre, changes nothing, and an unknown worn id
    // steps on as elf does.
    const struct {
        const char* worn;
        std::vector<std::string> extra;
        const char* next;
    } cases[] = {
        {"elf", {}, "imp"},      {"imp", {}, "elf"},       {"oba", {}, "elf"},    {"imp", {"oba"}, "oba"},
        {"oba", {"oba"}, "elf"}, {"imp", {"ogre"}, "elf"}, {"nobody", {}, "imp"},
    };
    for (const auto& c : cases) {
        const Appearance next = AppearanceBox::stepped(wearing("character", c.worn), "character", c.extra);
        EXPECT_EQ(next.of("character"), c.next) << c.worn;
    }
    const Appearance bare = wearing("shirt", "red");
    // The table has no list for hair, so the look must come back equal, with its red shirt still
    // on.
    EXPECT_EQ(AppearanceBox::stepped(bare, "hair"), bare);  // there is none
}

TEST(AgeQuestion, TakesAgesOfPeople) {
    // Whole numbers from 1 to 120 are ages, with spaces around them cut off. Everything else here
    // gives -1, even a plus sign or a fraction, and 0 and 121 lie just outside the range.
    const std::pair<const char*, int> cases[] = {{"9", 9},   {" 30 ", 30}, {"120", 120}, {"", -1},  {"nine", -1},
                                                 {"-9", -1}, {"+9", -1},   {"9.5", -1},  {"0", -1}, {"121", -1}};
    for (const auto& [text, age] : cases) EXPECT_EQ(AgeQuestion::parse_age(text), age) << text;
    EXPECT_TRUE(AgeQuestion::under_13(12));
    EXPECT_FALSE(AgeQuestion::under_13(13));
}

// The state is a reference into the preview, so a test reads new values after each event without
// asking again. It is initialised from the preview and must therefore be declared after it.
struct PreviewTest : ScreenTest {
    CharacterPreview3D& preview = layer.make<CharacterPreview3D>("5eed");
    const CharacterPreview3D::ViewState& state = preview.view_state();
    const glm::vec2 at{100, 100};
};

TEST_F(PreviewTest, IsTurnedByAFingerAndNeverMoreThanItMayTilt) {
    frame();
    down(at);
    move(at + glm::vec2(50, 0));
    // 50 to the side turn it by 0.6, which is 0.012 for each unit. Counting the same move twice
    // would give 1.2.
    EXPECT_FLOAT_EQ(state.yaw, 0.6f);  // and not once more for the pointer that the finger is, too
    move(at + glm::vec2(50, 500));
    // The finger is now 500 further down, but the tilt stops at its limit of 0.5.
    EXPECT_FLOAT_EQ(state.pitch, 0.5f);
    up(at);
    // With the finger up, a pointer that merely passes over must leave the yaw as it was.
    pointer(InputEvent::Type::POINTER_MOVE, at + glm::vec2(20, 0));
    EXPECT_FLOAT_EQ(state.yaw, 0.6f);
}

TEST_F(PreviewTest, ComesCloserByTwoFingersAndTheWheel) {
    frame();
    down(at, 0);
    down(at - glm::vec2(50, 0), 1);
    // The gap between the fingers doubles from 50 to 100, which brings the character closer. The
    // same 50 with a single finger would have turned it by 0.6, so the yaw must stay at 0 here.
    move(at + glm::vec2(50, 0), 0);
    EXPECT_FLOAT_EQ(state.distance, 1.96f);
    EXPECT_FLOAT_EQ(state.yaw, 0);
    // Twenty notches are more than the whole range, so each run ends at a limit: 4.5 away from the
    // character and 1.6 close to it.
    for (int i = 0; i < 20; ++i) wheel(at, -1);
    EXPECT_FLOAT_EQ(state.distance, 4.5f);
    for (int i = 0; i < 20; ++i) wheel(at, 1);
    EXPECT_FLOAT_EQ(state.distance, 1.6f);
    // Four quarters add up to one notch: 1.6 times 1.12 is 1.792. Counting each small step as a
    // full notch would go much further.
    for (int i = 0; i < 4; ++i) wheel(at, -0.25f);  // of a trackpad
    EXPECT_FLOAT_EQ(state.distance, 1.792f);
}

TEST(DrawnPreview, CutsOffNobodysHat) {
    // The context is opened before the renderer and so outlives it, and the renderer in turn
    // outlives the scene that draws with it.
    const auto gl = WindowlessGl::open(211, 98);
    Renderer renderer(Device::open_gl());
    Scene scene;
    scene.set_drawer(&renderer);
    Screen screen(scene);
    screen.draw_with(renderer);
    CharacterPreview3D& preview = scene.root().make<Layer>(10).make<CharacterPreview3D>("5eed");
    preview.set_rect({{0, 0}, CharacterPreview3D::SIZE});
    // Runs over whatever the catalogue offers, so a newly offered character is checked without a
    // change here. Each offered id must have an entry, as the result is dereferenced at once.
    for (const std::string& id : FaceCatalogue::offered(FaceCatalogue::CHARACTER_KEY)) {
        BodySets::get(FaceCatalogue::entry(FaceCatalogue::CHARACTER_KEY, id)->set);
        preview.set_appearance(wearing(FaceCatalogue::CHARACTER_KEY, id));
        for (int i = 0; i < 2; ++i) scene.frame(0.1);
        const Picture picture = preview.view().read();
        // Looks for a pixel with any alpha in the rows from first up to, but not including, end.
        // This works because the view leaves its background clear.
        const auto is_seen = [&picture](int first, int end) {
            for (int y = first; y < end; ++y)
                for (int x = 0; x < picture.width(); ++x)
                    if (picture.colour(x, y).a > 0) return true;
            return false;
        };
        // A hat that is cut off would reach the topmost rows, so these two must stay empty.
        EXPECT_FALSE(is_seen(0, 2)) << id;
        // Without this check an empty picture would pass the one above.
        EXPECT_TRUE(is_seen(2, picture.height() / 2)) << id;
    }
}
