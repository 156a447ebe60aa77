/*
 * Turns the texts of the directory, the directors and the invite service into rows and infos, and
 * words how full a realm is. Nothing here fetches or remembers. Rows that don't hold up are left
 * out one by one, and a text that can't be used gives an empty result instead of an error.
 * Director addresses taken from a list, a player's index or an invite must pass
 * RealmAddress::director_url_allowed.
 */
#include "client/site/realm_list.h"

#include <algorithm>
#include <cstdint>

#include "client/session/realm_address.h"
#include "core/json.h"
#include "core/text.h"

namespace {

constexpr std::size_t LONGEST_NAME = 40, LONGEST_MESSAGE = 200;

// The words must be those that word_for gives, or a realm ends up with no label and no room.
constexpr struct {
    std::string_view word, label;
    bool has_room;
} WORDS[] = {
    {"open", "open", true},
    {"busy", "busy", true},
    {"full", "full right now", false},
    {"closed", "closed for now", false},
};

// Trimmed, and "" when it is longer than there is room for.
std::string short_text(const Value& value, std::size_t longest) {
    const std::string text = Text::trim(value.as_text());
    // Text that is too long is dropped whole, not cut, so a realm with such a name isn't listed at
    // all.
    return Text::length(text) <= longest ? text : "";
}

bool is_slug(std::string_view text) {
    const auto fits = [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-'; };
    return !text.empty() && text.size() <= 40 && text.front() != '-' && std::all_of(text.begin(), text.end(), fits);
}

std::string kind_of(const std::string& told) {
    const std::string kind = told == "public_free" ? "free" : told == "public_paid" ? "paid" : told;
    // "dev" isn't among them, so a directory can't list a realm of that kind.
    return kind == "free" || kind == "paid" || kind == "private" ? kind : "";
}

bool names(const std::vector<RealmRow>& rows, std::string_view director) {
    return std::any_of(rows.begin(), rows.end(), [&](const RealmRow& row) { return row.director == director; });
}

}  // namespace

const std::vector<RealmRow>& RealmList::baked() {
    static const std::vector<RealmRow> rows{
        {"quillhaven", "Quillhaven", std::string(BuildSettings::LIVE_DIRECTOR_URL), "free"}};
    return rows;
}

const std::vector<RealmRow>& RealmList::dev_rows() {
    static const std::vector<RealmRow> rows{
        {"staging", "Staging", std::string(BuildSettings::STAGING_DIRECTOR_URL), "dev"}};
    return rows;
}

// Judged as in a release: a list never leads to a director on this machine.
std::vector<RealmRow> RealmList::parse_directory(std::string_view text) {
    std::vector<RealmRow> rows;
    const Value list = Json::read(text).value_or(nullptr);
    for (const Value& told : list["realms"].items()) {
        RealmRow row{text_of(told, "slug"), short_text(told["name"], LONGEST_NAME), text_of(told, "director"),
                     kind_of(text_of(told, "kind"))};
        if (!is_slug(row.slug) || row.name.empty() || row.kind.empty()) continue;
        // Of two rows with the same director the first stays.
        if (!RealmAddress::director_url_allowed(row.director, false) || names(rows, row.director)) continue;
        if (told["products"].is_object()) row.products = told["products"];
        rows.push_back(std::move(row));
    }
    return rows;
}

std::vector<RealmRow> RealmList::visible_rows(const std::vector<RealmRow>& rows, bool under_13, bool paid_on) {
    std::vector<RealmRow> shown = rows;
    // Paid realms need paid_on and a player who isn't under 13; the other kinds always stay.
    std::erase_if(shown, [&](const RealmRow& row) { return row.kind == "paid" && (!paid_on || under_13); });
    return shown;
}

std::vector<RealmRow> RealmList::private_rows(const Value::Array& realm_index, const std::vector<RealmRow>& listed) {
    std::vector<RealmRow> rows;
    for (const Value& played : realm_index) {
        const std::string& director = text_of(played, "director");
        // Leaves out realms that are shown elsewhere, and those already taken from the index, so
        // each director gets one row.
        if (names(listed, director) || names(dev_rows(), director) || names(rows, director)) continue;
        if (RealmAddress::director_url_allowed(director, false))
            rows.push_back({"", name_from_director(director), director, "private"});
    }
    return rows;
}

std::string RealmList::name_from_director(std::string_view director) {
    const std::size_t scheme = director.find("://");
    if (scheme != std::string_view::npos) director.remove_prefix(scheme + 3);
    const std::string_view host = director.substr(0, director.find('/'));
    const std::string name = Text::as_words(host.substr(0, host.find('.')));
    return name.empty() ? std::string(host) : name;
}

std::string RealmList::info_url(std::string_view director) {
    std::string url = Text::trim(director);
    if (url.starts_with("ws://") || url.starts_with("wss://")) url.replace(0, 2, "http");
    if (!url.ends_with('/')) url += '/';
    return url + "info";
}

std::optional<RealmInfo> RealmList::parse_info(std::string_view text) {
    const Value told = Json::read(text).value_or(nullptr);
    // An empty object counts as no answer. Otherwise the default for "online" would make it a
    // realm that is open.
    if (!told.is_object() || told.size() == 0) return std::nullopt;
    return RealmInfo{flag_of(told, "online", true), int_of<int>(told, "players"), int_of<int>(told, "maxPlayers"),
                     short_text(told["name"], LONGEST_NAME)};
}

std::string_view RealmList::word_for(const std::optional<RealmInfo>& info) {
    if (!info) return "";
    if (!info->online) return "closed";
    // Wider than int, because the count is multiplied by 5 below.
    const std::int64_t players = info->players, most = info->max_players;
    if (most > 0 && players >= most) return "full";
    // Busy starts at four fifths: of 50 places, 39 taken is open (195 < 200), 40 is busy and 50 is
    // full. A limit of 0 or less counts as none, so such a realm stays open.
    return most > 0 && players * 5 >= most * 4 ? "busy" : "open";
}

std::string_view RealmList::word_label(std::string_view word) {
    for (const auto& known : WORDS)
        if (known.word == word) return known.label;
    return "";
}

bool RealmList::has_room(std::string_view word) {
    // The "" of a realm that hasn't answered isn't in the table, so it counts as having no room.
    return std::any_of(std::begin(WORDS), std::end(WORDS),
                       [&](const auto& known) { return known.word == word && known.has_room; });
}

InvitedTo RealmList::parse_resolved(std::string_view text, bool allow_dev) {
    const Value told = Json::read(text).value_or(nullptr);
    // "url" goes before "director" when both are there.
    const std::string& director = text_of(told, told.has("url") ? "url" : "director");
    // An empty result stands for no realm. allow_dev comes from the caller, which passes whether
    // this is a debug build.
    if (!RealmAddress::director_url_allowed(director, allow_dev)) return {};
    const std::string name = short_text(told["name"], LONGEST_NAME);
    return {text_of(told, "slug"), name.empty() ? name_from_director(director) : name, director, ""};
}

InvitedTo RealmList::parse_resolve_failure(int status, std::string_view text) {
    InvitedTo nowhere;
    nowhere.message = short_text(Json::read(text).value_or(nullptr)["message"], LONGEST_MESSAGE);
    // 429 is HTTP's "Too Many Requests", so the player can be told to wait instead of that the
    // code is wrong.
    nowhere.limited = status == 429;
    return nowhere;
}
