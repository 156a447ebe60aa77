// Which build this is: stamped into a release by cmake/Stamp.cmake, "dev" in a working copy.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace BuildId {

extern const std::string_view COMMIT;
extern const std::string_view VERSION;
extern const std::string_view LABEL;
extern const std::string_view REALM;  // a known realm's name, or a director's address; empty: the client's default
extern const std::string_view LOOKDEV;
extern const std::string_view PACK_URL;      // of the character pack's manifest; empty: the client's default
extern const std::string_view PACK_VERSION;  // with PACK_FILE: one pack, whatever the manifest says
extern const std::string_view PACK_FILE;
extern const std::int64_t PACK_BYTES;

std::string describe();

}  // namespace BuildId
