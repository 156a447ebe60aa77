// What players may know of areas before they enter them: the world map, the islands in sight, the first floor.
#pragma once

#include "core/task.h"
#include "core/value.h"

class LocalRealm;
struct Answer;
struct Account;

class Atlas {
public:
    explicit Atlas(LocalRealm& realm);

    Value world_map(const Account* seen_by = nullptr) const;  // nobody: without what is only theirs

private:
    Answer _neighbours_of(const Value& payload) const;
    Answer _warm(const Account& account, const Value& payload);

    LocalRealm& _realm;
    TaskOwner _tasks;
};
