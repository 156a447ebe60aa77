#include "client/session/account_session.h"

#include <algorithm>
#include <utility>

#include "client/ground/floor_cache.h"
#include "client/session/account_data.h"
#include "client/session/area_requests.h"
#include "client/session/device_records.h"
#include "client/session/realm_address.h"
#include "client/session/sign_in.h"
#include "client/travel/island_store.h"
#include "core/clock.h"
#include "core/files.h"
#include "core/log.h"
#include "core/page.h"
#include "core/text.h"

AccountSession::AccountSession(OpenLine open_line)
    : director(std::move(open_line)),
      own_url(RealmAddress::default_director_url()),
      sign_in(std::make_unique<SignIn>(*this)),
      data(std::make_unique<AccountData>(*this)),
      areas(std::make_unique<AreaRequests>(*this)),
      islands(std::make_unique<IslandStore>()),
      floors(std::make_unique<FloorCache>()) {
    director.outdated.connect([this] { client_outdated(); });
    _hear_news();
}

AccountSession::~AccountSession() = default;

void AccountSession::_hear_news() {
    director.on("area_content_digest", [this](const Value& payload) {
        area_content_digest_changed(text_of(payload, "areaId"), text_of(payload, "digest"));
    });
    director.on("realm_notice", [this](const Value& payload) {
        realm_notice(text_of(payload, "kind"), text_of(payload, "message"), int_of<int>(payload, "graceSec"));
    });
    director.on("server_updating", [this](const Value& payload) {
        server_updating(payload["message"].as_text("The realm is updating"), int_of<int>(payload, "expectedSec", 90));
    });
    director.on("quest_update", [this](const Value& payload) { quest_update_received(payload); });
}

void AccountSession::configure(const Arguments& arguments, const std::string& label) {
    director.label = label;
    const bool on_page = Page::exists();
    const std::string asked = Text::trim(on_page ? Page::query("director") : arguments.get("director"));
    if (RealmAddress::director_url_allowed(asked)) {
        director.url = asked;
    } else {
        if (!asked.empty())
            Log::line("[%s] ignoring %sdirector=%s — not one of this build's realms", label, on_page ? "?" : "--",
                      asked);
        director.url = RealmAddress::default_director_url();
        const std::string chosen = DeviceRecords::load_server_choice();
        if (RealmAddress::director_url_allowed(chosen)) {
            Log::line("[%s] server choice: %s", label, chosen);
            director.url = chosen;
        } else if (!chosen.empty()) {
            Log::line("[%s] ignoring stored server choice %s — not one of this build's realms", label, chosen);
        }
    }
    // A page is the realm's from which it came, wherever it has been sent since.
    const std::string own =
        on_page ? Text::replace(Text::replace(Page::origin(), "http", "ws"), "localhost", "127.0.0.1") : asked;
    if (RealmAddress::director_url_allowed(own)) own_url = own;

    if (!BuildSettings::DEBUG) return;
    const PlayerFiles::Found told = PlayerFiles::read("director_override.txt");
    _names_requests = static_cast<bool>(told);
    const std::string instead = Text::trim(told.content);
    if (instead.empty()) return;
    Log::line("[tev-e2e] director override: %s", instead);
    director.url = own_url = instead;
}

bool AccountSession::is_elsewhere() const {
    const std::string by_itself = RealmAddress::default_director_url();
    return director.url != by_itself || own_url != by_itself;
}

// --- The link, and who looks after it ---

void AccountSession::frame() {
    director.poll();

    const bool connected = director.is_open();
    if (std::exchange(_was_connected, connected) != connected) director_state_changed(connected);
    if (!_managed || _flow_running) return;
    if (!connected && (_state == SIGNED_IN || _state == NO_ACCOUNT)) _go_offline();

    if (_state == OFFLINE && Clock::now_ms() >= _next_retry_at_ms) {
        ++_reconnect_attempt;
        _schedule_retry();
        _tasks.start(_restore());
    }
}

