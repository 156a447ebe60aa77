// The client of one area: the plain state that many share, the features by name, and the order of a frame.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "client/area_events.h"
#include "client/area_state.h"
#include "client/client_settings.h"
#include "client/line.h"
#include "client/link/diagnostics.h"
#include "client/link/game_link.h"

class AccountSession;
class ArenaClient;
class Arrival;
class ArrivalWords;
class Battle;
class Belongings;
class BodyStatuses;
class Brewing;
class Carrying;
class Casting;
class Chests;
class ClientFeature;
class ConnectionHealth;
class Controls;
class Deaths;
class Entities;
class Fires;
class Footing;
class GroundEdits;
class GroundEffects;
class GroundItems;
class GroundUnder;
class Handling;
class Houses;
class Knocking;
class LocalBody;
class Opening;
class OwnLand;
class PerformanceLog;
class PlaceRules;
class QuestNews;
class Rafts;
class Resting;
class Rounds;
class Signs;
class SkyLook;
class SpellEffects;
class SpellNews;
class SpellPlacing;
class StateLines;
class Talks;
class TagGame;
class Travel;
class WayIn;
class Wings;
class WorldScene;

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

    const std::unique_ptr<PerformanceLog> performance;
    const std::unique_ptr<StateLines> state_lines;
    const std::unique_ptr<ConnectionHealth> health;
    const std::unique_ptr<ArrivalWords> words;
    const std::unique_ptr<WayIn> way_in;

    const std::unique_ptr<WorldScene> scene;
    const std::unique_ptr<Arrival> arrival;
    const std::unique_ptr<GroundEdits> ground_edits;
    const std::unique_ptr<Entities> entities;
    const std::unique_ptr<LocalBody> body;  // the player's own
    const std::unique_ptr<BodyStatuses> statuses;
    const std::unique_ptr<Rafts> rafts;
    const std::unique_ptr<GroundItems> ground_items;
    const std::unique_ptr<Footing> footing;
    const std::unique_ptr<GroundEffects> ground_effects;
    const std::unique_ptr<Fires> fires;
    const std::unique_ptr<Deaths> deaths;
    const std::unique_ptr<GroundUnder> ground_under;  // a point of the screen
    const std::unique_ptr<PlaceRules> place;
    const std::unique_ptr<Controls> controls;
    const std::unique_ptr<SkyLook> sky;
    const std::unique_ptr<Travel> travel;
    const std::unique_ptr<Opening> opening;  // after Start

    const std::unique_ptr<Belongings> belongings;
    const std::unique_ptr<SpellNews> spells;
    const std::unique_ptr<Battle> battle;
    const std::unique_ptr<Casting> casting;
    const std::unique_ptr<SpellPlacing> placing;
    const std::unique_ptr<SpellEffects> spell_effects;
    const std::unique_ptr<Houses> houses;

    // What players do with things.
    const std::unique_ptr<Wings> wings;
    const std::unique_ptr<Resting> resting;
    const std::unique_ptr<Handling> handling;  // of the one that was tapped
    const std::unique_ptr<Carrying> carrying;
    const std::unique_ptr<Chests> chests;
    const std::unique_ptr<Brewing> brewing;
    const std::unique_ptr<Knocking> knocking;
    const std::unique_ptr<OwnLand> own_land;

    const std::unique_ptr<Talks> talks;
    const std::unique_ptr<QuestNews> quests;
    const std::unique_ptr<Rounds> rounds;
    const std::unique_ptr<TagGame> tag;
    const std::unique_ptr<ArenaClient> arenas;
    const std::unique_ptr<Signs> signs;

    // Those with hooks, in the order in which they hear of things.
    const std::vector<ClientFeature*> features;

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
};
