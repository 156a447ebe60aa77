/*
 * Decides which front screen is up: the title, the account screens, the question of age, the
 * runner, or none while the player is in an area. Changes of the session come in through _follow,
 * and presses on the title mostly lead to start(), which lets nobody into the world until age and
 * welcome are settled. The title and the runner never stand at the same time. The pointer to an
 * open screen also keeps a second one from opening, so whatever closes a screen has to set its
 * pointer to null.
 */
#include "screens/front/screen_flow.h"

#include "client/area_events.h"
#include "client/opening/opening_rules.h"
#include "client/site/world_files.h"
#include "core/clock.h"
#include "core/deferred.h"
#include "screens/account/account_flow.h"
#include "screens/account/age_screen.h"
#include "screens/forms/tev_forms.h"
#include "screens/front/title_screen.h"
#include "screens/player_state.h"
#include "screens/runner/offline_runner.h"
#include "ui/screen.h"

// The realms part is handed this object while it is still being built. That works because its
// constructor only keeps the reference and connects signals; it must not call back yet. The title
// comes last, since it needs the realms part to be ready.
ScreenFlow::ScreenFlow(AccountSession& session, PlayerState& state, CharacterPack& people, Layer& layer,
                       PlayedArea& area, FilmStore* films)
    : realms(session, layer, *this),
      _session(session),
      _state(state),
      _people(people),
      _layer(layer),
      _area(area),
      _films(films) {
    session.state_changed.connect(_life, [this](AccountSession::SessionState now) { _follow(now); });
    session.session_invalid.connect(_life, [this] { _end_area("Signed out"); });
    session.account_deleted.connect(_life, [this] { _end_area("Your account has been deleted"); });
    session.client_outdated.connect(_life, [this] { close_runner(); });  // the title tells what helps
    _show_title();
}

// --- The title ---

void ScreenFlow::_show_title() {
    if (_title || _runner) return;
    TitleScreen& title = _layer.add_at(0, std::make_unique<TitleScreen>(&_state, &_session));
    _title = title;
    // The title may be made while the world is still being prepared, and then has to catch up with
    // the words and the share told so far.
    if (!_preparing.empty()) set_preparing(_preparing, _prepared);
    title.start_pressed.connect(_life, [this] { start(); });
    title.account_pressed.connect(_life, [this] { _open_account(true); });
    title.signup_pressed.connect(_life, [this] { _sign_up(); });
    title.signin_pressed.connect(_life, [this] { _open_account(false); });
    realms.wire_title(title);
}

void ScreenFlow::set_preparing(const std::string& words, float share) {
    _preparing = words;
    _prepared = share;
    if (!_title) return;
    _title->set_preparing(words);
    _title->set_progress(share);
}

void ScreenFlow::say(const std::string& words) {
    constexpr double SECONDS = 7;
    // An area that is open gets the words, otherwise the title. With the runner up there is
    // neither, and they are dropped.
    if (_area.events())
        _area.say(words, SECONDS);
    else if (_title)
        _title->show_notice(words);
}

// --- While there is no way in ---

// The realm may be retried meanwhile: only its answer ends this.
Task<> ScreenFlow::_run_in_a_while() {
    co_await Wait::ms(Clock::ms_of(RunnerRules::GRACE_SEC));
    while (!WorldFiles::are_here()) co_await Wait::ms(500);  // the road is one of them
    // Put off because _grace holds this very task, and a reset here would destroy it while it
    // runs. It comes before the early return so that a later loss of the connection can start a
    // new wait.
    Deferred::call(_life, [this] { _grace.reset(); });
    if (_session.director.is_outdated()) co_return;  // nobody gets in by waiting
    // The state is asked again, as it may have changed during the wait.
    if (RunnerRules::should_open_runner(_session.state(), _area.events(), _runner.get())) open_runner(false);
}

