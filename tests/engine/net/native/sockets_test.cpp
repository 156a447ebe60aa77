// Our server and our client with each other.
#include <gmock/gmock.h>

#include "engine/net/until.h"
#include "net/socket_client.h"
#include "net/socket_server.h"
#include "program.h"

using testing::ElementsAre;

namespace {

std::string address_of(const SocketServer& server) { return "ws://127.0.0.1:" + std::to_string(server.port()) + "/"; }

// What the server tells, as words.
struct Story {
    SocketServer& server;
    std::vector<std::string> told{};

    bool has(std::size_t count) {
        return until([&] {
            server.poll();
            while (const auto event = server.next()) {
                const std::string peer = std::to_string(event->peer);
                told.push_back(event->what == SocketServer::Event::CONNECTED      ? peer + " came"
                               : event->what == SocketServer::Event::DISCONNECTED ? peer + " went"
                                                                                  : peer + ": " + event->text);
            }
            return told.size() >= count;
        });
    }
};

struct Sockets : testing::Test {
    SocketServer server;
    Story story{server};

    void SetUp() override { ASSERT_EQ(server.listen(0), Net::Error::NONE); }

    bool opened(SocketClient& client, SocketClient::Travel travel = SocketClient::Travel::PLAIN) {
        return client.connect(address_of(server), travel) == Net::Error::NONE &&
               until([&] { return client.state() == SocketClient::OPEN; });
    }
};

bool gets(SocketClient& client, const std::string& text) {
    std::optional<std::string> message;
    return until([&] { return (message = client.next()).has_value(); }) && *message == text;
}

}  // namespace

TEST_F(Sockets, TellInOrderWhatHappened) {
    SocketClient first, second;
    ASSERT_TRUE(opened(first));
    first.send("hello");
    first.send("I go");
    first.close();
    ASSERT_TRUE(story.has(4));
    ASSERT_TRUE(opened(second));
    second.send("wörld");
    ASSERT_TRUE(story.has(6));
    EXPECT_THAT(story.told, ElementsAre("1 came", "1: hello", "1: I go", "1 went", "2 came", "2: wörld"));
    EXPECT_EQ(server.send(1, "too late"), Net::Error::NOT_OPEN);
    EXPECT_EQ(first.state(), SocketClient::CLOSED);
}

