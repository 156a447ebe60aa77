// What players are told of an entity.
#pragma once

#include <cstdint>
#include <string>

class AreaServer;
struct ComplexItem;

namespace EntityRows {

struct Written {
    bool told = true;          // false: it has been away for so long that nobody sees it
    bool counts_down = false;  // it differs the next time, whatever happens
};

// Appends one JSON object. The time is that of the whole broadcast.
Written write(const AreaServer& area, const ComplexItem& thing, std::int64_t now_unix_ms, std::string& out);

}  // namespace EntityRows
