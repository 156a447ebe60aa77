// A realm in the test's hands: a director and areas at the other ends of the client's lines. Time moves by hand.
// Whatever nobody has told it to do otherwise, it does well.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "client/client_main.h"
#include "client/session/account_session.h"
#include "core/clock.h"
#include "core/log.h"
#include "rules/wire/protocol.h"

// What comes back for a message. A reply without a type never comes.
struct Reply {
    std::string type;
    Value payload = Value::object();
    std::int64_t after_ms = 0;
    bool hangs_up = false;  // after it

    static Reply error(std::string_view code, std::string_view message = "", Value more = Value::object());
    static Reply silence() { return {}; }
    static Reply hang_up() { return {.type = {}, .hangs_up = true}; }
};

class TestRealm {
public:
    static constexpr std::int64_t FRAME_MS = 20;

    enum class Lines { OPEN, REFUSED, SWALLOWED };  // swallowed: nobody answers the call

    TestRealm();
    ~TestRealm();

    Clock::ByHand clock;
    std::vector<std::string> log;

private:
    struct Device {  // with nothing on it
        Device();
        ~Device();
        std::string folder;
    } _device;
    Log::Catch _catch;

public:
    // How it answers, by the type of the question; those of the area are "hello" and whatever the client sends there.
    std::map<std::string, std::function<Reply(const Value& payload)>> answers;
    std::map<std::string, Reply> replies;  // the same for one fixed answer
    Lines to_director = Lines::OPEN;
    Lines to_areas = Lines::OPEN;
    bool refuses_frames = false;
    bool is_silent = false;  // the area says nothing by itself

    void go_away();  // hangs up on everybody
    void come_back();
    void change_address();  // the device's: the lines that are open stay so, and nothing gets through them any more
    void tell_client(std::string_view type, const Value& payload = Value::object());   // from the area
    void tell_session(std::string_view type, const Value& payload = Value::object());  // from the director
    void tell_raw(std::string frame);
    void answer_at_version(int v);  // the question that is being asked
    void hang_up_on_client();

    std::vector<std::string> asked;          // of the director, by type
    std::vector<std::string> heard;          // by the area
    std::map<std::string, Value> last;       // the newest payload of each type, wherever it went
    int count(std::string_view type) const;  // among those asked

    OpenLine line();

    AccountSession session;
    std::unique_ptr<ClientMain> client;  // gone with its area, as the shell does it
    std::vector<std::string> told;       // what the player reads, oldest first
    std::vector<std::string> take_told() { return std::exchange(told, {}); }

    void sign_in();  // with a stored session
    void enter(ClientSettings settings = {});
    void join() { sign_in(), enter(), run_ms(200), told.clear(), asked.clear(), heard.clear(); }
    void frame(std::int64_t ms = FRAME_MS);
    void run_ms(std::int64_t ms);
    // How long it took, or -1 when it didn't come to it in time.
    std::int64_t run_until(const std::function<bool()>& so, std::int64_t within_ms = 120'000);

private:
    struct Wire {
        bool to_director;
        int port = 0;
        bool is_deaf = false;
        SocketClient::State state = SocketClient::CONNECTING;
        std::deque<std::string> coming;
    };
    class End;
    struct Later {
        std::int64_t due_ms;
        std::weak_ptr<Wire> wire;
        std::string frame;
        bool hangs_up;
    };

    Reply _reply(const std::string& type, const Value& payload, const Wire& wire);
    void _hear(const std::shared_ptr<Wire>& wire, const std::string& frame);
    void _carry();
    void _send(Wire* wire, std::string_view type, const Value& payload);
    Wire* _wire(bool to_director) const;

    std::vector<std::weak_ptr<Wire>> _wires;
    std::vector<Later> _later;
    int _areas = 0;
    std::string _question;  // its id
};
