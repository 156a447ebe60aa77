/*
 * Answers what players ask about their accounts: signing up and in, sessions, names, looks and
 * age. The constructor gives the player desk a handler for each type of request, and these change
 * the realm's account records in place. Accounts keep only the SHA-256 digests of their session
 * tokens, by which of_session finds them again. Residents, who play without a login, get their
 * tokens from resident_session, which has to be called before of_session can know a new one.
 * Changes of name and looks are also passed on to the area where the account is.
 */
#include "local_realm/accounts.h"

#include <algorithm>
#include <array>

#include "core/digest.h"
#include "core/lists.h"
#include "core/text.h"
#include "local_realm/area_desk.h"
#include "local_realm/carrying.h"
#include "local_realm/local_realm.h"
#include "local_realm/pages.h"
#include "local_realm/secrets.h"
#include "local_realm/tag.h"
#include "rules/things/character_seed.h"
#include "rules/things/complex_item.h"
#include "rules/things/kinds.h"
#include "rules/wire/account_rules.h"
#include "rules/wire/drop_reason.h"

namespace {

constexpr std::size_t MOST_SESSIONS = 20;  // of one account; the oldest go
constexpr std::size_t MOST_BYTES = 100;    // of a word that is kept as it came

// 12 first and 12 last names make 144 pairs, so a reroll can well meet names that are taken and
// has to try again.
constexpr std::array FIRST_NAMES = {"Amber", "Bramble", "Clover", "Dusty", "Ember", "Fern",
                                    "Finch", "Hazel",   "Misty",  "Quill", "Robin", "Thistle"};
constexpr std::array LAST_NAMES = {"Acorn", "Bellows", "Candle", "Feather", "Kettle",  "Lantern",
                                   "Moss",  "Nettle",  "Pebble", "Puddle",  "Thimble", "Whisker"};

// At most 254 bytes.
bool is_email(const std::string& text) { return AccountRules::looks_like_email(text) && text.size() < 255; }

// No mail address can exist under the reserved ending ".invalid". Addresses are kept in lower
// case, so this comparison is enough.
bool is_thrown_away(const std::string& email) { return email.ends_with(".invalid"); }

// The least length counts characters, the greatest counts bytes: 200 letters of two bytes each are
// too long. A zero byte is refused because C functions would take the password to end there.
bool is_password(const std::string& text) {
    return Text::length(text) >= AccountRules::LEAST_PASSWORD && text.size() <= 200 &&
           text.find('\0') == std::string::npos;
}

// Names that read alike are one: case, blanks, dots and dashes make no other.
std::u32string as_read(std::string_view name) {
    std::u32string letters = Text::to_code_points(Text::lower(name));
    // "Old Quill", "old-quill" and "OLD.QUILL" all become "oldquill". The result is for comparing;
    // the name itself is kept as it was written.
    std::erase_if(letters, [](char32_t letter) { return !Text::is_letter(letter) && !Text::is_digit(letter); });
    return letters;
}

// Null tells the client that the question was never answered, which is not the same as false.
Value optional(const std::optional<bool>& flag) { return flag ? Value(*flag) : Value(); }

}  // namespace

