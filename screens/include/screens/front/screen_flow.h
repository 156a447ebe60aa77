// Which screen the player sees: the title whenever there is no area, what opens over it, and the steps from there into
// the world and back.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "client/session/account_session.h"
#include "client/session/sign_in.h"
#include "screens/front/realm_flow.h"

class AccountFlow;
class AgeScreen;
class CharacterPack;
class FilmStore;
class PlayerState;

// The area that the player is in, with all that stands over it. The shell has it.
class PlayedArea {
public:
    virtual AreaEvents* events() = 0;  // nothing while there is no area
    virtual void open() = 0;           // it joins from the next frame on
    virtual void close() = 0;          // all of it goes; also while it tells of its end
    virtual void leave() = 0;          // the same by the player's wish, of which the area and the realm hear
    virtual void say(const std::string& words, double seconds) = 0;

protected:
    ~PlayedArea() = default;
};

// It follows the session by itself: who has never told their age is asked, and who is signed out comes back to the
// title.
class ScreenFlow final : RealmFlow::Screens {
public:
    // All screens stand on the layer. The title comes at once, so the session has to know its realm by now.
    // Without films none are offered.
    ScreenFlow(AccountSession& session, PlayerState& state, CharacterPack& people, Layer& layer, PlayedArea& area,
               FilmStore* films = nullptr);

    RealmFlow realms;
    Signal<const std::string&> film_requested;

    TitleScreen* title() override { return _title.get(); }
    void start() override;          // into the world, unless something is owed first
    void back_to_title() override;  // the player leaves the area, and whatever lies over the title
    void say(const std::string& words) override;
    OfflineRunner* runner() override { return _runner.get(); }
    void open_runner(bool for_full) override;
    bool close_runner();  // false when nobody runs

    // What keeps everybody out for now, and how much of it is done (below 0: nobody knows). Empty words end it.
    void set_preparing(const std::string& words, float share = -1);

private:
    void _show_title();
    Task<> _run_in_a_while();
    void _follow(AccountSession::SessionState state);

    void _sign_up();
    Task<> _sign_in_by_platform(AgeAnswer under_13);
    void _ask_age(bool for_account);
    void _close_age();
    void _open_account(bool signing_up, bool welcome = false);
    void _close_account();
    void _offer_welcome();

    void _lose_area(std::string why);  // whose words go with it
    void _end_area(const std::string& why);

    AccountSession& _session;
    PlayerState& _state;
    CharacterPack& _people;
    Layer& _layer;
    PlayedArea& _area;
    FilmStore* const _films;

    Handle<TitleScreen> _title;
    Handle<AccountFlow> _account;
    Handle<AgeScreen> _age;
    Handle<OfflineRunner> _runner;
    bool _age_is_for_account = false;
    std::string _preparing;
    float _prepared = -1;
    bool _was_given_up = false;  // the area, for want of the realm
    Lifetime _life;
    TaskOwner _tasks;
    std::optional<TaskOwner> _grace;  // without a realm, before one runs
};
