// The realms that the player may choose from: listed by the site, each asked how it does, and opened by invites.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "client/site/realm_list.h"
#include "core/signal.h"
#include "core/task.h"

class DirectorLink;

class RealmDirectory {
public:
    static constexpr std::int64_t FETCH_TIMEOUT_MS = 3000;
    static constexpr std::int64_t INFO_TIMEOUT_MS = 3000;
    static constexpr std::int64_t INFO_KEEP_MS = 30'000;
    static constexpr std::int64_t RESOLVE_TIMEOUT_MS = 4000;

    // With the list that this device kept.
    explicit RealmDirectory(const DirectorLink& director);

    const std::vector<RealmRow>& realms() const { return _realms; }  // there is always one
    bool fetched() const { return _fetched; }                        // the site was asked, whatever it said
    void fetch();
    Signal<> directory_changed;

    // `info_changed` brings the answer: at once when one is known that isn't old yet, unless a fresh one is wanted.
    void ping(const std::string& director, bool fresh = false);
    std::optional<RealmInfo> info_of(const std::string& director) const;
    Signal<const std::string&, const std::optional<RealmInfo>&> info_changed;

    // For an invite as it is written: "ABCD-2345".
    Task<InvitedTo> resolve_invite(std::string code);
    std::function<InvitedTo(const std::string& code)> resolve_override;  // asked instead of the site

private:
    struct Known {
        RealmInfo info;
        std::int64_t at_ms;
    };

    Task<> _fetch();
    Task<> _ping(std::string director);

    const DirectorLink& _director;
    std::vector<RealmRow> _realms;
    bool _fetched = false;
    std::map<std::string, Known> _infos;
    std::set<std::string> _asking;
    TaskOwner _tasks;
};
