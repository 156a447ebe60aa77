/*
 * Plays the director and the areas in memory, so that client tests run without a network and at a
 * pace of their own. Opening a line gives the client an End that shares a Wire with the realm.
 * What is sent through it goes at once to _hear, which picks a reply and queues it in _later. With
 * each call of frame, _carry opens the waiting wires and moves the replies that are due into the
 * wire, where next finds them. Nothing is answered until the test moves time on.
 */
#include "client/link/test_realm.h"

#include <algorithm>
#include <filesystem>

#include "client/link/join_rules.h"
#include "client/session/device_choices.h"
#include "client/things/knocking.h"
#include "core/deferred.h"
#include "core/files.h"
#include "core/page.h"
#include "core/task.h"
#include "own_folder.h"

// The End holds the wire strongly and the realm only weakly, so a wire goes when the client drops
// its line.
class TestRealm::End final : public RealmLine {
public:
    End(TestRealm& realm, std::shared_ptr<Wire> wire) : _realm(realm), _wire(std::move(wire)) {}
    void poll() override {}
    SocketClient::State state() const override { return _wire->state; }
    // It doesn't look at the state: frames that came before a hang-up can still be read after it.
    std::optional<std::string> next() override {
        if (_wire->coming.empty()) return std::nullopt;
        std::string frame = std::move(_wire->coming.front());
        _wire->coming.pop_front();
        return frame;
    }
    Net::Error send(std::string frame) override {
        // This stands before _hear, so a refused frame leaves no trace in asked, heard or last.
        if (_realm.refuses_frames) return Net::Error::FULL;
        _realm._hear(_wire, frame);
        return Net::Error::NONE;
    }
    void close() override { _wire->state = SocketClient::CLOSED; }
    Net::Error error() const override { return Net::Error::NONE; }

private:
    TestRealm& _realm;
    std::shared_ptr<Wire> _wire;
};

Reply Reply::error(std::string_view code, std::string_view message, Value more) {
    more.set("code", code);
    more.set("message", message);
    return {.type = "error", .payload = std::move(more)};
}

// The realm declares its device before its session, so the folder and storage are empty by the
// time the session is built.
TestRealm::Device::Device() : folder(own_folder("test-realm")) {
    std::filesystem::remove_all(folder);
    Page::call("localStorage", "clear");
    PlayerFiles::set_root(folder);
    DeviceChoices::read_again();
    GraphicsTier::set_current(GraphicsTier::SIMPLE);  // other bodies come when their files have been read
}
TestRealm::Device::~Device() {
    std::filesystem::remove_all(folder);
    GraphicsTier::reset();
}

// The session gets its opener while later members such as _wires don't exist yet. That works
// because line() just captures the realm; the opener itself must wait until construction is over.
TestRealm::TestRealm()
    : _catch([this](Log::Level, std::string_view line) { log.emplace_back(line); }), session(line()) {}

// Members declared after the client, such as told and _later, would otherwise be destroyed before
// it, and its handlers and lines still write to them.
TestRealm::~TestRealm() { client.reset(); }

OpenLine TestRealm::line() {
    return [this](const std::string& url) {
        const auto wire = std::make_shared<Wire>();
        wire->to_director = url == session.director.url;
        // The port is the number after the last colon: an address that ends in ":9001" gives 9001.
        // One without a number there makes stoi throw.
        if (!wire->to_director) wire->port = std::stoi(url.substr(url.rfind(':') + 1));
        // A refused line is closed before the client gets it. A swallowed one stays CONNECTING,
        // and opens in _carry if the test sets OPEN later.
        if ((wire->to_director ? to_director : to_areas) == Lines::REFUSED) wire->state = SocketClient::CLOSED;
        _wires.push_back(wire);
        return std::make_unique<End>(*this, wire);
    };
}

// --- What the realm does ---

