// The director's part, played on one machine: for play, for development and for tests. It is no server for the
// internet: it trusts the machine, and keeps things simple where a director of many realms could not.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/value.h"
#include "local_realm/gate.h"
#include "local_realm/realm_folder.h"
#include "local_realm/records.h"
#include "local_realm/world.h"
#include "local_realm/writings.h"

class Accounts;
class AreaDesk;
class AreaStates;
class Areas;
class Atlas;
class Bags;
class Carrying;
class Herd;
class Homes;
class Knocks;
class Lands;
class Notices;
class Pages;
class PlayerDesk;
class QuestLog;
class Reports;
class SpellBooks;
class Unsaved;
class Villagers;
class WrittenTalks;
class Tag;
class Travel;

class LocalRealm {
public:
    static constexpr std::string_view NAME = "This machine";
    static constexpr std::size_t MOST_RESIDENTS = 4;

    struct Settings {
        std::string content;    // the folder of the world's files
        std::string pool_host;  // the program that runs the areas
        std::string web_page;   // of the browser build; empty: there is none
        std::string site;       // the folder with what the game's site offers below /download
        int most_players = 0;   // in the world at once; 0: as many as come
        bool is_closed = false;
        bool is_newer = false;  // than any client understands
    };

    LocalRealm(Settings with, World of);
    ~LocalRealm();

    // At the first of so many ports that is free. False, with a word to the player, when none or the folder can't be
    // had.
    bool open(int port, int ports = 1);
    void turn();        // once in each frame
    Value sky() const;  // one sky, and so one hour, for all areas

    const Settings settings;
    const World world;
    const Writings writings;
    Records records;
    RealmFolder folder;
    Gate gate;

    // Who asks, and who answers.
    const std::unique_ptr<PlayerDesk> from_players;
    const std::unique_ptr<AreaDesk> from_areas;
    const std::unique_ptr<Areas> areas;
    const std::unique_ptr<Unsaved> unsaved;
    const std::unique_ptr<Carrying> carrying;
    const std::unique_ptr<Herd> herd;
    const std::unique_ptr<Homes> homes;
    const std::unique_ptr<Knocks> knocks;
    const std::unique_ptr<Lands> lands;
    const std::unique_ptr<Notices> notices;
    const std::unique_ptr<Villagers> villagers;
    const std::unique_ptr<Tag> tag;
    const std::unique_ptr<AreaStates> area_states;
    const std::unique_ptr<Accounts> accounts;
    const std::unique_ptr<Bags> bags;
    const std::unique_ptr<SpellBooks> spell_books;
    const std::unique_ptr<QuestLog> quests;
    const std::unique_ptr<WrittenTalks> talks;
    const std::unique_ptr<Atlas> atlas;
    const std::unique_ptr<Travel> travel;
    const std::unique_ptr<Reports> reports;
    const std::unique_ptr<Pages> pages;

private:
    void _save();

    bool _is_stuck = false;  // the last save has failed
};
