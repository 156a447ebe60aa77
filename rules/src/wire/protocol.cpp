/*
 * Writes and reads the JSON envelope {v, id, type, payload} that carries messages, and holds
 * helpers for message ids and rate limits. The encode methods share write_envelope and differ only
 * in the version and in whether cv is included. decode checks an envelope step by step and returns
 * either the message or an error code with a sentence.
 */
#include "rules/wire/protocol.h"

#include "core/text.h"

namespace {

std::string write_envelope(std::int64_t v, const std::string_view* cv, std::string_view type, std::string_view id,
                           const Value& payload) {
    std::string out;
    JsonWriter json(out);
    // The keys are written in the order of these calls; a null cv leaves its key out altogether.
    json.begin_object().key("v").value(v);
    if (cv) json.key("cv").value(*cv);
    json.key("id").value(id).key("type").value(type).key("payload");
    // decode demands an object, so a payload of another sort goes out as {}.
    if (payload.is_object())
        json.value(payload);
    else
        json.begin_object().end_object();
    json.end_object();
    return out;
}

Protocol::Message refused(std::string_view code, std::string message) {
    Protocol::Message result;
    result.error = {std::string(code), std::move(message)};
    return result;
}

}  // namespace

std::string Protocol::encode(std::string_view type, std::string_view id, const Value& payload) {
    return write_envelope(VERSION, nullptr, type, id, payload);
}

std::string Protocol::encode_at(std::int64_t v, std::string_view type, std::string_view id, const Value& payload) {
    return write_envelope(v, nullptr, type, id, payload);
}

std::string Protocol::encode_from(std::string_view cv, std::string_view type, std::string_view id,
                                  const Value& payload) {
    return write_envelope(VERSION, &cv, type, id, payload);
}

Protocol::Message Protocol::decode(std::string_view text) {
    std::optional<Value> read = Json::read(text);
    if (!read || !read->is_object()) return refused("INVALID_JSON", "message was not valid JSON");
    const Value& envelope = *read;
    // Presence is checked before the types, so a missing key is told apart from one with the wrong
    // type.
    for (const char* key : {"v", "id", "type", "payload"})
        if (!envelope.has(key))
            return refused("INVALID_ENVELOPE", "message did not match the envelope shape {v, id, type, payload}");

    const std::optional<std::int64_t> v = envelope["v"].whole();
    if (!v) return refused("INVALID_ENVELOPE", "v must be a number");
    // Judged before id, type and payload are checked, so an envelope of another version is
    // answered as such even if its fields have other types. v and id go along with the error.
    if (*v != VERSION) {
        Message result =
            refused("UNSUPPORTED_VERSION", Text::format("unsupported protocol version %s", Json::write(envelope["v"])));
        result.v = *v;
        result.id = text_of(envelope, "id");
        return result;
    }
    if (!envelope["id"].is_text() || !envelope["type"].is_text() || !envelope["payload"].is_object())
        return refused("INVALID_ENVELOPE", "id/type must be strings and payload must be an object");

    Message result;
    result.ok = true;
    result.v = *v;
    result.id = text_of(envelope, "id");
    result.type = text_of(envelope, "type");
    // Moves the payload out of the value that envelope refers to, so envelope's payload can't be
    // used after this. The key is known to exist from the check above.
    result.payload = std::move(*read->entries().find("payload"));
    return result;
}

const std::string* Protocol::str_of(const Value& object, std::string_view key) {
    const Value& value = object[key];
    // The pointer leads into object and is valid only as long as that value stays in place.
    return value.is_text() ? &value.as_text() : nullptr;
}

std::string Protocol::MessageIds::next(std::int64_t now_ms) {
    // The count rises with each call, so two ids made in the same millisecond differ.
    return Text::format("%s-%d-%d", _label, now_ms, ++_count);
}

// Counts what arrives in windows of at least a second. With a limit of 10 and calls of 6, the
// first gives 6 and passes, the second gives 12, fails and adds a strike, and the third gives 18
// and fails without another strike.
bool Protocol::within_budget(Budget& window, std::int64_t now_ms, int limit, int more) {
    if (!window.since_ms || now_ms - *window.since_ms >= 1000) {
        // Must come before the count is reset: strikes are forgotten only if the window that just
        // ended stayed within the limit.
        if (window.count <= limit) window.strikes = 0;
        window.since_ms = now_ms;
        window.count = 0;
    }
    const bool was_within = window.count <= limit;
    window.count += more;
    const bool is_within = window.count <= limit;
    if (was_within && !is_within) ++window.strikes;
    return is_within;
}
