/*
 * Fixes the constants that identify a build and its pack, and joins label and commit with an @ for
 * display. The commit macro alone picks between the two sets, so a build that defines it must
 * define the other macros as well, or it won't compile.
 */
#include "rules/wire/build_id.h"

#include "core/text.h"

#ifdef QUILLHAVEN_COMMIT
constexpr std::string_view BuildId::COMMIT = QUILLHAVEN_COMMIT;
constexpr std::string_view BuildId::VERSION = "1.3.0";
constexpr std::string_view BuildId::LABEL = QUILLHAVEN_LABEL;
constexpr std::string_view BuildId::REALM = QUILLHAVEN_REALM;
constexpr std::string_view BuildId::LOOKDEV = QUILLHAVEN_LOOKDEV;
constexpr std::string_view BuildId::PACK_URL = QUILLHAVEN_PACK_URL;
constexpr std::string_view BuildId::PACK_VERSION = QUILLHAVEN_PACK_VERSION;
constexpr std::string_view BuildId::PACK_FILE = QUILLHAVEN_PACK_FILE;
constexpr std::int64_t BuildId::PACK_BYTES = QUILLHAVEN_PACK_BYTES;
#else
// Both branches have to define the same constants: one added above needs its fallback here.
constexpr std::string_view BuildId::COMMIT = "dev";
constexpr std::string_view BuildId::VERSION = "dev";
constexpr std::string_view BuildId::LABEL = "quillhaven-dev";
constexpr std::string_view BuildId::REALM = "";
constexpr std::string_view BuildId::LOOKDEV = "";
constexpr std::string_view BuildId::PACK_URL = "";
constexpr std::string_view BuildId::PACK_VERSION = "";
constexpr std::string_view BuildId::PACK_FILE = "";
constexpr std::int64_t BuildId::PACK_BYTES = 0;
#endif

std::string BuildId::describe() { return Text::format("%s@%s", LABEL, COMMIT); }
