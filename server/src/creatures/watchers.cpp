#include "server/creatures/watchers.h"

#include "core/clock.h"
#include "core/lists.h"

bool Watchers::knows(const AccountId& account, const std::string& spell) const {
    const Watcher* watcher = all.find(account);
    return watcher && holds(watcher->spells, spell);
}

void Watchers::hear_result(const AccountId& account, const Value& cast_result) {
    Watcher* watcher = all.find(account);
    if (!watcher) return;
    watcher->last_result = cast_result;
    if (flag_of(cast_result, "ok")) watcher->ready_ms = Clock::now_ms() + CAST_EVERY_MS;
}

void Watchers::hear_counts(const AccountId& account, const Value& items) {
    Watcher* watcher = all.find(account);
    if (!watcher) return;
    for (const Value& item : items.items())
        if (item.is_object()) watcher->bag[int_of<int>(item, "kw")] = int_of<int>(item, "quantity");
}
