/*
 * Keeps the list of realms and what each director last said about itself. The list starts from the
 * copy on the device, or from the built-in one, and only a fetched list with usable rows replaces
 * it. Pings and fetches run as tasks and report through info_changed and directory_changed, while
 * resolve_invite hands its answer straight to the caller.
 */
#include "client/site/realm_directory.h"

#include <utility>

#include "client/session/device_text.h"
#include "client/session/director_link.h"
#include "client/site/file_fetch.h"
#include "client/site/game_site.h"
#include "core/clock.h"
#include "core/log.h"
#include "core/text.h"

namespace {

const DeviceText KEPT{"realms_directory.json", "tev_realms_directory"};

}  // namespace

RealmDirectory::RealmDirectory(const DirectorLink& director)
    : _director(director), _realms(RealmList::parse_directory(KEPT.read())) {
    if (_realms.empty()) _realms = RealmList::baked();
}

void RealmDirectory::fetch() { _tasks.start(_fetch()); }

Task<> RealmDirectory::_fetch() {
    const FileFetch::Document list =
        co_await FileFetch::document(GameSite::address_of("/builder/realms.json", _director.url), FETCH_TIMEOUT_MS);
    // Says that the asking is over, not that it went well.
    _fetched = true;
    if (!list.ok()) {
        Log::line("[realms] the directory did not answer (%d/%d) — keeping %d realm(s)", list.error, list.status,
                  _realms.size());
        co_return;
    }
    std::vector<RealmRow> rows = RealmList::parse_directory(list.body);
    if (rows.empty()) {
        Log::line("[realms] the directory's answer held no realm this build can use — keeping the list");
        co_return;
    }
    // The list and its copy are both in place before anyone is told. The text is kept as it came,
    // so the next start judges it again by that build's rules.
    _realms = std::move(rows);
    KEPT.write(list.body);
    directory_changed();
}

std::optional<RealmInfo> RealmDirectory::info_of(const std::string& director) const {
    const auto known = _infos.find(director);
    // An old entry isn't erased, only ignored until a new answer replaces it.
    if (known == _infos.end() || Clock::now_ms() - known->second.at_ms > INFO_KEEP_MS) return std::nullopt;
    return known->second.info;
}

void RealmDirectory::ping(const std::string& director, bool fresh) {
    // A recent answer is reported at once, inside this call.
    if (const auto known = info_of(director); known && !fresh) return info_changed(director, known);
    // insert says false when this director is being asked already; the answer on its way then
    // serves both, even if a fresh one was wanted.
    if (_asking.insert(director).second) _tasks.start(_ping(director));
}

Task<> RealmDirectory::_ping(std::string director) {
    const FileFetch::Document answer = co_await FileFetch::document(RealmList::info_url(director), INFO_TIMEOUT_MS);
    // Erased before the report, so that whoever hears it can ping again.
    _asking.erase(director);
    const std::optional<RealmInfo> info = answer.ok() ? RealmList::parse_info(answer.body) : std::nullopt;
    // A failed ping reports nothing known but leaves the earlier entry, which info_of gives out
    // until it is too old.
    if (info) _infos[director] = {*info, Clock::now_ms()};
    info_changed(director, info);
}

Task<InvitedTo> RealmDirectory::resolve_invite(std::string code) {
    if (resolve_override) co_return resolve_override(code);
    const std::string url = GameSite::address_of("/builder/realms/resolve", _director.url);
    const FileFetch::Document answer =
        co_await FileFetch::document(url + "?code=" + Text::percent_encode(code), RESOLVE_TIMEOUT_MS);
    if (answer.ok()) co_return RealmList::parse_resolved(answer.body, BuildSettings::DEBUG);
    Log::line("[realms] no realm for that invite code (%d/%d)", answer.error, answer.status);
    // Without an HTTP answer the status is passed as 0, so it can't be taken for a refusal by the
    // server.
    co_return RealmList::parse_resolve_failure(answer.error == Net::Error::NONE ? answer.status : 0, answer.body);
}
