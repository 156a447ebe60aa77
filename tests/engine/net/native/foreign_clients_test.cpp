// Our server with clients that are not ours: well-behaved ones, and hostile ones on bare sockets.
#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>

#include <map>

#include "core/clock.h"
#include "engine/net/until.h"
#include "net/socket_server.h"
#include "program.h"

namespace {

// Sends back what it gets.
struct Echo {
    SocketServer server;
    std::map<PeerId, int> heard{};  // of each peer that is here
    int came = 0;

    Echo() { server.listen(0); }

    void run() {
        server.poll();
        while (const auto event = server.next()) {
            if (event->what == SocketServer::Event::CONNECTED) heard[event->peer] = 0, ++came;
            if (event->what == SocketServer::Event::DISCONNECTED) heard.erase(event->peer);
            if (event->what != SocketServer::Event::MESSAGE) continue;
            ++heard[event->peer];
            server.send(event->peer, event->text);
            if (event->text == "close me") server.close(event->peer, 4001, "as you wish");
        }
    }
    template <class Condition>
    bool until_so(Condition so) {
        return until([&] { return run(), so(); });
    }
};

// A bare socket that has asked for a WebSocket.
class Raw {
public:
    explicit Raw(Echo& echo, const std::string& more_headers = "") {
        _socket = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<std::uint16_t>(echo.server.port()));
        connect(_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address);
        send("GET / HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n" +
             more_headers + "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n");
    }
    ~Raw() { close(_socket); }
    Raw(const Raw&) = delete;
    Raw& operator=(const Raw&) = delete;

    void send(const std::string& bytes) { ::send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
    // Below 64 KB, with a mask of zeros.
    void send_text(const std::string& text) {
        const auto size = static_cast<std::uint16_t>(text.size());
        std::string head = "\x81";
        if (size < 126)
            head += static_cast<char>(0x80 | size);
        else
            head += {'\xfe', static_cast<char>(size >> 8), static_cast<char>(size)};
        send(head + std::string(4, '\0') + text);
    }
    // What has come so far, and whether the other side is still there.
    bool take() {
        char room[65536];
        ssize_t size;
        while ((size = recv(_socket, room, sizeof room, MSG_DONTWAIT)) > 0)
            got.append(room, static_cast<std::size_t>(size));
        return size < 0 && errno == EAGAIN;
    }
    std::string got;

private:
    int _socket;
};

}  // namespace

TEST(ForeignClients, AreServed) {
    Echo echo;
    Program guests({"/usr/bin/python3", "tests/engine/net/native/guests.py",
                    "ws://127.0.0.1:" + std::to_string(echo.server.port())});
    std::vector<std::string> lines;
    EXPECT_TRUE(echo.until_so([&] {
        while (const auto line = guests.line()) lines.push_back(*line);
        return lines.size() == 8;
    }));
    EXPECT_THAT(lines, testing::Each(testing::StartsWith("ok ")));
    EXPECT_TRUE(echo.until_so([&] { return echo.heard.empty(); }));
    EXPECT_EQ(echo.came, 8);
}

