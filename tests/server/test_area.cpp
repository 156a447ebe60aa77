/*
 * Runs an area server in a test without sockets or waiting. What a test says is queued in
 * `coming`, the area takes it through next() as it ticks, and what the area sends is parsed and
 * kept in `heard`, where the tests look it up. Queues and lists belong to the TestArea, so they
 * outlast any one line. Time moves only by tick(); the helpers that talk run one themselves, but
 * say_raw() leaves it to the caller.
 */
#include "server/test_area.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>

#include "core/files.h"
#include "core/json.h"
#include "rules/wire/protocol.h"

namespace {

Message read(const std::string& frame) {
    const Value envelope = Json::read(frame).value_or(Value());
    return {text_of(envelope, "type"), envelope["payload"], text_of(envelope, "id"), int_of(envelope, "v")};
}

}  // namespace

Messages Messages::of(std::string_view type) const {
    Messages some;
    std::ranges::copy_if(*this, std::back_inserter(some), [&](const Message& each) { return each.type == type; });
    return some;
}

std::vector<std::string> Messages::types() const {
    std::vector<std::string> all;
    for (const Message& message : *this) all.push_back(message.type);
    return all;
}

// The result points into this list or, when nothing fits, at a static null. A later message or
// forget() can leave it dangling, so copy the payload before you let time pass.
const Value& Messages::last(std::string_view type) const {
    static const Value NOTHING;
    const auto found = std::find_if(rbegin(), rend(), [&](const Message& each) { return each.type == type; });
    return found == rend() ? NOTHING : found->payload;
}

class TestArea::PlayerEnd final : public PlayerLine {
public:
    explicit PlayerEnd(Players& players) : _players(players) {}
    void poll() override {}
    std::optional<SocketServer::Event> next() override {
        if (_players.coming.empty()) return std::nullopt;
        SocketServer::Event event = std::move(_players.coming.front());
        _players.coming.pop_front();
        return event;
    }
    Net::Error send(PeerId peer, const SharedText& frame) override {
        if (_players.refuses) return Net::Error::FULL;
        _players.heard[peer].push_back(read(*frame));
        return Net::Error::NONE;
    }
    // Keeps the count of messages heard up to the mark; marked_behind() takes it and sets it back
    // to 0.
    void mark(PeerId peer) override { _players.marked[peer] = _players.heard[peer].size(); }
    // Peers count from 1, so a `late` of 0 fits nobody.
    bool keeps_up(PeerId peer, std::int64_t /*most_ms*/) override { return peer != _players.late; }
    // The area gets its own hanging up back as an event. Only this way sets `closed`: a player who
    // leaves through TestArea::hang_up() isn't hung up on.
    void hang_up(PeerId peer) override {
        _players.closed[peer] = true;
        _players.coming.push_back({SocketServer::Event::DISCONNECTED, peer, {}});
    }

private:
    Players& _players;
};

class TestArea::DirectorEnd final : public DirectorLine {
public:
    // A new end means that the area is calling, and is_director_called() goes by that.
    explicit DirectorEnd(Director& director) : _director(director) { _director.state = SocketClient::CONNECTING; }
    void poll() override {}
    SocketClient::State state() const override { return _director.state; }
    std::optional<std::string> next() override {
        if (_director.coming.empty()) return std::nullopt;
        std::string frame = std::move(_director.coming.front());
        _director.coming.pop_front();
        return frame;
    }
    Net::Error send(std::string frame) override {
        if (_director.state != SocketClient::OPEN) return Net::Error::NOT_OPEN;
        _director.heard.push_back(read(frame));
        return Net::Error::NONE;
    }
    void close(std::string_view) override { _director.state = SocketClient::CLOSED; }
    Net::Error error() const override { return Net::Error::NONE; }
    std::string trouble() const override { return {}; }

private:
    Director& _director;
};

