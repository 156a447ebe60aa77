// What people have gathered: their bags, filled and emptied as the areas tell.
#pragma once

#include <map>
#include <string>

#include "core/value.h"

class LocalRealm;
struct Account;
struct Answer;

class Bags {
public:
    explicit Bags(LocalRealm& realm);

private:
    static Answer _grant(Account& account, const Value& payload);
    static Answer _spend(Account& account, const Value& payload);
    Answer _spill(Account& account, const Value& payload);

    std::map<std::string, Value> _spilled;  // by death, for an area that asks again
};
