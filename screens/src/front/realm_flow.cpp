/*
 * Names the realm the player is at, remembers a join it refused, and moves the player to another
 * realm. A refusal comes in from the area, is kept here with its retry time, and is shown on the
 * title that stands then or on one made later. While the runner is played for a full realm, a ping
 * loop asks for news, and the answers come back through the directory's signal. Each new title has
 * to go through wire_title, and each opened area through wire_area, or their signals reach nothing
 * here.
 */
#include "screens/front/realm_flow.h"

#include <algorithm>
#include <utility>

#include "client/area_events.h"
#include "client/link/realm_notice.h"
#include "client/session/account_session.h"
#include "client/session/device_choices.h"
#include "client/session/device_records.h"
#include "client/session/realm_address.h"
#include "core/clock.h"
#include "core/log.h"
#include "core/page.h"
#include "core/text.h"
#include "screens/front/realm_rows.h"
#include "screens/front/realm_screen.h"
#include "screens/front/title_screen.h"
#include "screens/runner/offline_runner.h"
#include "ui/screen.h"

namespace {

const RealmRow* row_of(const std::vector<RealmRow>& rows, const std::string& director) {
    const auto row =
        std::find_if(rows.begin(), rows.end(), [&director](const RealmRow& one) { return one.director == director; });
    return row == rows.end() ? nullptr : &*row;
}

// The page opens anew, and takes the realm from its own address.
void reload_page_for(const std::string& director) {
    // Saved before the page is left, since no code here can be counted on after that. The address
    // is percent-encoded because it has colons and slashes of its own and has to fit in one query
    // value.
    DeviceRecords::save_server_choice(director);
    const std::string address =
        Page::member("location", "pathname").as_text() + "?director=" + Text::percent_encode(director);
    Page::call("pageBack", "leave", {address});
}

}  // namespace

RealmFlow::RealmFlow(AccountSession& session, Layer& layer, Screens& screens)
    : directory(session.director), _session(session), _layer(layer), _screens(screens) {
    // The directory is a part of this object, so its connections need no _life. The session is
    // only referred to, and connections to it carry _life so that they end with this object.
    directory.directory_changed.connect([this] { _refresh_names(); });
    directory.info_changed.connect(
        [this](const std::string& director, const std::optional<RealmInfo>& info) { _take_info(director, info); });
    session.state_changed.connect(_life, [this](AccountSession::SessionState state) {
        if (state == AccountSession::NO_ACCOUNT || state == AccountSession::OFFLINE) clear_refusal();
    });
    session.realm_notice.connect(_life, [this](const std::string&, const std::string& words, int) {
        _last_words = words.empty() ? "This realm is closing soon — what you have made is kept." : words;
        _screens.say(_last_words);
    });
    session.director_state_changed.connect(_life, [this](bool is_open) {
        TitleScreen* const title = _screens.title();
        // Takes away only the words that were said here: if the title has been given another
        // notice since, that one stays.
        if (is_open && title && title->notice() == _last_words) title->clear_notice();
    });
}

void RealmFlow::boot() { directory.fetch(); }

// --- What it is called ---

std::string RealmFlow::realm_name(std::string director) const {
    if (director.empty()) director = _session.director.url;
    // The first source that knows the realm gives the name: the site's list, the developers' rows,
    // this machine, what the realm tells of itself, and at last a name made from the address.
    for (const auto* const rows : {&directory.realms(), &RealmList::dev_rows()})
        if (const RealmRow* const row = row_of(*rows, director)) return row->name;
    if (RealmRows::is_on_this_machine(director)) return "Local";
    const std::optional<RealmInfo> info = directory.info_of(director);
    return info && !info->name.empty() ? info->name : RealmList::name_from_director(director);
}

std::string RealmFlow::realm_kind_words() const {
    const std::string& here = _session.director.url;
    // Dev is settled before the list is looked at, so a realm that is in both counts as dev. One
    // that is in neither is private.
    const bool is_dev = row_of(RealmList::dev_rows(), here) || RealmRows::is_on_this_machine(here);
    const RealmRow* const row = row_of(directory.realms(), here);
    return std::string(RealmRows::kind_words(is_dev ? "dev" : row ? row->kind : "private"));
}

void RealmFlow::_refresh_names() {
    if (TitleScreen* const title = _screens.title()) title->set_realm_name(realm_name());
}

// --- A join that it refused ---

void RealmFlow::wire_title(TitleScreen& title) {
    title.set_realm_name(realm_name());
    title.realm_pressed.connect(_life, [this] { open_screen(); });
    title.realm_retry.connect(_life, [this] { retry_now(); });
    // The alternatives are read when the button is pressed, not when it is wired, so they are
    // those of the latest refusal.
    title.realm_choose.connect(_life, [this] { open_screen(_refusal.alternatives); });
    title.realm_offline.connect(_life, [this] { play_offline(); });
    // A refusal may be older than this title, which then has to be told of it here.
    if (!RealmNotice::kind_of(_refusal).empty()) title.show_realm_notice(_refusal, _retry_at_ms);
}

void RealmFlow::wire_area(AreaEvents& area) {
    area.join_refused.connect(_life, [this](const JoinRefusal& refusal) { _take_refusal(refusal); });
    area.area_changed.connect(_life, [this](const std::string&) { clear_refusal(); });
}

// Its words were said at the title's foot, as with any loss: here they belong into the box.
void RealmFlow::after_area_lost() {
    TitleScreen* const title = _screens.title();
    if (title && !RealmNotice::kind_of(_refusal).empty()) title->show_realm_notice(_refusal, _retry_at_ms);
}

