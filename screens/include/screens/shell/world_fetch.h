// Fetches what a build comes without, before anybody comes in: the files of the world, then the people's bodies. It
// never gives up.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "client/site/character_pack.h"
#include "core/signal.h"
#include "core/task.h"

class WorldFetch {
public:
    explicit WorldFetch(CharacterPack& people) : _people(people) {}

    void begin();
    // What the player reads of it, and how much is done; below 0: nobody knows. Empty words: it is over.
    Signal<const std::string&, float> told;
    Signal<> world_came;  // all but the bodies: at once, where nothing is missing

private:
    using Fetch = std::function<Task<std::string>()>;  // gives why it failed
    Task<> _fetch();
    Task<> _insist(std::string what, const char* name, Fetch fetch);  // the name is the log's
    void _tell(std::int64_t bytes, std::int64_t all);

    CharacterPack& _people;
    std::string _what;  // is on its way
    float _share = -1;
    TaskOwner _tasks;
};