Reply TestRealm::_reply(const std::string& type, const Value& payload, const Wire& wire) {
    // A function in answers goes before a fixed reply, and both go before the defaults below.
    // Reply::silence() in replies thus mutes a type that would be answered.
    if (const auto own = answers.find(type); own != answers.end()) return own->second(payload);
    if (const auto own = replies.find(type); own != replies.end()) return own->second;

    // Each area gets a port of its own, 9001 and then 9002, and "hello" builds the entity id from
    // it, as in "p-9001".
    const auto area = [this](const std::string& id) {
        return Value::object(
            {{"areaId", id}, {"gamePort", 9000 + ++_areas}, {"joinGrant", "grant-" + id}, {"name", "Area " + id}});
    };
    if (type == "whoami")
        return {"account_info",
                Value::object({{"accountId", "ada"}, {"displayName", "Ada"}, {"characterSeed", "5eed"}})};
    if (type == "join_area") return {"area_state", area(text_of(payload, "areaId"))};
    if (type == "join_start_area") return {"area_state", area("village")};
    if (type == "join_home_area") return {"area_state", area("home")};
    if (type == "join_public_area") return {"area_state", area("commons")};
    if (type == "resume_portal") return {"portal_resumed", area("beyond")};
    if (type == "hello")
        return {"hello_ack",
                Value::object({{"entityId", "p-" + std::to_string(wire.port)}, {"x", 3}, {"y", 4}, {"layer", 0}})};
    if (type == "ping") return {"pong"};
    return Reply::silence();
}

void TestRealm::_hear(const std::shared_ptr<Wire>& wire, const std::string& frame) {
    if (wire->is_deaf) return;
    const Protocol::Message message = Protocol::decode(frame);
    // Pings would clutter the lists that tests compare, so they show up just in last.
    if (message.type != "ping") (wire->to_director ? asked : heard).push_back(message.type);
    last[message.type] = message.payload;
    _question = message.id;
    const Reply reply = _reply(message.type, message.payload, *wire);
    // A bare hang-up has no type but must be queued too, with an empty frame that _carry leaves
    // out.
    if (!reply.type.empty() || reply.hangs_up)
        _later.push_back({Clock::now_ms() + reply.after_ms, wire,
                          reply.type.empty() ? "" : Protocol::encode(reply.type, message.id, reply.payload),
                          reply.hangs_up});
}

void TestRealm::_carry() {
    for (const auto& one : _wires)
        if (const auto wire = one.lock(); wire && wire->state == SocketClient::CONNECTING)
            if ((wire->to_director ? to_director : to_areas) == Lines::OPEN) wire->state = SocketClient::OPEN;
    constexpr std::int64_t UPDATE_MS = 100;
    // The clock must stand exactly on a multiple of 100. Frames of 20 ms from 0 hit it each fifth
    // time, frames of 30 ms not before 300.
    if (Clock::now_ms() % UPDATE_MS == 0 && !is_silent && client && client->game.is_connected())
        tell_client("area_update");
    // Replies due in the same frame go out in the order of their questions, whichever was due
    // first.
    std::vector<Later> due;
    std::erase_if(_later, [&](Later& later) {
        if (later.due_ms > Clock::now_ms()) return false;
        due.push_back(std::move(later));
        return true;
    });
    for (const Later& later : due) {
        const auto wire = later.wire.lock();
        // A reply whose wire is closed, deaf or gone by now is dropped, not kept for a later line.
        if (!wire || wire->state != SocketClient::OPEN || wire->is_deaf) continue;
        if (!later.frame.empty()) wire->coming.push_back(later.frame);
        if (later.hangs_up) wire->state = SocketClient::CLOSED;
    }
}

// Later wires stand further back, so the last match is the newest, even if it is closed. The
// pointer holds as long as the client keeps its line, so don't store it.
TestRealm::Wire* TestRealm::_wire(bool to_the_director) const {
    Wire* newest = nullptr;
    for (const auto& one : _wires)
        if (const auto wire = one.lock(); wire && wire->to_director == to_the_director) newest = wire.get();
    return newest;
}