void ScreenFlow::open_runner(bool for_full) {
    if (_runner) return;
    if (_title) _title->free_later();
    _title = nullptr;
    _close_age();
    OfflineRunner& runner = _layer.add_at(0, std::make_unique<OfflineRunner>(&_session));
    _runner = runner;
    runner.closed.connect(_life, [this] { close_runner(); });
    runner.another_realm_asked.connect(_life, [this] { realms.open_screen(); });
    // For a full realm it ends here: the connection is not what is missing, and RealmFlow watches
    // for a free place.
    if (for_full) return runner.set_full(true);
    _session.set_eager_reconnect(true);
    runner.set_realm_back(RunnerRules::realm_reachable(_session.state()));
}

bool ScreenFlow::close_runner() {
    if (!_runner) return false;
    // Read before the runner is let go, and handed on at the end.
    const bool went_in = _runner->went_in();
    _runner->free_later();
    // Has to be null before _show_title, which makes no title while there is a runner.
    _runner = nullptr;
    _session.set_eager_reconnect(false);
    _show_title();
    // Comes after the title is back, because this may go straight into start(), which dissolves
    // that title.
    realms.runner_closed(went_in);
    return true;
}

// --- Who the player is ---

void ScreenFlow::_follow(AccountSession::SessionState state) {
    using enum AccountSession::SessionState;
    // A realm within reach ends the wait for the runner. Going offline begins one only if none is
    // running, so repeated news of it doesn't put the runner off any further.
    if (RunnerRules::realm_reachable(state))
        _grace.reset();
    else if (state == OFFLINE && !_grace)
        _grace.emplace().start(_run_in_a_while());
    if (_runner) _runner->set_realm_back(RunnerRules::realm_reachable(state));
    if (state == SIGNED_IN && !_runner) {
        // Tests whether there is an answer at all, not what it was: a stored "no" counts as
        // answered.
        if (!_session.account().under_13) _ask_age(true);
        // By then an account screen that closes on the same news is gone.
        Deferred::call(_life, [this] { _offer_welcome(); });
    }
    // This question belongs to an account and goes with it. One asked before signing up stays, as
    // there is no account yet anyway.
    if (state == NO_ACCOUNT && _age_is_for_account) _close_age();
}

// With as little typing as the device allows.
void ScreenFlow::_sign_up() {
    // The e-mail form comes first where it is offered, then the platform's own sign-in, and the
    // sign-in form if there is neither.
    if (SignIn::email_signup_offered()) return _open_account(true);
    if (!_session.sign_in->platform_available()) return _open_account(false);
    _tasks.start(_sign_in_by_platform({}));
}

Task<> ScreenFlow::_sign_in_by_platform(AgeAnswer under_13) {
    const DirectorAnswer answer = co_await _session.sign_in->platform_sign_in(under_13);
    if (answer.is("session_created")) {
        if (_title) _title->clear_notice();
        co_return;
    }
    // The first try goes without an age. If the director wants one, the question opens and its
    // answer starts this again with under_13 set, so it is asked only once for a try.
    if (SignIn::needs_age_question(answer) && !under_13) co_return _ask_age(false);
    const std::string words = TevForms::error_message(answer);
    // An answer without words, which the player needn't hear about, ends quietly.
    if (words.empty()) co_return;
    _account ? _account->show_platform_error(words) : say(words);
}

void ScreenFlow::_ask_age(bool for_account) {
    if (_age) return;
    using enum AgeScreen::Mode;
    AgeScreen& screen = _layer.make<AgeScreen>(_session, for_account ? FOR_ACCOUNT : BEFORE_SIGNUP);
    _age = screen;
    _age_is_for_account = for_account;
    screen.closed.connect(_life, [this] { _close_age(); });
    // Uses its own copy of for_account, because _close_age resets the member before the choice is
    // made.
    screen.answered.connect(_life, [this, for_account](bool under_13) {
        _close_age();
        for_account ? _offer_welcome() : _tasks.start(_sign_in_by_platform(under_13));
    });
}

void ScreenFlow::_close_age() {
    if (_age) _age->free_later();
    _age = nullptr;
    _age_is_for_account = false;
}