// The handlers hold on to this object, so it has to stay where it is as long as the desk can call
// them. The realm's player desk has to exist before it.
Accounts::Accounts(LocalRealm& realm) : _realm(realm) {
    PlayerDesk& desk = *realm.from_players;
    desk.on("signup_email", [this](const Value& payload) { return _sign_up(payload); });
    desk.on("login_email", [this](const Value& payload) { return _log_in(payload); });
    desk.on("request_password_reset", [](const Value&) {
        return Answer::refusal("RESET_UNAVAILABLE", "this realm sends no letters — make a new account");
    });
    for (const char* type : {"login_google_play", "login_game_center", "login_steam"})
        desk.on(type, [](const Value&) { return Answer::refusal("PROVIDER_UNAVAILABLE", "not on this machine"); });

    desk.on("whoami", [this](Account& account, const Value&) {
        _realm.pages->somebody_came_in();
        return Answer{"account_info", Value::object({{"accountId", account.id},
                                                     {"displayName", account.display_name},
                                                     {"characterSeed", account.character_seed},
                                                     {"playsTag", account.plays_tag},
                                                     {"platformDisplayName", nullptr},
                                                     {"appearance", account.appearance},
                                                     {"givenCharacters", Value::array()},
                                                     {"under13", optional(account.under_13)},
                                                     {"seen", Value::array(account.seen)},
                                                     {"provider", account.email.empty() ? "" : "email"},
                                                     {"email", account.email},
                                                     {"emailVerified", false},
                                                     {"tagPlayingNow", _realm.tag->playing_now()}})};
    });
    // Ends the one session that the payload names; others of the same account go on. A token that
    // isn't kept changes nothing and is acknowledged all the same.
    desk.on("logout", [this](Account& account, const Value& payload) {
        // Residents have no login: they come back with the same session.
        if (!holds(_realm.records.residents, account.id))
            std::erase(account.session_digests, Digest::sha256(text_of(payload, "sessionToken")));
        return Answer{"ack"};
    });
    desk.on("delete_account", [this](Account& account, const Value&) { return _delete(account); });
    desk.on("set_display_name", [this](Account& account, const Value& payload) {
        return _set_name(account, Text::trim(text_of(payload, "displayName")));
    });
    // Tries go through _set_name, so a drawn name obeys the same rules as a chosen one and the
    // area hears of it; "ack" is how success is known. If all 50 fail, the old name stays and is
    // what the answer tells.
    desk.on("reroll_display_name", [this](Account& account, const Value&) {
        constexpr int TRIES = 50;  // for a name that nobody has
        for (int i = 0; i < TRIES; ++i)
            if (_set_name(account, Text::format("%s %s", _random.pick(FIRST_NAMES), _random.pick(LAST_NAMES))).type ==
                "ack")
                break;
        return Answer{"display_name_rerolled", Value::object({{"displayName", account.display_name}})};
    });
    desk.on("set_appearance",
            [this](Account& account, const Value& payload) { return _set_appearance(account, payload); });
    desk.on("set_age_band", [this](Account& account, const Value& payload) { return _set_age(account, payload); });
    desk.on("set_plays_tag", [](Account& account, const Value& payload) {
        account.plays_tag = flag_of(payload, "playsTag");
        return Answer{"ack"};
    });
    // Empty words, words that are too long and whatever comes after 1000 are dropped without a
    // refusal.
    desk.on("seen", [](Account& account, const Value& payload) {
        const std::string& what = text_of(payload, "what");
        if (!what.empty() && what.size() <= MOST_BYTES && account.seen.size() < 1000) add_once(account.seen, what);
        return Answer{};
    });
}

// Looks among the kept digests first, then among the residents' tokens of this run. A resident's
// token is thus found the second way once, and by its digest from then on.
Account* Accounts::of_session(const std::string& token) {
    const std::string digest = Digest::sha256(token);
    for (auto& [id, account] : _realm.records.accounts)
        if (holds(account.session_digests, digest)) return &account;
    // Kept only now: one that nobody uses would take an older one's place at each start.
    const auto resident = std::ranges::find(_resident_sessions, token);
    // The empty token has to be ruled out: resident_session(2) on a fresh start leaves empty
    // places at 0 and 1, and an empty token would be found there.
    if (token.empty() || resident == _resident_sessions.end()) return nullptr;
    // Both lists go by the player's number, so the place of the token is the place of the account.
    // It can have been deleted since, and then nobody is found.
    Account* account = _realm.records.accounts.find(_realm.records.residents[resident - _resident_sessions.begin()]);
    if (account) _keep_session(*account, token);
    return account;
}

// Gives the same token for a player as long as the realm runs, and makes the account when there is
// none or it was deleted. The reference points into a list that a later call can enlarge, so
// callers should copy it before they ask for another player.
const std::string& Accounts::resident_session(std::size_t player) {
    constexpr std::array NAMES = {"Quill", "Finch", "Hazel", "Bramble"};
    std::vector<AccountId>& residents = _realm.records.residents;
    // The lists only ever grow: asking for player 0 after player 3 must not cut off the others.
    residents.resize(std::max(residents.size(), player + 1));
    _resident_sessions.resize(std::max(_resident_sessions.size(), player + 1));
    Account* account = _realm.records.accounts.find(residents[player]);
    if (!account) {
        account = &_new_account(NAMES[player % NAMES.size()], CharacterSeed::generate());
        account->under_13 = false;  // whoever starts a realm isn't asked
        residents[player] = account->id;
        // A token given out for a deleted account must not open the new one in its place, so the
        // next lines make another.
        _resident_sessions[player].clear();
    }
    std::string& token = _resident_sessions[player];
    if (token.empty()) token = Secrets::new_token();
    return token;
}