// Both factories hold no more than `this`, as _players and _director are declared after area and
// don't exist yet while it is constructed.
Lines TestArea::_lines() {
    return {[this](int) { return Lines::Listening{std::make_unique<PlayerEnd>(_players), Net::Error::NONE}; },
            [this](const std::string&) { return std::make_unique<DirectorEnd>(_director); }};
}

TestArea::TestArea(const Value& saved, std::vector<std::string> arguments)
    : _catch([this](Log::Level, std::string_view line) { log.emplace_back(line); }), area(_lines()) {
    const bool standalone = std::erase(arguments, "standalone") > 0;
    // The process id keeps test programs that run side by side out of each other's file.
    const std::string path = testing::TempDir() + "area-" + std::to_string(getpid()) + ".json";
    arguments.insert(arguments.begin(), {"--area-id=glade", "--game-port=1", "--spawn-token=secret"});
    if (!standalone) arguments.emplace_back("--control-url=ws://director");
    if (saved.size() > 0) {
        NativeFiles::write(path, Json::write(saved));
        arguments.push_back("--hydrate-path=" + path);
    }
    area.configure(AreaSettings::read(arguments).value());
    unlink(path.c_str());
    if (!standalone && !area.is_finished()) regain_director();
}

TestArea::~TestArea() = default;

// The clock moves first, by the same 50 ms that area.tick() is told in microseconds. run_ms()
// rounds down: 120 ms are 2 ticks.
void TestArea::tick(int times) {
    for (int i = 0; i < times; ++i) {
        clock.advance_ms(50);
        area.tick(50'000);
    }
}

bool TestArea::logged(std::string_view part) const {
    return std::ranges::any_of(log, [&](const std::string& line) { return line.find(part) != std::string::npos; });
}

void TestArea::forget() {
    log.clear();
    _players.heard.clear();
    _players.closed.clear();
    _director.heard.clear();
}

PeerId TestArea::connect() {
    const PeerId peer = ++_players.last;
    _players.coming.push_back({SocketServer::Event::CONNECTED, peer, {}});
    tick();
    return peer;
}

void TestArea::hang_up(PeerId peer) {
    _players.coming.push_back({SocketServer::Event::DISCONNECTED, peer, {}});
    tick();
}

void TestArea::say(PeerId peer, std::string_view type, const Value& payload) {
    say_raw(peer, Protocol::encode(type, "q", payload));
    tick();
}

void TestArea::say_raw(PeerId peer, std::string text) {
    _players.coming.push_back({SocketServer::Event::MESSAGE, peer, std::move(text)});
}

void TestArea::lose_director() {
    cut_director();
    tick();
}

// The area calls again in its own time, so this waits for up to 30 ticks, or 1.5 s. The tick after
// the answer lets it find the line open before it is told that it is registered.
void TestArea::regain_director() {
    for (int i = 0; i < 30 && !is_director_called(); ++i) tick();
    answer_call();
    tick();
    tell("area_registered");
}

void TestArea::tell_as(std::string_view id, std::string_view type, const Value& payload) {
    _director.coming.push_back(Protocol::encode(type, id, payload));
    tick();
}

// `text` and `account` win over the same fields in `more`. An expiry in `more` is kept; otherwise
// it is a minute from now.
void TestArea::grant(std::string_view text, std::string_view account, Value more) {
    more.set("grant", text);
    more.set("accountId", account);
    if (!more.has("expiresAtMs")) more.set("expiresAtMs", Clock::wall_ms() + 60'000);
    tell("register_join_grant", more);
}

PeerId TestArea::join(std::string_view account, const Value& hello) {
    const PeerId peer = connect();
    const std::string name(account);
    // The grant has to be there before the hello that names it.
    grant("for-" + name, account, Value::object({{"entityId", "p-" + name}, {"displayName", name}}));
    Value with_grant = hello;
    with_grant.set("joinGrant", "for-" + name);
    say(peer, "hello", with_grant);
    return peer;
}
