// The envelope of every message, on every link, and the budget of whoever sends them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/json.h"
#include "core/value.h"

namespace Protocol {

inline constexpr int VERSION = 6;
inline constexpr std::size_t MAX_FRAME_BYTES = 65536;

std::string encode(std::string_view type, std::string_view id, const Value& payload);
std::string encode_at(std::int64_t v, std::string_view type, std::string_view id, const Value& payload);
// With the build's version: what a client sends to the director.
std::string encode_from(std::string_view cv, std::string_view type, std::string_view id, const Value& payload);

// For what goes out many times a second: write_payload(JsonWriter&) writes one object straight into the text.
template <class WritePayload>
void encode_into(std::string& out, std::string_view type, std::string_view id, WritePayload&& write_payload) {
    JsonWriter json(out);
    json.begin_object().key("v").value(VERSION).key("id").value(id).key("type").value(type).key("payload");
    write_payload(json);
    json.end_object();
}

struct Error {
    std::string code;
    std::string message;
};

struct Message {
    bool ok = false;
    std::int64_t v = 0;  // also known when the version is not ours, like the id
    std::string id;
    std::string type;
    Value payload;
    Error error;
};

Message decode(std::string_view text);

// Nothing when the key is absent or holds anything else.
const std::string* str_of(const Value& object, std::string_view key);

// Ids that nobody else's messages have: a label, the monotonic clock and a count.
class MessageIds {
public:
    explicit MessageIds(std::string label) : _label(std::move(label)) {}
    std::string next(std::int64_t now_ms);

private:
    std::string _label;
    std::int64_t _count = 0;
};

// What a peer sent within the last second, by its own count.
struct Budget {
    std::optional<std::int64_t> since_ms;
    int count = 0;
    int strikes = 0;  // seconds in a row that went over the limit
};

// Counts so many more, and says whether they are within the limit.
bool within_budget(Budget& window, std::int64_t now_ms, int limit, int more = 1);

}  // namespace Protocol
