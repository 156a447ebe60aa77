// The folder in which the realm lives on. Its files are replaced whole, and only their owner can read them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/value.h"
#include "local_realm/records.h"

class RealmFolder {
public:
    RealmFolder() = default;
    ~RealmFolder();
    RealmFolder(const RealmFolder&) = delete;
    RealmFolder& operator=(const RealmFolder&) = delete;

    // Nothing, with a word to the player, when another realm lives there or what lies there can't be read.
    std::optional<Records> open();

    // Costs a write only when something has changed.
    bool keep(const Records& records);

    // An empty object for an area that never ran. Nothing when its file can't be read: then it must not start.
    std::optional<Value> area_state(const std::string& area_id) const;
    bool keep_area_state(const std::string& area_id, const Value& state);
    void forget_area(const std::string& area_id);

    // Its path; "" when it can't be written. The oldest reports make room for new ones.
    std::string keep_report(std::int64_t now_ms, const Value& report);

    // What an area starts from. Its path, or "" when it can't be written.
    std::string write_start_of_area(const std::string& area_id, const Value& start);

private:
    int _lock = -1;
    std::string _kept;
    bool _is_stuck = false;
};
