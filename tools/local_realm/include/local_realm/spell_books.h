// What people know: their spells, their own ways to brew them, and the shape they took.
#pragma once

#include "core/value.h"

class LocalRealm;
struct Account;
struct Answer;

class SpellBooks {
public:
    explicit SpellBooks(LocalRealm& realm);

private:
    static Answer _grant(Account& account, const Value& payload);
    static Answer _learn_recipe(Account& account, const Value& payload);
    static Answer _set_fill(Account& account, const Value& payload);
};
