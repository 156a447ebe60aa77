// Which realms there are and how they do, as the game's site and the realms themselves tell it. Whatever can't be read
// is passed over.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"

struct RealmRow {
    std::string slug;      // "" when it is no realm of the list
    std::string name;      // as players read it
    std::string director;  // what tells realms apart
    std::string kind;      // "free", "paid", "private" or "dev"
    Value products{};      // as the list has them
    friend bool operator==(const RealmRow&, const RealmRow&) = default;
};

struct RealmInfo {
    bool online = true;
    int players = 0;
    int max_players = 0;  // 0: as many as come
    std::string name;     // "" when it doesn't tell
};

// What an invite opens; without a director, why it opens nothing.
struct InvitedTo {
    std::string slug;
    std::string name;
    std::string director;
    std::string message;   // the site's own words, if any
    bool limited = false;  // too many codes were tried
};

namespace RealmList {

// What players see who have never reached the site, and what only developers do.
const std::vector<RealmRow>& baked();
const std::vector<RealmRow>& dev_rows();

std::vector<RealmRow> parse_directory(std::string_view text);
std::vector<RealmRow> visible_rows(const std::vector<RealmRow>& rows, bool under_13, bool paid_on = false);
// Where this device has played that no list names.
std::vector<RealmRow> private_rows(const Value::Array& realm_index, const std::vector<RealmRow>& listed);
std::string name_from_director(std::string_view director);

std::string info_url(std::string_view director);
std::optional<RealmInfo> parse_info(std::string_view text);
// "open", "busy", "full", "closed"; "" when nothing is known.
std::string_view word_for(const std::optional<RealmInfo>& info);
std::string_view word_label(std::string_view word);
bool has_room(std::string_view word);

InvitedTo parse_resolved(std::string_view text, bool allow_dev = false);
InvitedTo parse_resolve_failure(int status, std::string_view text);

}  // namespace RealmList