TEST_F(Sockets, SendWhatWaitsBeforeTheyClose) {
    SocketClient client;
    ASSERT_TRUE(opened(client));
    ASSERT_TRUE(story.has(1));
    const auto large = std::make_shared<const std::string>(300'000, 'x');
    EXPECT_EQ(server.send(1, large), Net::Error::NONE);
    EXPECT_EQ(server.send(1, "the way is open"), Net::Error::NONE);
    server.close(1, 4001, "moved on");
    EXPECT_EQ(server.send(1, "more"), Net::Error::NOT_OPEN);
    client.send("not heard");

    ASSERT_TRUE(until([&] { return client.state() == SocketClient::CLOSED; }));
    EXPECT_EQ(client.close_code(), 4001);
    EXPECT_EQ(client.close_reason(), "moved on");
    EXPECT_EQ(client.next(), *large);
    EXPECT_EQ(client.next(), "the way is open");
    EXPECT_EQ(client.next(), std::nullopt);
    ASSERT_TRUE(story.has(2));
    EXPECT_THAT(story.told, ElementsAre("1 came", "1 went"));
}

TEST_F(Sockets, RefuseOnlyWhoDoesNotRead) {
    SocketClient::Limits little;
    little.inbound_bytes = 100'000;
    SocketClient slow(little), quick;
    ASSERT_TRUE(opened(slow));
    ASSERT_TRUE(opened(quick));
    ASSERT_TRUE(story.has(2));

    const auto update = std::make_shared<const std::string>(50'000, 'u');
    int sent = 0;
    for (int tick = 0; tick < 1000; ++tick) {
        if (server.send(1, update) == Net::Error::NONE) ++sent;
        ASSERT_EQ(server.send(2, update), Net::Error::NONE);
        ASSERT_TRUE(gets(quick, *update));
    }
    EXPECT_LT(sent, 1000);
    EXPECT_EQ(server.send(1, update), Net::Error::FULL);

    // Nothing of what was taken is lost.
    for (int i = 0; i < sent; ++i) ASSERT_TRUE(gets(slow, *update)) << i << " of " << sent;
    EXPECT_EQ(server.send(1, update), Net::Error::NONE);
}

// Fifty megabytes go down a line that nobody empties.
TEST_F(Sockets, TakeLittleRoomWhenPacked) {
    SocketClient client;
    ASSERT_TRUE(opened(client, SocketClient::Travel::PACKED));
    ASSERT_TRUE(story.has(1));
    const auto text = std::make_shared<const std::string>(100'000, 'x');
    for (int i = 0; i < 500; ++i) {
        ASSERT_EQ(server.send(1, text), Net::Error::NONE) << i;
        Net::wait(0);
    }
    for (int i = 0; i < 500; ++i) ASSERT_TRUE(gets(client, *text)) << i;
    client.send(*text);
    EXPECT_TRUE(story.has(2));
    EXPECT_EQ(story.told.back(), "1: " + *text);
}

TEST_F(Sockets, HoldBackWhoSendsFasterThanIsRead) {
    SocketClient client;
    ASSERT_TRUE(opened(client));
    int sent = 0;
    const std::string text(1000, 'f');
    for (int i = 0; i < 20'000; ++i) {
        if (client.send(text) == Net::Error::NONE) ++sent;
        Net::wait(0);
    }
    EXPECT_LT(sent, 20'000);
    ASSERT_TRUE(story.has(static_cast<std::size_t>(sent) + 1));
}

TEST_F(Sockets, GiveThePortBackAtOnce) {
    SocketClient guest;
    auto passing = std::make_unique<SocketServer>();
    ASSERT_EQ(passing->listen(0), Net::Error::NONE);
    const int port = passing->port();
    EXPECT_EQ(server.listen(port), Net::Error::PORT_TAKEN);
    guest.connect(address_of(*passing));
    ASSERT_TRUE(until([&] { return guest.state() == SocketClient::OPEN; }));

    Program child({"sh", "-c", "echo here; exec sleep 60"});  // has no part in the sockets
    ASSERT_TRUE(until([&] { return child.line().has_value(); }));

    passing = std::make_unique<SocketServer>();
    EXPECT_EQ(passing->listen(port), Net::Error::NONE);
    EXPECT_TRUE(until([&] { return guest.state() == SocketClient::CLOSED; }));
}

TEST(Client, SaysWhyItNeverOpened) {
    for (const char* url : {"", "http://127.0.0.1/", "ws://", "ws://host:99999/", "ws://a b/", "ws://a/\r\nX: y",
                            "ws://user@127.0.0.1/"}) {
        SocketClient client;
        EXPECT_EQ(client.connect(url), Net::Error::BAD_ADDRESS) << url;
        EXPECT_EQ(client.state(), SocketClient::CLOSED);
    }
    auto server = std::make_unique<SocketServer>();
    ASSERT_EQ(server->listen(0), Net::Error::NONE);
    const std::string deserted = address_of(*server);
    server.reset();
    const struct {
        std::string url;
        Net::Error error;
    } cases[] = {
        {deserted, Net::Error::NO_CONNECTION},
        {"ws://" + std::string(70, 'x') + "/", Net::Error::HOST_UNKNOWN},  // no name is that long
    };
    for (const auto& c : cases) {
        SocketClient client;
        EXPECT_EQ(client.connect(c.url), Net::Error::NONE);
        EXPECT_EQ(client.state(), SocketClient::CONNECTING);
        EXPECT_TRUE(until([&] { return client.state() == SocketClient::CLOSED; }));
        EXPECT_EQ(client.error(), c.error) << c.url;
    }
}
