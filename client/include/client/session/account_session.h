// The player's account on a realm: the link to its director, who is signed in, and what the device remembers of it.
// With a managed session, a lost link is called again and the player signed in again, for as long as it takes.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "client/session/device_choices.h"
#include "client/session/director_link.h"
#include "client/session/player_account.h"
#include "client/session/realm_records.h"
#include "core/arguments.h"
#include "core/signal.h"
#include "core/task.h"

class AccountData;
class AreaRequests;
class FloorCache;
class IslandStore;
class SignIn;

class AccountSession {
public:
    // Others read the numbers.
    enum SessionState { BOOT = 0, RESTORING = 1, SIGNED_IN = 2, NO_ACCOUNT = 3, OFFLINE = 4 };

    static constexpr std::int64_t CONNECT_MS = 15'000;
    static constexpr std::int64_t EAGER_CONNECT_MS = 5000;
    static constexpr std::int64_t EAGER_RETRY_MS = 2000;
    static constexpr std::int64_t PROBE_MS = 5000;

    explicit AccountSession(OpenLine open_line = open_socket);
    ~AccountSession();
    AccountSession(const AccountSession&) = delete;
    AccountSession& operator=(const AccountSession&) = delete;

    void configure(const Arguments& arguments, const std::string& label = "session");  // picks the director
    void frame();  // once a frame, before the area's client and the tasks

    SessionState state() const { return _state; }
    DirectorLink director;
    std::string own_url;        // of the realm that this run was started with, else of the build's own
    bool is_elsewhere() const;  // than where the build goes by itself: there must be a way to other realms
    DeviceChoices choices;
    RealmRecords records() const { return RealmRecords(director.url); }

    const std::unique_ptr<SignIn> sign_in;
    const std::unique_ptr<AccountData> data;
    const std::unique_ptr<AreaRequests> areas;
    const std::unique_ptr<IslandStore> islands;  // the areas around the last one are still known in the next
    const std::unique_ptr<FloorCache> floors;    // the title fills it, and the clients of all areas take from it

    // Who is signed in; until the realm has said so, whom the device remembers.
    const PlayerAccount& account() const { return _account; }
    // The one way in: the account is kept on the device, signed in again after every loss, and told of.
    void adopt(PlayerAccount account);
    // The one way out, here and on the device.
    enum class Farewell { SIGNED_OUT, DELETED, REFUSED };
    void forget(Farewell why = Farewell::SIGNED_OUT);
    // Changes what is known of an account, unless somebody else is signed in by now.
    void amend(const AccountId& whose, const std::function<void(PlayerAccount&)>& change);

    // Managed from now on: it signs in whom the device remembers, or else whose session is handed over. That can be
    // somebody else by now, so whoever only wants to try again hurries.
    void start_session(const std::string& handed_over = {});
    Task<bool> switch_realm(std::string new_url);  // false for a director that this build doesn't speak with
    Task<bool> connect_and_wait(std::int64_t timeout_ms = CONNECT_MS);
    void note_realm_unreachable();  // the link may look open still
    void set_eager_reconnect(bool on);
    void hurry();           // calls a director that is away at once, and begins the waits between its calls anew
    void probe_director();  // whether it still answers
    static std::int64_t retry_delay_ms(int attempt, bool eager = false);

    // Questions always bring an answer. `ask_signed` asks in the account's name.
    Task<DirectorAnswer> ask(std::string type, Value payload = Value::object(),
                             std::int64_t timeout_ms = DirectorLink::ANSWER_MS);
    Task<DirectorAnswer> ask_signed(std::string type, Value payload = Value::object(),
                                    std::int64_t timeout_ms = DirectorLink::ANSWER_MS);
    bool tell_signed(std::string_view type, Value payload);
    bool send_client_report(Value payload) { return tell_signed("client_report", std::move(payload)); }

    Signal<SessionState> state_changed;
    Signal<bool> director_state_changed;  // whether the link is open
    Signal<> session_invalid;             // signed out by the director
    Signal<> client_outdated;
    Signal<> account_deleted;
    Signal<const std::string&> display_name_changed;
    Signal<bool> plays_tag_changed;
    Signal<const Value&> appearance_changed;
    Signal<const std::string&, const std::string&> area_content_digest_changed;  // area, digest
    Signal<const std::string&, const std::string&, int> realm_notice;            // kind, words, seconds of grace
    Signal<const std::string&, int> server_updating;                             // words, expected seconds
    Signal<const Value&> quest_update_received;

    // For the features of the session: runs to its end, also when whoever asked for it has gone.
    template <class T>
    Task<T> see_through(Task<T> task) {
        Await result(task.for_wait());
        _tasks.start(std::move(task));
        co_return co_await result;
    }
    // The same for a sign-in that takes the place of all others meanwhile. Not while `is_signing_in`.
    Task<DirectorAnswer> sign_in_through(std::function<Task<DirectorAnswer>()> way);
    bool is_signing_in() const { return _flow_running; }

private:
    void _hear_news();
    void _name(std::string_view request) const;
    Task<> _restore();
    Task<bool> _sign_in_again();
    Task<> _probe();
    void _begin_flow();
    void _land(bool was_told);
    void _go_offline();
    void _schedule_retry();
    void _take(PlayerAccount next);
    void _save() const;
    void _set_state(SessionState state);

    PlayerAccount _account;
    std::string _handed_over;  // a session for when the device has none that the realm knows
    SessionState _state = BOOT;
    bool _managed = false;
    bool _flow_running = false;  // a sign-in that nobody has typed, or a platform's
    bool _probe_running = false;
    bool _eager = false;
    bool _was_connected = false;
    bool _names_requests = false;  // in the log, for tests from end to end
    int _reconnect_attempt = 0;
    std::int64_t _next_retry_at_ms = 0;
    TaskOwner _tasks;
};