std::int64_t AccountSession::retry_delay_ms(int attempt, bool eager) {
    if (eager) return EAGER_RETRY_MS;
    return std::min<std::int64_t>(2000LL << std::clamp(attempt, 0, 6), 30'000);
}

void AccountSession::_schedule_retry() {
    _next_retry_at_ms = Clock::now_ms() + retry_delay_ms(_reconnect_attempt, _eager);
}

void AccountSession::_go_offline() {
    _schedule_retry();
    _set_state(OFFLINE);
}

void AccountSession::set_eager_reconnect(bool on) {
    _eager = on;
    if (on && _state == OFFLINE) _next_retry_at_ms = std::min(_next_retry_at_ms, Clock::now_ms() + EAGER_RETRY_MS);
}

void AccountSession::hurry() {
    _reconnect_attempt = 0;
    if (_state == OFFLINE) _tasks.start(_restore());
}

void AccountSession::note_realm_unreachable() {
    director.close();
    if (_managed && !_flow_running) _go_offline();
    hurry();
}

Task<bool> AccountSession::connect_and_wait(std::int64_t timeout_ms) {
    director.connect();
    _was_connected = false;
    const std::int64_t since_ms = Clock::now_ms();
    while (director.state() == SocketClient::CONNECTING &&
           Clock::now_ms() - since_ms <= (_eager ? std::min(timeout_ms, EAGER_CONNECT_MS) : timeout_ms))
        co_await Wait::next_frame();
    co_return director.is_open();
}

// --- Signing in by itself ---

void AccountSession::start_session(const std::string& handed_over) {
    _managed = true;
    DeviceRecords::clear_age_band();
    _reconnect_attempt = 0;
    _next_retry_at_ms = 0;
    // Its name can be shown while the realm is called. It counts as signed in only when the realm has said so.
    _account = PlayerAccount::from_record(records().session());
    _handed_over = handed_over;
    _tasks.start(_restore());
}

void AccountSession::_begin_flow() {
    _flow_running = true;
    _set_state(RESTORING);
}

// Without a director there is nobody who could tell whether there is an account.
void AccountSession::_land(bool was_told) {
    _flow_running = false;
    if (_managed && !(was_told && director.is_open())) return _go_offline();
    if (_state != SIGNED_IN) _set_state(NO_ACCOUNT);
}

Task<> AccountSession::_restore() {
    if (_flow_running) co_return;
    _begin_flow();
    _land(co_await connect_and_wait() && co_await _sign_in_again());
}

// As whoever it was, or else as the platform says. False when the realm has not told whether it knows the account.
Task<bool> AccountSession::_sign_in_again() {
    while (_account.is_signed_in() || !_handed_over.empty()) {
        if (!_account.is_signed_in()) _account.session_token = std::exchange(_handed_over, {});
        const std::string token = _account.session_token;
        const DirectorAnswer answer = co_await sign_in->whoami();
        if (_account.session_token != token) co_return true;  // somebody has signed in by hand meanwhile
        if (answer.is("account_info")) {
            _reconnect_attempt = 0;
            PlayerAccount known = _account;
            known.take_info(answer.payload);
            data->take_seen(known.id, answer.payload);
            adopt(std::move(known));
            co_return true;
        }
        if (!answer.is_error("UNAUTHENTICATED")) co_return false;
        forget();
    }
    co_await sign_in->sign_in_silently();
    co_return true;
}

Task<DirectorAnswer> AccountSession::sign_in_through(std::function<Task<DirectorAnswer>()> way) {
    _begin_flow();
    DirectorAnswer answer = co_await way();
    _land(true);
    co_return answer;
}

Task<bool> AccountSession::switch_realm(std::string new_url) {
    new_url = Text::trim(new_url);
    if (!RealmAddress::director_url_allowed(new_url)) {
        Log::line("[%s] not switching to %s — not one of this build's realms", director.label, new_url);
        co_return false;
    }
    while (_flow_running) co_await Wait::next_frame();

    DeviceRecords::save_server_choice(new_url == RealmAddress::default_director_url() ? "" : new_url);
    director.drop();
    _was_connected = false;
    director.url = new_url;
    _account = PlayerAccount();
    const std::string key = RealmAddress::realm_key(new_url);
    Log::line("[%s] switched realm: %s (store %s)", director.label, new_url, key.empty() ? "the live paths" : key);
    _state = BOOT;
    start_session();
    co_return true;
}

void AccountSession::probe_director() {
    if (!_probe_running && director.is_open() && _account.is_signed_in()) _tasks.start(_probe());
}

// A director that doesn't answer loses the link by it, and one that knows the account no more signs the player out.
Task<> AccountSession::_probe() {
    _probe_running = true;
    co_await ask_signed("whoami", Value::object(), PROBE_MS);
    _probe_running = false;
}

// --- Questions ---

void AccountSession::_name(std::string_view request) const {
    if (_names_requests) Log::line("[tev-e2e] request type=%s", request);
}

Task<DirectorAnswer> AccountSession::ask(std::string type, Value payload, std::int64_t timeout_ms) {
    _name(type);
    const std::string token = text_of(payload, "sessionToken");
    DirectorAnswer answer = co_await director.ask(std::move(type), std::move(payload), timeout_ms);
    // A late answer about somebody who was signed in before says nothing of whoever is now.
    if (answer.is_error("UNAUTHENTICATED") && _state == SIGNED_IN && token == _account.session_token)
        forget(Farewell::REFUSED);
    co_return answer;
}

Task<DirectorAnswer> AccountSession::ask_signed(std::string type, Value payload, std::int64_t timeout_ms) {
    payload.set("sessionToken", _account.session_token);
    return ask(std::move(type), std::move(payload), timeout_ms);
}

bool AccountSession::tell_signed(std::string_view type, Value payload) {
    if (!_account.is_signed_in()) return false;
    _name(type);
    payload.set("sessionToken", _account.session_token);
    return director.tell(type, payload);
}

// --- The account ---

void AccountSession::adopt(PlayerAccount next) {
    _managed = true;
    _handed_over.clear();
    _take(std::move(next));
    _save();
    DeviceRecords::note_realm_used(director.url);
    _set_state(SIGNED_IN);
}

void AccountSession::amend(const AccountId& whose, const std::function<void(PlayerAccount&)>& change) {
    if (!_account.is_signed_in() || _account.id != whose) return;
    PlayerAccount next = _account;
    change(next);
    _take(std::move(next));
    _save();
}

void AccountSession::forget(Farewell why) {
    // The device may remember somebody else than who came with a token.
    if (text_of(records().session(), "sessionToken") == _account.session_token) records().forget_session();
    _account = PlayerAccount();
    if (why == Farewell::DELETED) account_deleted();
    if (!_flow_running) _set_state(NO_ACCOUNT);
    if (why == Farewell::REFUSED) session_invalid();
}

void AccountSession::_set_state(SessionState state) {
    if (std::exchange(_state, state) != state) state_changed(state);
}

void AccountSession::_take(PlayerAccount next) {
    const PlayerAccount was = std::exchange(_account, std::move(next));
    if (_account.display_name != was.display_name) display_name_changed(_account.display_name);
    if (_account.plays_tag != was.plays_tag) plays_tag_changed(_account.plays_tag);
    if (_account.appearance != was.appearance) appearance_changed(_account.appearance);
}

void AccountSession::_save() const {
    if (!records().save_session(_account)) Log::warning("[%s] could not persist session file", director.label);
    DeviceRecords::save_profile(_account, director.url);
}
