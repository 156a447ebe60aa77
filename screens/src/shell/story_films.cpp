/*
 * Decides which story film an account is owed, gets it onto the device and plays it, one film at a
 * time. Changes of session, quests and area lead to _fetch_ahead and look; look opens the studio
 * film if it is due and then lets the quest feed tell its news. Through must_wait the feed can ask
 * _comes_first whether the door film goes before that news. An owed film is reported as seen only
 * when it finishes, and a door or studio film that fails is set aside until the next arrival.
 */
#include "screens/shell/story_films.h"

#include "client/session/account_data.h"
#include "client/site/film_rules.h"
#include "core/clock.h"
#include "core/deferred.h"
#include "core/page.h"
#include "core/text.h"
#include "rules/wire/quests.h"
#include "screens/player_state.h"
#include "screens/shell/film_player.h"
#include "screens/shell/hud_gate.h"
#include "screens/shell/quest_feed.h"

StoryFilms::StoryFilms(AccountSession& session, PlayerState& state, QuestFeed& quests, const HudGate& gate, Node& root)
    : store(session.director), _session(session), _state(state), _quests(quests), _gate(gate), _root(root) {
    session.state_changed.connect(_life, [this](AccountSession::SessionState now) { _follow(now); });
    state.quests_changed.connect(_life, [this] {
        _fetch_ahead();
        look();
    });
    quests.main_changed.connect(_life, [this] { _fetch_ahead(); });
    quests.must_wait = [this] { return _comes_first(); };
}

StoryFilms::~StoryFilms() {
    // The callback holds this object, while the feed is only borrowed and could still call it.
    _quests.must_wait = nullptr;
    if (_player) _player->free_now();
}

void StoryFilms::_follow(AccountSession::SessionState now) {
    if (now != AccountSession::SIGNED_IN) return;
    if (_is_owed(FilmRules::OPENING) && !store.on_device(FilmRules::OPENING)) _fetch(FilmRules::OPENING);
    _fetch_ahead();
}

// --- What is owed ---

bool StoryFilms::_is_owed(std::string_view slug) const {
    const AccountData& data = *_session.data;
    if (slug == FilmRules::OPENING) return FilmRules::opening_owed(data.seen_known(), data.seen());
    // The other films need an area to have been reached, and one that failed is not tried again
    // there. The opening is answered above this check, so a failure does not hold it back.
    if (!_here || _failed_here.contains(slug)) return false;
    return slug == FilmRules::DOOR
               ? FilmRules::door_owed(data.seen_known(), data.seen(), _state.quest_state(FilmRules::DOOR_QUEST))
               : FilmRules::studio_owed(data.seen_known(), data.seen(), *_here);
}

// A page that doesn't know of the film yet learns of it for the next time.
void StoryFilms::show_opening() {
    if (_player || !_is_owed(FilmRules::OPENING)) return;
    if (Page::exists() && !store.on_device(FilmRules::OPENING)) return _fetch(FilmRules::OPENING);
    _show_owed(FilmRules::OPENING, FilmRules::WAIT_SEC);
}

void StoryFilms::arrived(const std::string& area_slug) {
    _here = area_slug;
    // Cleared before the fetch below, which skips whatever is listed as failed.
    _failed_here.clear();
    _fetch_ahead();
    look();
}

void StoryFilms::look() {
    if (!_player && !_gate.is_hidden_by(HudGate::OPENING) && _is_owed(FilmRules::STUDIO))
        _show_owed(FilmRules::STUDIO, FilmRules::STUDIO_WAIT_SEC);
    // Told last: if the studio film has just opened, _player is set and must_wait already answers
    // yes.
    _quests.tell();
}

// Whether news of quests have to wait, for a film that shows or for the one at the door. Before that is here they
// don't.
bool StoryFilms::_comes_first() {
    if (_player) return true;
    if (!_is_owed(FilmRules::DOOR)) return false;
    // Asking has effects: from here on the answer may start a fetch, open the film or set a timer.
    // A film still on its way does not hold the news back.
    if (!store.on_device(FilmRules::DOOR)) return _fetch(FilmRules::DOOR), false;
    if (!_gate.shows()) return true;
    if (!is_quiet || is_quiet())
        _show_owed(FilmRules::DOOR);
    else if (!_looks_soon.busy())
        _looks_soon = _look_soon();
    return true;
}

