// The realm that the client speaks with: what it is called, what became of a join that it refused, and the way to
// another realm.
#pragma once

#include <cstdint>
#include <string>

#include "client/link/join_rules.h"
#include "client/site/realm_directory.h"
#include "core/lifetime.h"
#include "core/random.h"
#include "core/task.h"
#include "scene/handle.h"

class AccountSession;
struct AreaEvents;
class Layer;
class OfflineRunner;
class RealmScreen;
class TitleScreen;

class RealmFlow {
public:
    // Whoever knows which screens stand.
    class Screens {
    public:
        virtual TitleScreen* title() = 0;                // nothing while there is none
        virtual void start() = 0;                        // into the world, as by the title's button
        virtual void back_to_title() = 0;                // out of an area, and out of what lies over the title
        virtual void say(const std::string& words) = 0;  // wherever the player is
        virtual OfflineRunner* runner() = 0;             // nothing while nobody runs
        virtual void open_runner(bool for_full) = 0;     // in the title's place

    protected:
        ~Screens() = default;
    };

    RealmFlow(AccountSession& session, Layer& layer, Screens& screens);

    void boot();  // asks which realms there are, once the session knows its own
    RealmDirectory directory;

    // Of the realm at that address, or of the present one.
    std::string realm_name(std::string director = {}) const;
    std::string realm_kind_words() const;

    void wire_title(TitleScreen& title);
    void wire_area(AreaEvents& area);
    void after_area_lost();

    const JoinRefusal& refusal() const { return _refusal; }  // without a code there is none
    void clear_refusal();
    void retry_now();

    // Whoever waits for a place runs, and is told when there is one.
    void play_offline();
    void runner_closed(bool went_in);

    void open_screen(const Value::Array& alternatives = {});  // realms that a refusal has named
    void close_screen();
    RealmScreen* screen() const { return _screen.get(); }
    // With a code, also to the same realm once more.
    void switch_to(std::string director, const std::string& invite_code = {});

private:
    void _take_refusal(const JoinRefusal& refusal);
    void _refresh_names();
    Task<> _switch(std::string director);
    Task<> _watch_for_a_place();
    void _take_info(const std::string& director, const std::optional<RealmInfo>& info);

    AccountSession& _session;
    Layer& _layer;
    Screens& _screens;

    Handle<RealmScreen> _screen;
    JoinRefusal _refusal;
    std::int64_t _refusal_since_ms = -1;  // the first of those that came one after the other
    std::int64_t _retry_at_ms = -1;       // -1: it isn't tried by itself
    bool _place_open = false;             // and the runner knows it
    std::string _last_words;              // of the realm's, which no longer hold once it answers again
    Random _random = Random::from_entropy();
    Lifetime _life;
    TaskOwner _tasks;
    TaskOwner _watch;
};
