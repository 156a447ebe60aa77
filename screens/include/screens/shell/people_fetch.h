// Fetches the people's bodies before anybody comes in, for builds that come without them. It never gives up.
#pragma once

#include <string>

#include "client/site/character_pack.h"
#include "core/lifetime.h"
#include "core/task.h"

class PeopleFetch {
public:
    explicit PeopleFetch(CharacterPack& people);

    void begin();
    // What the player reads of it, and how much is done; below 0: nobody knows. Empty words: it is over.
    Signal<const std::string&, float> told;

private:
    Task<> _fetch();

    CharacterPack& _people;
    float _share = -1;
    Lifetime _life;
    TaskOwner _tasks;
};