Task<> StoryFilms::_look_soon() {
    co_await Wait::ms(1000);
    look();
}

// --- On the screen ---

FilmPlayer& StoryFilms::_open(const std::string& slug, bool closable) {
    FilmPlayer& player = _root.make<FilmPlayer>(store, slug, closable);
    _player = player;
    player.finished.connect(_life, [this] { _over(); });
    player.failed.connect(_life, [this](const std::string&) { _over(); });
    player.closed.connect(_life, [this] { _over(); });
    showing_changed(true);
    return player;
}

void StoryFilms::_over() {
    showing_changed(false);
    // Deferred because the listeners that note a film as seen or failed hang on the same signals;
    // looking at once could find it still owed.
    Deferred::call(_life, [this] { look(); });  // when it counts as seen
}

void StoryFilms::_show_owed(std::string_view film, double wait_sec) {
    const std::string slug(film);
    FilmPlayer& player = _open(slug, false);
    // The account is noted at the start, so that a change of account during the film credits
    // nobody else with it.
    player.finished.connect(_life, [this, slug, whose = _session.account().id] {
        if (_session.account().id == whose) _session.data->send_seen(slug);
    });
    player.failed.connect(_life, [this, slug](const std::string&) { _failed_here.insert(slug); });
    _tasks.start(_play(player, wait_sec));
}

void StoryFilms::show_again(const std::string& slug) {
    if (!_player) _open(slug, true).play();
}

Task<> StoryFilms::_play(Handle<FilmPlayer> player, double wait_sec) {
    // The wait comes last, after the two tests that need none. The player can go while it lasts,
    // hence the handle and the check that follows.
    const bool is_here = wait_sec <= 0 || store.on_device(player->slug) || co_await _comes(player, wait_sec);
    if (!player) co_return;  // skipped meanwhile
    is_here ? player->play() : player->give_up(Text::format("not here within %d s", static_cast<int>(wait_sec)));
}

Task<bool> StoryFilms::_comes(Handle<FilmPlayer> player, double wait_sec) {
    const std::string slug = player->slug;
    // Ends the connection together with this coroutine, whose locals the listener refers to.
    const Lifetime meanwhile;
    store.progressed.connect(meanwhile, [&](const std::string& which, const FilmStore::Progress& come) {
        if (which == slug && player) player->set_line(FilmRules::progress_words(come.first, come.second));
    });
    player->set_line(FilmRules::progress_words(0, 0));
    const auto fetched = co_await Wait::task(store.fetch(slug), Clock::ms_of(wait_sec));
    co_return fetched && fetched->ok;
}

// --- On their way ---

void StoryFilms::_fetch_ahead() {
    const bool holds_quest = !_state.quest_state(FilmRules::DOOR_QUEST).empty();
    if (Page::exists() || !FilmRules::prefetch_wanted(_quests.main_id(), Quests::main_order(), holds_quest)) return;
    for (const std::string_view slug : {FilmRules::DOOR, FilmRules::STUDIO})
        if (!_failed_here.contains(slug) && !store.on_device(slug)) _fetch(slug);
}

void StoryFilms::_fetch(std::string_view slug) {
    Task<>& fetch = _fetches[std::string(slug)];
    // A fetch under way is left alone, since assigning would replace its task; callers may
    // therefore ask as often as they like.
    if (!fetch.busy()) fetch = _fetch_owed(std::string(slug));
}

// The slug is taken by value, as the coroutine needs its own copy across the wait.
Task<> StoryFilms::_fetch_owed(std::string slug) {
    const FilmStore::Fetched fetched = co_await store.fetch(slug);
    fetched.ok ? look() : static_cast<void>(_failed_here.insert(slug));
}
