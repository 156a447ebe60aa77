// Our client with servers that are not ours, natively and in the browser: each talk and each fetch told in a line.
#include <gmock/gmock.h>

#include <deque>

#include "core/main_loop.h"
#include "engine/net/hosts.h"
#include "net/http_get.h"
#include "net/socket_client.h"

namespace {

struct Case {
    std::string what;
    std::string told;
};

const Case TALKS[] = {
    {"/echo", "hellö, 4000 thanks, error 0"},
    {"/fragments", "Well fünden, 4001 that was all, error 0"},
    {"/packed", "little words, 4002 permessage-deflate, error 0"},
    {"/close", "last words, 4003 gone, error 0"},
    {"/vanish", "last words, 0 , error 8"},
    {"/forbidden", "0 , error 6"},
    {"/silent", "0 , error 9"},
};

const Case FETCHES[] = {
    {"/hello", "200 hello Ada, error 0"},
    {"/pieces", "200 one two, error 0"},
    {"/empty", "200 , error 0"},
    {"/missing", "404 no such page, error 0"},
    {"/moved", "302 , error 0"},
    {"/moved elsewhere", "302 , error 0"},
    {"/moved again", "200 hello Ada, error 0"},
    {"/short", "200 , error 8"},
    {"/standstill", "200 , error 9"},
    {"/large", "200 , error 10"},
};

std::string number(auto value) { return std::to_string(static_cast<int>(value)); }

// Says hello once, thanks for an echo of it, and listens until the other side closes.
class Talk {
public:
    explicit Talk(const std::string& what) : _client({.connect_ms = what == "/silent" ? 300 : 20'000}) {
        _client.connect("ws://127.0.0.1:" + hosts_port() + what,
                        what == "/packed" ? SocketClient::Travel::PACKED : SocketClient::Travel::PLAIN);
    }
    std::optional<std::string> tell() {
        _client.poll();
        const auto state = _client.state();
        if (state == SocketClient::OPEN && !_greeted) _greeted = _client.send("hellö") == Net::Error::NONE;
        while (const auto text = _client.next()) _heard += *text + ", ";
        if (_heard == "hellö, ") _client.close(4000, "thanks");
        if (state != SocketClient::CLOSED) return std::nullopt;
        return _heard + number(_client.close_code()) + " " + _client.close_reason() + ", error " +
               number(_client.error());
    }

private:
    SocketClient _client;
    std::string _heard;
    bool _greeted = false;
};

class Fetch {
public:
    explicit Fetch(const std::string& what) : _get(_request(what)) {}
    std::optional<std::string> tell() {
        if (!_get.poll()) return std::nullopt;
        return number(_get.status()) + " " + _get.body() + ", error " + number(_get.error());
    }

private:
    static HttpGet::Request _request(const std::string& what) {
        const std::size_t space = what.find(' ');
        HttpGet::Request request;
        request.url = "http://127.0.0.1:" + hosts_port() + what.substr(0, space);
        request.headers = {{"X-Name", "Ada"}};
        if (what == "/standstill") request.standstill_ms = 4000;  // a busy machine may take long for the first word
        request.largest = 1'000'000;
        if (space != what.npos)
            request.may_go_to = [place = "/hello?" + what.substr(space + 1)](const std::string& url) {
                return url.ends_with(place);
            };
        return request;
    }
    HttpGet _get;
};

// All cases of a kind at once.
template <class Kind>
class Stories {
public:
    template <std::size_t COUNT>
    explicit Stories(const Case (&cases)[COUNT]) {
        for (const Case& c : cases) _kinds.emplace_back(c.what);
        told.resize(COUNT);
    }
    bool over() {
        std::size_t ended = 0;
        for (std::size_t i = 0; i < told.size(); ++i) {
            if (told[i].empty()) told[i] = _kinds[i].tell().value_or("");
            ended += !told[i].empty();
        }
        return ended == told.size();
    }
    std::vector<std::string> told;

private:
    std::deque<Kind> _kinds;
};

Stories<Talk>& talks() {
    static Stories<Talk> talks(TALKS);
    return talks;
}
Stories<Fetch>& fetches() {
    static Stories<Fetch> fetches(FETCHES);
    return fetches;
}
bool all_told() {
    const bool talked = talks().over();
    return fetches().over() && talked;
}

}  // namespace

struct ForeignServers : testing::Test {
#ifndef __EMSCRIPTEN__
    static void SetUpTestSuite() { until(all_told); }
#endif
};

TEST_F(ForeignServers, TalkWithUs) {
    for (std::size_t i = 0; i < std::size(TALKS); ++i) EXPECT_EQ(talks().told[i], TALKS[i].told) << TALKS[i].what;
}

TEST_F(ForeignServers, GiveUsTheirPages) {
    for (std::size_t i = 0; i < std::size(FETCHES); ++i)
        EXPECT_EQ(fetches().told[i], FETCHES[i].told) << FETCHES[i].what;
}

#ifdef __EMSCRIPTEN__
// The browser lets the sockets work between the frames, so the stories end before the tests look at them.
int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    static MainLoop loop;
    loop.framed.connect([frames = 0](double) mutable {
        if (all_told() || ++frames > 1200) loop.quit(RUN_ALL_TESTS());
    });
    return loop.run();
}
#endif
