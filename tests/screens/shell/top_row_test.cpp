// The row at the top right, beside what stands at the top middle.
#include "screens/shell/top_row.h"

#include "client/link/test_realm.h"
#include "engine/ui/screen_fixture.h"

namespace {

struct AtTheTop : ScreenTest {
    ~AtTheTop() override { layer.free_now(); }  // it reads the session

    TestRealm realm;
};

TEST_F(AtTheTop, EndsLongWordsBeforeTheMiddle) {
    TopRow& row = layer.make<TopRow>(realm.session);
    row.say("Can't reach the realm — retrying (Bartholomew)");
    frame();
    const Button& words = *row.first<Button>();
    const float begin = words.screen_rect().at.x, middle = begin + 40;
    row.give_way(middle);
    frame();
    EXPECT_GE(words.screen_rect().at.x, middle);
    row.give_way(0);
    frame();
    EXPECT_EQ(words.screen_rect().at.x, begin);
}

}  // namespace
