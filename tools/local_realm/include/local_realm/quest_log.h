// Quests: who has which, how far they have got, and what they get for it. What each asks for stands in the world's
// quests file; its words are the game's.
#pragma once

#include <cstddef>
#include <map>
#include <string>
#include <string_view>

#include "core/value.h"
#include "rules/wire/ids.h"

class LocalRealm;
struct Account;

class QuestLog {
public:
    explicit QuestLog(LocalRealm& realm);

    // Once, before anybody plays: the tables can have changed since the realm last ran.
    void catch_up();

    void begin(Account& account, const std::string& quest);  // nothing for one that they have had

    // Something that a step can ask for: "meet" and "give" (a character), "brew", "keep" and "cast" (a spell), "win" (a
    // place). Where a quest is named, it counts for no other.
    void note(Account& account, std::string_view deed, std::string_view about, std::string_view only = {});
    void look(Account& account);  // what they hold, and where they are, may be enough for the next step

    // "new": they could have it now; "active", "done", the number of the next step, or "ready": the next step is to
    // meet that character, with all that is asked for.
    bool stands(const Account& account, std::string_view quest, std::string_view how,
                std::string_view character = {}) const;

private:
    Value _rows_for(const Account& account) const;
    Value _main_for(const Account& account) const;
    std::size_t _step_to_do(const Account& account, const std::string& quest) const;
    bool _is_so(const Account& account, const Value& step) const;
    bool _can_pay(const Account& account, const Value& step) const;
    void _tick(Account& account, const std::string& quest);
    void _give(Account& account, const Value& gifts);
    void _tell(const Account& account, const std::string& quest, std::string_view state, bool is_new);

    LocalRealm& _realm;
    const Value& _quests;              // by id
    std::map<AccountId, Value> _told;  // of the main line, as they read it
    bool _is_ticking = false;          // a step off: what it gives and takes comes into bags, too
};