void Accounts::_keep_session(Account& account, const std::string& token) {
    account.session_digests.push_back(Digest::sha256(token));
    // New digests go to the end, so the first is the oldest. The 21st session pushes out the first
    // one, which then has to log in again.
    if (account.session_digests.size() > MOST_SESSIONS) account.session_digests.erase(account.session_digests.begin());
}

Account& Accounts::_new_account(const std::string& name, const std::string& seed) {
    Account account;
    account.id = "a" + Secrets::new_token().substr(0, 12);
    account.body_id = "p-" + Secrets::new_token().substr(0, 12);
    account.display_name = name;
    account.character_seed = seed;
    // Copied first, because the move can empty account.id before it is read as the key. The
    // reference that is returned is to the stored record, not to the local one.
    const AccountId id = account.id;
    return _realm.records.accounts.set(id, std::move(account));
}

Account* Accounts::_of_email(const std::string& email) {
    // Residents have an empty email, so without the first condition a login that names none would
    // find one of them. Callers pass the address in lower case, as it is kept.
    for (auto& [id, account] : _realm.records.accounts)
        if (!email.empty() && account.email == email) return &account;
    return nullptr;
}

// Accounts that are made to be thrown away, whose mail can't exist, may share their names.
bool Accounts::_is_taken(const std::string& name, const AccountId& by_other_than) const {
    // Kinds that have a dialogue hold their names too, so that no player can pass for one of them.
    for (const std::string& kind : Kinds::all_kinds())
        if (const KindRow& row = Kinds::row(kind); !row.dialogue.empty() && as_read(row.name) == as_read(name))
            return true;
    // The account's own name doesn't count, so "quill" can become "Quill". The exception for mail
    // that can't exist goes one way: such an account leaves its name free for others, but can't
    // take that of an ordinary account.
    for (const auto& [id, account] : _realm.records.accounts)
        if (id != by_other_than && !is_thrown_away(account.email) && as_read(account.display_name) == as_read(name))
            return true;
    return false;
}

Answer Accounts::_sign_up(const Value& payload) {
    const std::string name = Text::trim(text_of(payload, "displayName"));
    const std::string email = Text::lower(text_of(payload, "email"));
    const std::string &password = text_of(payload, "password"), &seed = text_of(payload, "characterSeed");
    // All fields are looked at before refusing, so the client hears of every wrong one at once.
    // Nothing is stored until the last check has passed.
    std::vector<std::string> refused;
    if (!AccountRules::is_name(name)) refused.emplace_back("displayName");
    if (!is_email(email)) refused.emplace_back("email");
    if (!is_password(password)) refused.emplace_back("password");
    if (!CharacterSeed::is_valid(seed)) refused.emplace_back("characterSeed");
    if (!refused.empty()) return Answer::refused_fields(refused);
    if (flag_of(payload, "under13"))
        return Answer::refusal("UNDER_13_EMAIL", "ask a grown-up to make the account with you");
    if (_of_email(email)) return Answer::refusal("EMAIL_TAKEN", "that email already has an account");

    if (_is_taken(name)) return Answer::refusal("NAME_TAKEN", "somebody has that name already");

    // Hashing is slow on purpose, so it comes after the cheaper checks. An empty hash means that
    // it failed, and then no account is made.
    const std::string password_hash = Secrets::hash_of(password);
    if (password_hash.empty()) return Answer::refused_fields({"password"});

    Account& account = _new_account(name, seed);
    account.email = email;
    account.password_hash = password_hash;
    account.plays_tag = flag_of(payload, "playsTag");
    // Without an answer the age stays open, and set_age_band can still give it once. A true was
    // refused above, so what is kept here is false.
    if (payload["under13"].is_bool()) account.under_13 = payload["under13"].as_bool();
    return _welcome(account, true);
}

