// What a client tells of everybody's place to whoever watches it from outside.
#include <gtest/gtest.h>

#include "client/area/visitor.h"

namespace {

TEST(StateLines, TellWhereEverybodyIs) {
    Visitor visitor;
    visitor.come();
    visitor.update(R"({"entityId": "hare", "kind": "rabbit", "x": 5, "y": 6, "layer": 0})");
    visitor.realm.run_ms(300);
    EXPECT_TRUE(visitor.logged("CLIENT_STATE label=client area=village entity=me x=2 y=2 layer=0 seq=0 pending=0"));
    EXPECT_TRUE(visitor.logged("CLIENT_REMOTE label=client entity=hare x=5 y=6 layer=0"));
}

}  // namespace