void RealmFlow::_take_refusal(const JoinRefusal& refusal) {
    const std::int64_t now_ms = Clock::now_ms();
    _refusal = refusal;
    _retry_at_ms = -1;
    // Set by the first refusal of a row and kept through the retries, so the wait can depend on
    // how long this has gone on. Refused at 10000 ms and again at 70000, the second call passes on
    // 60000.
    if (_refusal_since_ms < 0) _refusal_since_ms = now_ms;
    if (RealmNotice::kind_of(refusal).empty()) return;

    // The random part spreads out players who were refused at the same moment, so that they don't
    // all come back together.
    const auto jitter = static_cast<int>(_random.whole(-RealmNotice::JITTER_SEC, RealmNotice::JITTER_SEC));
    const int wait_sec = RealmNotice::next_retry_sec(refusal, now_ms - _refusal_since_ms, jitter);
    // A negative wait means no automatic try, and leaves the time at -1. With now at 50000 and a
    // wait of 20 s it becomes 70000.
    if (wait_sec >= 0) _retry_at_ms = now_ms + std::int64_t{wait_sec} * 1000;
    Log::line("[realms] first join refused: %s (%s) — %s", refusal.code, refusal.reason,
              wait_sec < 0 ? "no automatic try" : Text::format("trying again in %d s", wait_sec));
}

void RealmFlow::clear_refusal() {
    _refusal = {};
    // -1 means "none" for both times. The next refusal starts a new row of tries.
    _refusal_since_ms = _retry_at_ms = -1;
    TitleScreen* const title = _screens.title();
    if (title && title->has_realm_notice()) title->clear_realm_notice();
}

void RealmFlow::retry_now() {
    // start() does nothing unless the player is signed in, so the notice is dropped rather than
    // left with a button that has no effect.
    if (_session.state() != AccountSession::SIGNED_IN) return clear_refusal();
    // Only the time is cleared. The refusal and its beginning stay, so that another refusal counts
    // on from the first.
    _retry_at_ms = -1;
    _screens.start();
}

// --- Behind a full realm ---

void RealmFlow::play_offline() {
    // Cleared for each round of play, since _take_info tells the runner of a free place only once.
    // The runner is opened before the watch starts because an answer that finds no runner is
    // dropped.
    _place_open = false;
    _screens.open_runner(true);
    _watch.start(_watch_for_a_place());
}

// Has no end of its own: runner_closed stops it. The pings return nothing here; their answers
// arrive in _take_info.
Task<> RealmFlow::_watch_for_a_place() {
    constexpr std::int64_t FULL_POLL_MS = 20'000;
    for (;;) {
        directory.ping(_session.director.url, true);
        co_await Wait::ms(FULL_POLL_MS);
    }
}

void RealmFlow::_take_info(const std::string& director, const std::optional<RealmInfo>& info) {
    // The realm screen pings the other realms through the same directory, and their answers come
    // by here too.
    if (director != _session.director.url) return;
    _refresh_names();
    OfflineRunner* const runner = _screens.runner();
    if (!runner || !runner->is_full_mode() || _place_open || !RealmList::has_room(RealmList::word_for(info))) return;
    _place_open = true;
    runner->set_place_open(true);
}

void RealmFlow::runner_closed(bool went_in) {
    _watch.end();
    // Tries again only if the player went in and a place had been found. The title is already back
    // by then, because close_runner shows it before it calls this.
    if (went_in && std::exchange(_place_open, false) && _session.state() == AccountSession::SIGNED_IN) retry_now();
}

// --- To another realm ---

void RealmFlow::open_screen(const Value::Array& alternatives) {
    if (_screen) return;
    const bool is_signed_in = _session.state() == AccountSession::SIGNED_IN;
    // A player who is not signed in gets the list for those under 13. One who is signed in but has
    // given no age yet does not.
    RealmScreen& screen = _layer.make<RealmScreen>(
        directory, RealmScreen::Options{.current = _session.director.url,
                                        .alternatives = alternatives,
                                        .dev = DevMode::on(),
                                        .under_13 = !is_signed_in || _session.account().under_13.value_or(false),
                                        .own = _session.own_url});
    screen.chosen.connect(_life, [this](const std::string& director) { switch_to(director); });
    screen.invite_entered.connect(
        _life, [this](const std::string& director, const std::string& code) { switch_to(director, code); });
    screen.closed.connect(_life, [this] { close_screen(); });
    _screen = screen;
}

void RealmFlow::close_screen() {
    // Freed later, not at once, because this also runs inside the screen's own signals.
    if (_screen) _screen->free_later();
    _screen = nullptr;
}

void RealmFlow::switch_to(std::string director, const std::string& invite_code) {
    close_screen();
    _screens.back_to_title();
    // The same realm without a code needs no switch, and the player is just back at the title.
    // With a code it goes on, so that the code gets stored.
    if (director == _session.director.url && invite_code.empty()) return;
    if (!RealmAddress::director_url_allowed(director)) return;

    clear_refusal();
    // Stored under the new realm before leaving, since neither the reload nor the switch carries
    // the code along.
    if (!invite_code.empty()) RealmRecords(director).set_pending_invite(invite_code);
    Page::exists() ? reload_page_for(director) : _tasks.start(_switch(std::move(director)));
}

Task<> RealmFlow::_switch(std::string director) {
    co_await _session.switch_realm(std::move(director));
    // Has to wait for the switch: realm_name() reads the address from the session.
    _refresh_names();
}