Answer Accounts::_log_in(const Value& payload) {
    Account* account = _of_email(Text::lower(text_of(payload, "email")));
    // An unknown address and a wrong password get the same words, so the answer doesn't tell which
    // of them it was.
    if (!account || !Secrets::is_password(text_of(payload, "password"), account->password_hash))
        return Answer::refusal("BAD_CREDENTIALS", "incorrect email or password");
    return _welcome(*account, false);
}

Answer Accounts::_welcome(Account& account, bool is_new) {
    // The token itself goes out in this answer and the account keeps its digest, so it can't be
    // told a second time: each login makes a new one.
    const std::string token = Secrets::new_token();
    _keep_session(account, token);
    return {"session_created", Value::object({{"accountId", account.id},
                                              {"sessionToken", token},
                                              {"displayName", account.display_name},
                                              {"characterSeed", account.character_seed},
                                              {"playsTag", account.plays_tag},
                                              {"appearance", account.appearance},
                                              {"under13", optional(account.under_13)},
                                              {"seen", Value::array(account.seen)},
                                              {"isNew", is_new}})};
}

Answer Accounts::_delete(const Account& account) {
    // A copy, because the account is the stored record: erasing it below would leave its own id
    // dangling while it is still in use.
    const AccountId id = account.id;
    // Another area than the last one can still hold a way in that was never used.
    for (const std::string& area_id : _realm.from_areas->linked())
        _realm.from_areas->tell(area_id, "drop_body",
                                Value::object({{"accountId", id}, {"reason", DropReason::ACCOUNT_DELETED}}));
    // What he carries, his home and his land are dealt with while the account still exists; the
    // record goes last. For an id "a1" the abandoned areas are "home-a1" and "land-a1".
    _realm.carrying->forget(id);
    for (const std::string& area_id : {World::home_of(id), World::land_of(id)})
        _realm.records.abandoned.push_back(area_id);
    _realm.records.accounts.erase(id);
    return {"ack"};
}

Answer Accounts::_set_name(Account& account, const std::string& name) {
    if (!AccountRules::is_name(name)) return Answer::refused_fields({"displayName"});
    if (_is_taken(name, account.id)) return Answer::refusal("NAME_TAKEN", "somebody has that name already");
    // Kept before the area is told, and only after both checks, so a refused name changes nothing
    // anywhere.
    account.display_name = name;
    _tell_area_of(account, "set_display_name", "displayName", name);
    return {"ack"};
}

Answer Accounts::_set_appearance(Account& account, const Value& picks) {
    // Built anew from the known fields: others in the payload are dropped, and a known one that is
    // missing becomes null instead of keeping its old value. One bad pick refuses the whole,
    // before the account is touched.
    Value appearance = Value::object();
    for (const std::string_view field : Appearance::FIELDS) {
        const Value& pick = picks[field];
        if (!pick.is_null() && (!pick.is_text() || pick.as_text().size() > MOST_BYTES))
            return Answer::refusal("INVALID_APPEARANCE", "nobody looks like that here");
        appearance.set(field, pick);
    }
    account.appearance = appearance;
    _tell_area_of(account, "set_appearance", "appearance", appearance);
    return {"appearance_set", Value::object({{"appearance", appearance}})};
}

Answer Accounts::_set_age(Account& account, const Value& payload) {
    // Asks whether there is an answer, not what it is: false blocks a second one just as true
    // does. Residents start with false, so they are refused here.
    if (account.under_13) return Answer::refusal("AGE_ALREADY_SET", "this account has answered already");
    if (!payload["under13"].is_bool()) return Answer::refused_fields({"under13"});
    account.under_13 = payload["under13"].as_bool();
    return {"ack"};
}

void Accounts::_tell_area_of(const Account& account, std::string_view type, std::string_view key, const Value& value) {
    // Goes to the one area that the account is recorded in, and names the account by its id, as
    // the area holds many.
    _realm.from_areas->tell(account.area_id, type, Value::object({{"accountId", account.id}, {key, value}}));
}
