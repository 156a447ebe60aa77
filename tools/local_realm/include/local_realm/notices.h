// What the realm itself has to say to somebody. Whoever is away reads it once he is in the world again.
#pragma once

#include <string>

#include "core/value.h"

class LocalRealm;
struct Account;

class Notices {
public:
    explicit Notices(LocalRealm& realm);

    static void write(Account& to, const std::string& words);
    void look_after();

private:
    void _hear_of_duel(const std::string& area_id, const Value& result);

    LocalRealm& _realm;
};
