// Talks with the people of the world, line by line, as written in the world's talks file. What is said there can depend
// on the player's quests, begin one, and cost something.
#pragma once

#include <map>
#include <string>

#include "core/value.h"
#include "rules/wire/ids.h"

class LocalRealm;
struct Account;
struct Answer;

class WrittenTalks {
public:
    explicit WrittenTalks(LocalRealm& realm);

private:
    struct Talk {
        std::string character;
        Value choices;  // of the last line, as they were offered
    };

    Answer _open(Account& account, const Value& payload);
    Answer _choose(Account& account, const Value& payload);
    Answer _say(Account& account, const Value& payload, const std::string& line);
    Answer _end(const AccountId& who, const Value& payload, const std::string& last_words);
    bool _is_time_for(const Account& account, const Value& what) const;

    LocalRealm& _realm;
    const Value& _characters;
    std::map<AccountId, Talk> _talks;
};
