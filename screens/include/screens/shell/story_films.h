// Which story film shows when. Each is owed to every player once, and stays owed until it was seen to its end; from
// then on they may watch it again from their account's page. Films that will soon be owed are fetched ahead.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "client/session/account_session.h"
#include "client/site/film_store.h"
#include "core/lifetime.h"
#include "core/task.h"
#include "scene/handle.h"

class FilmPlayer;
class HudGate;
class Node;
class PlayerState;
class QuestFeed;

class StoryFilms {
public:
    // Films stand on the root. They don't interrupt what hides the HUD.
    StoryFilms(AccountSession& session, PlayerState& state, QuestFeed& quests, const HudGate& gate, Node& root);
    ~StoryFilms();
    StoryFilms(const StoryFilms&) = delete;
    StoryFilms& operator=(const StoryFilms&) = delete;

    FilmStore store;

    void show_opening();  // at Start, if it is owed
    void show_again(const std::string& slug);
    void arrived(const std::string& area_slug);
    void left() { _here.reset(); }   // for the title
    void look();                     // for a film that has waited until now
    std::function<bool()> is_quiet;  // whether the area is: the film at the door waits for it

    const FilmPlayer* player() const { return _player.get(); }  // while one shows
    Signal<bool> showing_changed;

private:
    void _follow(AccountSession::SessionState now);
    bool _is_owed(std::string_view slug) const;
    bool _comes_first();
    void _show_owed(std::string_view slug, double wait_sec = 0);
    FilmPlayer& _open(const std::string& slug, bool closable);
    void _over();
    Task<> _look_soon();
    Task<> _play(Handle<FilmPlayer> player, double wait_sec);
    Task<bool> _comes(Handle<FilmPlayer> player, double wait_sec);

    void _fetch_ahead();
    void _fetch(std::string_view slug);
    Task<> _fetch_owed(std::string slug);

    AccountSession& _session;
    const PlayerState& _state;
    QuestFeed& _quests;
    const HudGate& _gate;
    Node& _root;
    Handle<FilmPlayer> _player;
    std::optional<std::string> _here;                 // the area that the player stands in
    std::set<std::string, std::less<>> _failed_here;  // not tried again before the next arrival
    Lifetime _life;
    std::map<std::string, Task<>, std::less<>> _fetches;
    Task<> _looks_soon;
    TaskOwner _tasks;
};
