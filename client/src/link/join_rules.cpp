#include "client/link/join_rules.h"

#include <algorithm>

#include "client/build_settings.h"
#include "client/session/realm_address.h"
#include "core/text.h"

namespace {

struct Row {
    std::string_view code;
    std::string_view words;
    bool hears_director = true;  // whose own words come first
    bool falls_back = false;
    bool ends_rejoin = false;
    bool moves_rejoin = false;
};

constexpr std::string_view UNREACHABLE = "Can't reach the realm — try again.";
constexpr std::string_view CLOSED_WAY = "The way didn't open — try again in a moment.";

constexpr Row ROWS[] = {
    {"TIMEOUT", UNREACHABLE, false},
    {"NOT_CONNECTED", UNREACHABLE, false},
    {"UNAUTHENTICATED", "", false},  // the player sees the title already
    {"REALM_FULL", JoinRules::REALM_FULL_MESSAGE, true, false, true},
    {"REALM_OFFLINE", "The realm is closed for now — come back a little later.", true, false, true},
    {"REALM_CLOSED_TO_NEW", "The realm isn't taking new adventurers just now — try again later."},
    {"RATE_LIMITED", "Too many tries at once — wait a moment and try again."},
    {"SERVER_BUSY", JoinRules::REALM_FULL_MESSAGE},  // its reason decides the rest
    {"AREA_FULL", JoinRules::REALM_FULL_MESSAGE, true, true},
    {"NOT_MEMBER", CLOSED_WAY, true, true, false, true},
    {"NOT_FOUND", CLOSED_WAY, true, true, false, true},
    {"UNKNOWN", CLOSED_WAY, false, true},
    {"", CLOSED_WAY, true, true},  // any other code
};

const Row& row_of(std::string_view code) {
    return *std::find_if(std::begin(ROWS), std::end(ROWS) - 1, [&](const Row& row) { return row.code == code; });
}

bool is_outdated(std::string_view code) { return code == "OUTDATED_CLIENT" || code == "UNSUPPORTED_VERSION"; }

}  // namespace

std::string JoinRules::outdated_message() {
    return Text::format("This build is out of date — get the new one at %s", BuildSettings::DOWNLOAD_PAGE);
}

std::string JoinRules::join_code_of(const DirectorAnswer& answer) {
    if (answer.is("area_state")) return {};
    if (answer.is("timeout")) return "TIMEOUT";
    const std::string& code = text_of(answer.payload, "code");
    return code.empty() ? "UNKNOWN" : code;
}

std::string JoinRules::refusal_message(const DirectorAnswer& answer) {
    const std::string code = join_code_of(answer);
    if (code.empty()) return {};
    if (is_outdated(code)) return outdated_message();
    const Row& row = row_of(code);
    const std::string told = Text::trim(text_of(answer.payload, "message"));
    return row.hears_director && !told.empty() ? Text::first_upper(told) : std::string(row.words);
}

JoinRefusal JoinRules::refusal_info(const DirectorAnswer& answer) {
    JoinRefusal refusal{join_code_of(answer), text_of(answer.payload, "reason"), refusal_message(answer),
                        int_of<int>(answer.payload, "retryAfterSec"), answer.payload["alternatives"].items()};
    std::erase_if(refusal.alternatives, [](const Value& realm) { return !realm.is_object(); });
    return refusal;
}

bool JoinRules::join_falls_back(const DirectorAnswer& answer) {
    const std::string code = join_code_of(answer);
    const std::string& reason = text_of(answer.payload, "reason");
    if (code == "SERVER_BUSY") return reason.empty() || reason == "processes";
    return !code.empty() && !is_outdated(code) && row_of(code).falls_back;
}

bool JoinRules::refusal_ends_rejoin(const DirectorAnswer& answer) {
    const std::string code = join_code_of(answer);
    const std::string& reason = text_of(answer.payload, "reason");
    if (code == "SERVER_BUSY") return reason == "players" || reason == "offline";
    return !code.empty() && row_of(code).ends_rejoin;
}

bool JoinRules::refusal_moves_rejoin(const DirectorAnswer& answer) {
    const std::string code = join_code_of(answer);
    return !code.empty() && row_of(code).moves_rejoin;
}

bool JoinRules::tells_nothing(const DirectorAnswer& answer) {
    const std::string code = join_code_of(answer);
    return code == "TIMEOUT" || code == "NOT_CONNECTED" || (code == "SERVER_BUSY" && !refusal_ends_rejoin(answer));
}

std::string JoinRules::game_url(std::string_view director_url, int port, bool debug) {
    const std::string host = RealmAddress::host_of(director_url);
    const bool plain = debug && !director_url.starts_with("wss://");
    return Text::format(plain ? "ws://%s:%d" : "wss://%s/game/%d", host, port);
}
