// An area in the test's hands: its lines end here, and its time moves by hand.
#pragma once

#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/clock.h"
#include "core/log.h"
#include "core/value.h"
#include "server/area_server.h"

struct Message {
    std::string type;
    Value payload;
    std::string id;
    std::int64_t v = 0;
};

// What went out, oldest first.
struct Messages : std::vector<Message> {
    Messages of(std::string_view type) const;
    std::vector<std::string> types() const;
    // The newest one's payload; null when there is none.
    const Value& last(std::string_view type) const;
};

class TestArea {
public:
    // Without a director when `arguments` hold `standalone`.
    explicit TestArea(const Value& saved = Value::object(), std::vector<std::string> arguments = {});
    ~TestArea();

    Clock::ByHand clock;
    std::vector<std::string> log;

private:
    Log::Catch _catch;

public:
    AreaServer area;

    void tick(int times = 1);  // 50 ms each
    void run_ms(std::int64_t ms) { tick(static_cast<int>(ms / 50)); }
    bool logged(std::string_view part) const;
    void forget();  // all that was logged and heard

    // The players' ends.
    PeerId connect();
    void hang_up(PeerId peer);
    void say(PeerId peer, std::string_view type, const Value& payload = Value::object());
    void say_raw(PeerId peer, std::string text);
    Messages& heard(PeerId peer) { return _players.heard[peer]; }
    bool is_hung_up_on(PeerId peer) const { return _players.closed.contains(peer); }
    void refuse_frames(bool refuse) { _players.refuses = refuse; }
    void be_late(PeerId peer) { _players.late = peer; }                                         // 0: nobody is
    std::size_t marked_behind(PeerId peer) { return std::exchange(_players.marked[peer], 0); }  // so many messages

    // The director's end.
    void cut_director() { _director.state = SocketClient::CLOSED; }  // the area notices in its next tick
    void lose_director();
    void regain_director();  // opens the line again and registers the area
    void tell(std::string_view type, const Value& payload = Value::object()) { tell_as("d", type, payload); }
    void tell_as(std::string_view id, std::string_view type, const Value& payload = Value::object());
    Messages& asked() { return _director.heard; }
    void grant(std::string_view text, std::string_view account, Value more = Value::object());
    bool is_director_called() const { return _director.state == SocketClient::CONNECTING; }
    void answer_call() { _director.state = SocketClient::OPEN; }

    // Connects and says hello for the account, which gets the body "p-" and its name.
    PeerId join(std::string_view account, const Value& hello = Value::object());
    ComplexItem& body(std::string_view account) { return *area.body_of(AccountId(account)); }

private:
    struct Players {
        std::deque<SocketServer::Event> coming;
        std::map<PeerId, Messages> heard;
        std::map<PeerId, bool> closed;
        std::map<PeerId, std::size_t> marked;
        bool refuses = false;
        PeerId late = 0;
        PeerId last = 0;
    };
    struct Director {
        SocketClient::State state = SocketClient::CLOSED;
        std::deque<std::string> coming;
        Messages heard;
    };
    class PlayerEnd;
    class DirectorEnd;
    Lines _lines();

    Players _players;
    Director _director;
};
