// Fetches the people's bodies before anybody comes in, for builds that come without them. It never gives up.
#pragma once

#include <cstdint>
#include <string>

#include "client/site/character_pack.h"
#include "core/signal.h"
#include "core/task.h"

class PeopleFetch {
public:
    explicit PeopleFetch(CharacterPack& people) : _people(people) {}

    void begin();
    // What the player reads of it, and how much is done; below 0: nobody knows. Empty words: it is over.
    Signal<const std::string&, float> told;

private:
    Task<> _fetch();
    void _tell(std::int64_t bytes, std::int64_t all);

    CharacterPack& _people;
    float _share = -1;
    TaskOwner _tasks;
};
