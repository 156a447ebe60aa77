// The client of one area: the plain state that many share, the features by name, and the order of a frame.
#pragma once

#include <string_view>
#include <vector>

#include "client/area_events.h"
#include "client/area_state.h"
#include "client/client_settings.h"
#include "client/line.h"
#include "client/link/diagnostics.h"
#include "client/link/game_link.h"
#include "core/owned.h"

class AccountSession;
class ClientFeature;

class ClientMain {
public:
    explicit ClientMain(AccountSession& session, ClientSettings settings = {}, OpenLine open_line = open_socket);
    ~ClientMain();
    ClientMain(const ClientMain&) = delete;
    ClientMain& operator=(const ClientMain&) = delete;

    // Joins the first area. False when nobody is signed in: then there is nothing to do here.
    bool start();
    // Once a frame: after the session's, and before the tasks.
    void frame(double seconds);
    // The player goes back to the title. The realm is told by the session's `leave_area`.
    void close_for_exit();

    AccountSession& session;
    const ClientSettings settings;

    // The area's own state.
    CurrentArea area;
    OwnBody me;

    AreaEvents events;
    GameLink game;  // `game.messages.on(…)`, `game.send(…)`

    std::vector<ClientFeature*> features;  // those with hooks: they enter themselves as they are made

    // Made in this order, and in it they hear of things, too.
    template <class T>
    using Owned = OwnedBy<ClientMain, T>;
    const Owned<class PerformanceLog> performance{*this};
    const Owned<class StateLines> state_lines{*this};
    const Owned<class ConnectionHealth> health{*this};
    const Owned<class ArrivalWords> words{*this};
    const Owned<class WayIn> way_in{*this};

    const Owned<class WorldScene> scene{*this};
    const Owned<class Arrival> arrival{*this};
    const Owned<class GroundEdits> ground_edits{*this};
    const Owned<class Entities> entities{*this};
    const Owned<class LocalBody> body{*this};  // the player's own
    const Owned<class BodyStatuses> statuses{*this};
    const Owned<class Rafts> rafts{*this};
    const Owned<class GroundItems> ground_items{*this};
    const Owned<class Footing> footing{*this};
    const Owned<class GroundEffects> ground_effects{*this};
    const Owned<class Fires> fires{*this};
    const Owned<class Deaths> deaths{*this};
    const Owned<class GroundUnder> ground_under{*this};  // a point of the screen
    const Owned<class PlaceRules> place{*this};
    const Owned<class Controls> controls{*this};
    const Owned<class Covers> covers{*this};
    const Owned<class SeenThrough> seen_through{*this};
    const Owned<class SkyLook> sky{*this};
    const Owned<class Travel> travel{*this};
    const Owned<class Opening> opening{*this};  // after Start

    const Owned<class Belongings> belongings{*this};
    const Owned<class SpellNews> spells{*this};
    const Owned<class Battle> battle{*this};
    const Owned<class Casting> casting{*this};
    const Owned<class SpellPlacing> placing{*this};
    const Owned<class Houses> houses{*this};

    // What players do with things.
    const Owned<class Wings> wings{*this};
    const Owned<class Resting> resting{*this};
    const Owned<class Handling> handling{*this};  // of the one that was tapped
    const Owned<class Carrying> carrying{*this};
    const Owned<class Chests> chests{*this};
    const Owned<class Brewing> brewing{*this};
    const Owned<class Knocking> knocking{*this};
    const Owned<class OwnLand> own_land{*this};

    const Owned<class Talks> talks{*this};
    const Owned<class QuestNews> quests{*this};
    const Owned<class Rounds> rounds{*this};
    const Owned<class TagGame> tag{*this};
    const Owned<class ArenaClient> arenas{*this};
    const Owned<class Signs> signs{*this};

    // All that was kept of the area goes; its name and its ground stay until the next one comes.
    void forget_area();
    // The body is where the area last confirmed it, and nothing that it was asked before counts.
    void drop_predictions();

    // A line to the console, which a report to the realm brings along.
    template <class... Args>
    void log(std::string_view pattern, const Args&... args) const {
        Diagnostics::log(settings.label, Text::format(pattern, args...));
    }
    // To the error channel alone.
    template <class... Args>
    void error(std::string_view pattern, const Args&... args) const {
        Log::error("[%s] %s", settings.label, Text::format(pattern, args...));
    }

private:
    struct Unnamed;
    const Owned<Unnamed> _unnamed{*this};
};