void TestRealm::_send(Wire* wire, std::string_view type, const Value& payload) {
    // "news" stands where a reply has the id of its question. It skips _later and can be read at
    // once.
    if (wire && !wire->is_deaf) wire->coming.push_back(Protocol::encode(type, "news", payload));
}
void TestRealm::tell_client(std::string_view type, const Value& payload) { _send(_wire(false), type, payload); }
void TestRealm::tell_session(std::string_view type, const Value& payload) { _send(_wire(true), type, payload); }

void TestRealm::tell_raw(std::string frame) {
    if (Wire* wire = _wire(false)) wire->coming.push_back(std::move(frame));
}

void TestRealm::answer_at_version(int v) {
    // It needs a line to the director, and uses the id of the newest message heard on whichever
    // line, pings included.
    _wire(true)->coming.push_back(Protocol::encode_at(v, "anything", _question, Value::object()));
}

void TestRealm::hang_up_on_client() {
    if (Wire* wire = _wire(false)) wire->state = SocketClient::CLOSED;
}

void TestRealm::go_away() {
    // Closing the wires alone would let the client straight back in; refusing keeps it out until
    // come_back.
    to_director = to_areas = Lines::REFUSED;
    for (const auto& one : _wires)
        if (const auto wire = one.lock()) wire->state = SocketClient::CLOSED;
}
void TestRealm::come_back() { to_director = to_areas = Lines::OPEN; }

void TestRealm::change_address() {
    // The state stays as it is, so the client can tell by the silence alone. Lines opened
    // afterwards work.
    for (const auto& one : _wires)
        if (const auto wire = one.lock()) wire->is_deaf = true;
}

int TestRealm::count(std::string_view type) const {
    return static_cast<int>(std::count(asked.begin(), asked.end(), type));
}

// --- What the player does and sees ---

void TestRealm::sign_in() {
    PlayerAccount account;
    account.id = "ada";
    account.session_token = "token";
    session.records().save_session(account);
    session.start_session();
    run_until([this] { return session.state() == AccountSession::SIGNED_IN; });
}

void TestRealm::enter(ClientSettings settings) {
    client = std::make_unique<ClientMain>(session, std::move(settings), line());
    AreaEvents& events = client->events;
    // The handlers are connected before start, so that told has the first news too.
    events.connection_changed.connect([this](const std::string& state, const std::string& notice) {
        told.push_back(notice.empty() ? state : state + ": " + notice);
    });
    events.join_refused.connect([this](const JoinRefusal& refusal) { told.push_back("refused " + refusal.code); });
    client->knocking->house_notice.connect([this](const std::string& message) { told.push_back("house: " + message); });
    events.portal_blocked.connect([this](const std::string& message) { told.push_back("blocked: " + message); });
    events.area_lost.connect([this](const std::string& message) {
        told.push_back("lost: " + message);
        client.reset();
    });
    client->start();
}

void TestRealm::frame(std::int64_t ms) {
    // The clock goes first, so that _carry delivers what is due by the new time and session and
    // client read it in this same frame. What they send now is answered in the next frame at the
    // earliest.
    clock.advance_ms(ms);
    _carry();
    session.frame();
    if (client) client->frame(static_cast<double>(ms) / 1000);
    Tasks::run_frame();
    Deferred::run();
}

void TestRealm::run_ms(std::int64_t ms) {
    // It rounds up to whole frames: 50 ms become three frames, 60 ms.
    for (std::int64_t gone = 0; gone < ms; gone += FRAME_MS) frame();
}

std::int64_t TestRealm::run_until(const std::function<bool()>& so, std::int64_t within_ms) {
    for (std::int64_t gone = 0; gone <= within_ms; gone += FRAME_MS) {
        // It asks before the first frame, so what is already true takes 0 ms. A limit of 40 asks
        // at 0, 20 and 40.
        if (so()) return gone;
        frame();
    }
    return -1;
}
