// What belongs to the account, read and changed by asking the realm: its name, look and answers, what its player has
// and has learned, and what they have seen. An answer counts only for the account that it was asked for.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "client/session/director_answer.h"
#include "client/spells/spell_bar_rules.h"
#include "core/signal.h"
#include "core/task.h"
#include "rules/spells/spell_recipes.h"
#include "rules/wire/ids.h"

class AccountSession;
struct PlayerAccount;

// So much of one element, in the bag.
struct ElementPile {
    int kw = 0;
    int quantity = 0;
};

struct HeldQuest {
    std::string id;
    std::string state = "active";  // or "done"
    Value::Array steps{};          // which are ticked off

    friend bool operator==(const HeldQuest&, const HeldQuest&) = default;
};

class AccountData {
public:
    explicit AccountData(AccountSession& session) : _session(session) {}

    Task<DirectorAnswer> refresh();  // all that the realm knows of the account by now
    Task<DirectorAnswer> set_display_name(std::string name);
    Task<DirectorAnswer> reroll_display_name();
    Task<DirectorAnswer> set_age_band(bool under_13);  // an account that has an answer already keeps that
    Task<DirectorAnswer> set_appearance(Value look);
    Task<DirectorAnswer> set_plays_tag(bool playing);
    static Value appearance_payload(const Value& look);  // all seven keys

    // Each load tells by its signals. False: it has failed, and nothing is told.
    Task<bool> get_collections();
    Task<bool> get_inventory();
    Task<bool> get_spells();
    Task<bool> get_quests();
    Signal<const std::vector<int>&> collections_loaded;                   // elements
    Signal<const std::vector<ElementPile>&, bool> inventory_loaded;       // and whether anything was ever in it
    Signal<const std::map<std::string, SpellFills>&> spell_fills_loaded;  // by spell; the first of the four
    Signal<const std::vector<std::string>&> spells_loaded;
    Signal<const std::vector<std::string>&> brewed_loaded;
    Signal<const std::vector<HeldQuest>&> quests_loaded;
    Signal<const Value&> main_quest_loaded;

    // The newest arrangement counts, whatever is answered to earlier ones.
    Task<DirectorAnswer> set_spell_bar(const SpellBarRules::Bar& bar, bool touched);
    // The bar, whether the player has arranged it, and why the realm has kept its own, if so.
    Signal<const SpellBarRules::Bar&, bool, const std::string&> spell_bar_loaded;

    // Marks of what the player has seen, such as "world-map".
    const std::vector<std::string>& seen() const { return _seen; }
    bool has_seen(const std::string& what) const;
    bool send_seen(const std::string& what);  // false when the realm didn't hear of it; it holds for this run
    bool seen_known() const { return _seen_known; }
    void take_seen(const AccountId& account, const Value& answer);

private:
    using Take = std::function<void(const Value& answer)>;

    Task<DirectorAnswer> _ask(std::string question, Value payload, std::string wanted, Take take);
    Task<bool> _load(std::string question, std::string wanted, Take take);
    Task<DirectorAnswer> _set_age_band(bool under_13);
    void _amend(const std::function<void(PlayerAccount&)>& change);

    AccountSession& _session;
    std::vector<std::string> _seen;
    std::set<std::pair<AccountId, std::string>> _seen_this_run;
    bool _seen_known = false;  // the realm has told
    int _arrangements = 0;     // of the spell bar
};
