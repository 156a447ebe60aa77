// What people have gathered: their bags, filled and emptied as the areas tell.
#pragma once

#include <map>
#include <string>

#include "core/value.h"

class Bag;
class LocalRealm;
struct Account;
struct Answer;

class Bags {
public:
    explicit Bags(LocalRealm& realm);

    struct Taken {
        int count = 0;
        bool is_first = false;  // nothing of the kind was ever in there
    };
    // The one way into a bag: what is in there is collected, and may be what a quest waits for.
    Taken put_in(Account& account, int kw, int count);
    // As a gift, or paid to somebody: no area has a part in it, and the player's own hears of it. Tells by how much.
    int change(Account& account, int kw, int by);
    void give(Account& account, const Bag& elements);

private:
    void _tell(const Account& account, int kw, const Taken& taken);
    Answer _grant(const std::string& area_id, const Value& payload);
    Answer _spend(const std::string& area_id, Account& account, const Value& payload);
    Answer _spill(const std::string& area_id, Account& account, const Value& payload);

    LocalRealm& _realm;
    std::map<std::string, Value> _spilled;  // by death, for an area that asks again
};
