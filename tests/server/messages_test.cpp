// Who hears what players and the director say.
#include "server/messages.h"

#include <gtest/gtest.h>

#include "rules/wire/heard_messages.h"

TEST(Messages, OfTheDirectorReachAllWhoListen) {
    HeardMessages messages;
    std::string heard;
    for (const char* who : {"doors ", "pets "}) messages.on("login", [&heard, who](const Value&) { heard += who; });
    messages.tell("login", {});
    messages.tell("logout", {});
    EXPECT_EQ(heard, "doors pets ");
}

TEST(Messages, OfAPlayerHaveOneWhoAnswers) {
    PlayerMessages messages;
    messages.on("knock", [](Peer&, const Value&) {});
    EXPECT_EXIT(messages.on("knock", [](Peer&, const Value&) {}), testing::ExitedWithCode(1), "knock");
}
