// Talks with the people of the world, line by line, as written in the world's talks file.
#pragma once

#include <map>
#include <string>

#include "core/value.h"
#include "rules/wire/ids.h"

class LocalRealm;
struct Answer;

class WrittenTalks {
public:
    explicit WrittenTalks(LocalRealm& realm);

private:
    struct Talk {
        std::string character;
        std::string line;
    };

    Answer _say(const AccountId& who, const Value& payload, const std::string& line);
    Answer _end(const AccountId& who, const Value& payload, const std::string& last_words);
    const Value& _line_of(const AccountId& who) const;

    Value _characters;
    std::map<AccountId, Talk> _talks;
};
