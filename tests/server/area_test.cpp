#include <gtest/gtest.h>

#include "server/game_channel.h"
#include "server/test_area.h"

TEST(AreaServer, LetsAPlayerIn) {
    TestArea glade;
    const PeerId ada = glade.join("ada");
    EXPECT_EQ(text_of(glade.heard(ada).last("hello_ack"), "entityId"), "p-ada");
    glade.tick(2);
    EXPECT_EQ(glade.heard(ada).last("area_update")["entities"].size(), 1U);
}
