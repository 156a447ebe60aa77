// The realm's own people: each has an account with a body, a home and a bag, as players have. Here it is known where
// everybody is; how they walk is up to the areas. By day they are out, and watchers stay at their arena.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/random.h"
#include "core/value.h"
#include "local_realm/records.h"

class LocalRealm;
struct Answer;

class Villagers {
public:
    explicit Villagers(LocalRealm& realm);

    void gather();  // all whom the world's makers have named
    void look_after();
    void tell_again(const std::string& area_id);  // who lives there, and who came and may have been missed

    void arrived(const std::string& body);  // its area has it

    bool holds(const AccountId& account) const { return _people.contains(account); }
    void fill_bag(Account& account) const;  // with what a watcher lacks for his spells; others have what they have

private:
    struct Person {
        std::string watcher;  // its key; empty for villagers
        std::string area_id;  // where the home stands, or the arena
        Cell doorstep = {};
        std::int64_t sent_again_ms = 0;  // home, when he is still out then
        Bag bag = {};                    // of a watcher, and since when it holds that
        std::int64_t has_it_since_ms = 0;
    };

    void _enter(const Value& row, bool watches);
    Place _house_of(std::string_view name);
    void _tell(const std::string& area_id) const;
    void _bring(Account& account, const std::string& area_id, const Cell& at);
    void _go_in(Account& account);
    Answer _at_door(const std::string& area_id, Account& account, const Value& payload);

    bool _is_day() const;
    bool _is_in(const Account& account) const;
    void _send_home(Account& account, Person& person);
    void _come_back(Account& account, const Person& person);
    void _restock(Account& account, Person& person) const;

    LocalRealm& _realm;
    std::map<AccountId, Person> _people;
    std::map<std::string, std::string> _told;  // by area: the token of the process that was told first
    std::set<AccountId> _arriving;             // no area has said yet that they are there
    std::int64_t _next_look_ms = 0;
    Random _random = Random::from_entropy();
};
