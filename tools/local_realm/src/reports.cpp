#include "local_realm/reports.h"

#include "core/clock.h"
#include "core/log.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"

Reports::Reports(LocalRealm& realm) {
    realm.from_players->on("client_report", [&realm](Account& account, const Value& payload) {
        Value report = payload;
        report.erase("sessionToken");
        report.set("accountId", account.id);
        const std::string path = realm.folder.keep_report(Clock::wall_ms(), report);
        if (!path.empty()) Log::line("[realm] %s reports a failed connection: %s", account.display_name, path);
        return Answer::none();
    });
}
