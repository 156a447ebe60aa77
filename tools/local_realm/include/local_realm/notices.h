// What the realm itself has to say to somebody. Whoever is away reads it once he is in the world again.
#pragma once

#include <string>

class LocalRealm;
struct Account;

class Notices {
public:
    explicit Notices(LocalRealm& realm) : _realm(realm) {}

    static void write(Account& to, std::string words);
    void look_after();

private:
    LocalRealm& _realm;
};