TEST(ForeignClients, HurtOnlyThemselves) {
    Echo echo;
    Raw friendly(echo);
    const std::string zeros(4, '\0');
    const struct {
        const char* name;
        std::string bytes;
    } cases[] = {
        {"not masked", "\x81\x02hi"},
        {"reserved bits", "\xf1\x82" + zeros + "hi"},
        {"an unknown kind", "\x83\x82" + zeros + "hi"},
        {"bad UTF-8", "\x81\x82" + zeros + "\xc0\xaf"},
        {"far too long", "\x81\xff\x7f" + std::string(7, '\xff') + zeros},
        {"a little too long", std::string("\x81\xff\0\0\0\0\0\x04\0\x01", 10) + zeros},
        {"the rest of nothing", "\x80\x82" + zeros + "hi"},
        {"a ping in parts", std::string("\x09\x82", 2) + zeros + "hi"},
        {"packed, and so long that nobody has room for it",
         std::string("\xc1\xff\x40\0\0\0\0\0\0\0\x01\x02\x03\x04", 14) +
             std::string("\xed\xc3\x32\x05\x01\x02\x03\xc6\xa1\xae\xe8\x5b\xc3\x16\x7d\x44\0\x02\x03\x04\x01m\0\x04\x01"
                         "\xfd\xfc",
                         27)},
    };
    for (const auto& c : cases) {
        Raw hostile(echo, "Sec-WebSocket-Extensions: permessage-deflate\r\n");
        ASSERT_TRUE(echo.until_so([&] { return echo.heard.size() == 2; })) << c.name;
        hostile.send(c.bytes);
        EXPECT_TRUE(echo.until_so([&] { return echo.heard.size() == 1 && !hostile.take(); })) << c.name;
    }
    friendly.send_text("still here?");
    EXPECT_TRUE(echo.until_so([&] { return friendly.take() && friendly.got.ends_with("\x81\x0bstill here?"); }));

    Raw wordy(echo, "X: " + std::string(20'000, 'x') + "\r\n");
    EXPECT_TRUE(echo.until_so([&] { return !wordy.take(); }));
    EXPECT_EQ(echo.heard.size(), 1);
}

TEST(ForeignClients, GetALargeMessageInOneFrame) {
    Echo echo;
    Raw peer(echo);
    const std::string text(40'000, 'x');
    ASSERT_TRUE(echo.until_so([&] { return echo.heard.size() == 1; }));
    peer.send_text(text);
    EXPECT_TRUE(echo.until_so([&] { return peer.take() && peer.got.ends_with("\x81\x7e\x9c\x40" + text); }));
}

TEST(ForeignClients, GetWholeFramesWhateverTheyAskMeanwhile) {
    Echo echo;
    Raw peer(echo);
    ASSERT_TRUE(echo.until_so([&] { return echo.heard.size() == 1; }));
    const auto text = std::make_shared<const std::string>(60'000, 'x');
    int sent = 0, pongs = 0;
    while (echo.server.send(1, text) == Net::Error::NONE) {
        peer.send(std::string("\x89\x80\0\0\0\0", 6));  // a ping
        Net::wait(100);
        ++sent;
    }
    const std::string frame = "\x81\x7e\xea\x60" + *text, pong("\x8a\0", 2);
    std::size_t read = 0;
    EXPECT_TRUE(echo.until_so([&] {
        peer.take();
        if (!read) read = std::min(peer.got.find("\r\n\r\n"), peer.got.size() - 4) + 4;
        for (const std::string& each : {frame, pong})
            for (; peer.got.compare(read, each.size(), each) == 0; read += each.size()) --(each == pong ? pongs : sent);
        return sent == 0 && pongs < 0;
    })) << sent
        << " frames are missing or cut";
}

TEST(ForeignClients, KeepUpAsLongAsTheirLineTakesNoLongerThanItMust) {
    Clock::ByHand clock;
    Echo echo;
    Raw peer(echo);
    ASSERT_TRUE(echo.until_so([&] { return echo.heard.size() == 1; }));
    const auto mark_after = [&](std::int64_t ms) {
        clock.advance_ms(ms);
        echo.server.mark(1);
    };
    const auto gets_to = [&](char mark) {
        peer.send(std::string("\x8a\x81\0\0\0\0", 6) + mark);
        peer.send_text({mark});
        EXPECT_TRUE(echo.until_so([&] { return peer.take() && peer.got.ends_with(std::string("\x81\x01") + mark); }));
    };
    const auto keeps_up_after = [&](std::int64_t ms) {
        clock.advance_ms(ms);
        return echo.server.keeps_up(1, 250);
    };
    mark_after(0);
    EXPECT_TRUE(keeps_up_after(900)) << "nobody knows yet what the line takes";
    gets_to('1');

    for (const int before_ms : {0, 100, 100}) mark_after(before_ms);  // 2, 3 and 4
    EXPECT_TRUE(keeps_up_after(200));
    gets_to('2');  // 400 ms
    EXPECT_TRUE(keeps_up_after(350));
    EXPECT_FALSE(keeps_up_after(1));
    gets_to('9');  // which was never sent
    gets_to('3');
    EXPECT_FALSE(keeps_up_after(0)) << "there is more on the way";
    gets_to('4');
    EXPECT_TRUE(keeps_up_after(0));

    mark_after(0);  // by another way, which takes longer
    clock.advance_ms(1000);
    gets_to('5');
    mark_after(0);
    EXPECT_TRUE(keeps_up_after(1200));
    EXPECT_FALSE(keeps_up_after(100));
}

TEST(ForeignClients, GetFewMarksAtATimeHoweverLateTheyAnswer) {
    Clock::ByHand clock;
    Echo echo;
    Raw peer(echo);
    ASSERT_TRUE(echo.until_so([&] { return echo.heard.size() == 1; }));
    echo.server.mark(1);
    clock.advance_ms(3'600'000);
    peer.send(std::string("\x8a\x81\0\0\0\0", 6) + '1');
    peer.send_text("late");
    ASSERT_TRUE(echo.until_so([&] { return peer.take() && peer.got.ends_with("late"); }));
    peer.got.clear();
    for (int i = 0; i < 1000; ++i) echo.server.mark(1);
    peer.send_text("all");
    ASSERT_TRUE(echo.until_so([&] { return peer.take() && peer.got.ends_with("all"); }));
    EXPECT_LT(std::ranges::count(peer.got, '\x89'), 100);
}

TEST(ForeignClients, AreCutOffWhenTheyNeitherReadNorLeave) {
    Echo echo;
    Raw stuck(echo), binary(echo);
    ASSERT_TRUE(echo.until_so([&] { return echo.heard.size() == 2; }));
    binary.send("\x82\x82" + std::string(4, '\0') + "hi");
    const auto text = std::make_shared<const std::string>(100'000, 'x');
    while (echo.server.send(1, text) == Net::Error::NONE) Net::wait(100);
    echo.server.close(1);
    EXPECT_TRUE(echo.until_so([&] { return echo.heard.empty(); }));
    EXPECT_FALSE(binary.take());
    EXPECT_THAT(binary.got, testing::EndsWith(std::string("\x88\x0b\x03\xebtext only")));  // 1003
}
