// What people know: their spells, their own ways to brew them, and the shape they took.
#pragma once

#include <string>
#include <vector>

#include "core/value.h"

class LocalRealm;
struct Account;
struct Answer;

class SpellBooks {
public:
    explicit SpellBooks(LocalRealm& realm);

    // What is told of them: the tables can have dropped some, which a newer copy of the game still has.
    static std::vector<std::string> known_of(std::vector<std::string> spells);

private:
    static Answer _grant(Account& account, const Value& payload);
    static Answer _learn_recipe(Account& account, const Value& payload);
    static Answer _set_fill(Account& account, const Value& payload);
};
