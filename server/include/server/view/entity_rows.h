// What players are told of an entity.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

class AreaServer;
struct ComplexItem;

namespace EntityRows {

// Until it has been away for long.
bool is_seen(const AreaServer& area, const ComplexItem& thing, std::int64_t now_unix_ms);

struct Written {
    bool told = true;                   // false: nobody sees it any more
    std::optional<std::string> steady;  // the row without what runs down by itself, where something does
};

// Appends one JSON object. The time is that of the whole broadcast.
Written write(const AreaServer& area, const ComplexItem& thing, std::int64_t now_unix_ms, std::string& out);

}  // namespace EntityRows