void ScreenFlow::_open_account(bool signing_up, bool welcome) {
    // Stays shut while the world is being prepared, as start() does.
    if (_account || !_preparing.empty()) return;
    using enum AccountFlow::Opening;
    AccountFlow& screen = _layer.make<AccountFlow>(_session, _people,
                                                   welcome      ? WELCOME
                                                   : signing_up ? SIGN_UP
                                                                : SIGN_IN,
                                                   _films);
    _account = screen;
    screen.set_realm(realms.realm_name(), realms.realm_kind_words());
    screen.platform_sign_in_requested.connect(_life, [this] { _tasks.start(_sign_in_by_platform({})); });
    screen.film_requested.connect(_life, [this](const std::string& slug) { film_requested(slug); });
    screen.realm_requested.connect(_life, [this] { realms.open_screen(); });
    // Both are copied as they are now, so that the handler can tell on closing whether the account
    // has changed and whether the notice is still the same. One that came up meanwhile stays.
    const AccountId who = _session.account().id;
    const std::string read = _title ? _title->notice() : std::string();
    screen.closed.connect(_life, [this, welcome, who, read] {
        _close_account();
        // Whoever has signed in or out here has read what was told before.
        if (_title && _session.account().id != who && _title->notice() == read) _title->clear_notice();
        // Whoever finished the welcome goes on into the world; whoever closed it early stays at
        // the title.
        if (welcome && !_session.account().welcome_pending) start();
    });
}

void ScreenFlow::_close_account() {
    if (_account) _account->free_later();
    _account = nullptr;
}

void ScreenFlow::_offer_welcome() {
    const PlayerAccount& account = _session.account();
    // Everything is checked here because the call may have been put off, and things may have
    // changed since. For under_13 it is enough that an answer exists, whichever it is.
    const bool is_owed = account.welcome_pending && _session.state() == AccountSession::SIGNED_IN && account.under_13;
    if (is_owed && !_age && !_runner && !_area.events()) _open_account(false, true);
}

// --- Into the world and back ---

void ScreenFlow::start() {
    const PlayerAccount& account = _session.account();
    if (_session.state() != AccountSession::SIGNED_IN || !_preparing.empty()) return;
    // Age comes before the welcome, since _offer_welcome does nothing until there is an answer.
    if (!account.under_13) return _ask_age(true);
    if (account.welcome_pending) return _offer_welcome();
    if (_area.events()) return;

    _state.mark_played();
    if (_title) _title->dissolve(OpeningRules::DISSOLVE);
    // The title is let go while it dissolves, so that _show_title can make a new one.
    _title = nullptr;
    _was_given_up = false;
    _area.open();
    AreaEvents* const events = _area.events();
    // Opening may fail and leave no events; then the player gets a title again.
    if (!events) return _show_title();
    events->connection_changed.connect(
        _life, [this](const std::string& state, const std::string&) { _was_given_up = state == "LOST"; });
    events->area_lost.connect(_life, [this](const std::string& why) { _lose_area(why); });
    realms.wire_area(*events);
}

// The words are taken by value, because _end_area closes the area they came from. It also brings
// the title back, which after_area_lost needs for its notice.
void ScreenFlow::_lose_area(std::string why) {
    _end_area(why);
    if (_was_given_up) _session.note_realm_unreachable();
    realms.after_area_lost();
}

void ScreenFlow::_end_area(const std::string& why) {
    // Signing out at the title comes through here as well, with no area to close.
    if (_area.events()) _area.close();
    _show_title();
    if (_title && !why.empty()) _title->show_notice(why);  // whoever runs goes on
}

// Can be called from any of these screens, as each step does nothing when there is nothing to
// close. close_runner brings the title back itself, so only leaving an area needs _show_title
// here.
void ScreenFlow::back_to_title() {
    _close_account();
    close_runner();
    if (!_area.events()) return;
    _area.leave();
    _show_title();
}
