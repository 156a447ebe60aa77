#include "client/link/diagnostics.h"

#include <algorithm>
#include <deque>

#include "core/clock.h"
#include "core/json.h"
#include "rules/wire/build_id.h"
#include "rules/wire/protocol.h"
#include "scene/platform.h"

namespace {

std::deque<std::string> ring;

constexpr std::size_t ENVELOPE_BYTES = 1024;  // with the session's token

}  // namespace

void Diagnostics::record(std::string_view line) {
    std::string stamped = Text::format("%7.2f %s", static_cast<double>(Clock::now_ms()) / 1000.0, line);
    if (Text::length(stamped) > MAX_LINE) stamped = Text::part(stamped, 0, MAX_LINE - 1) + "…";
    ring.push_back(std::move(stamped));
    if (ring.size() > CAPACITY) ring.pop_front();
}

void Diagnostics::log(std::string_view label, std::string_view message) {
    Log::line("[%s] %s", label, message);
    record(message);
}

std::vector<std::string> Diagnostics::lines() { return {ring.begin(), ring.end()}; }
void Diagnostics::clear() { ring.clear(); }

std::string Diagnostics::platform() {
    const Platform& here = Platform::current();
    const std::string model = here.device_model();
    return model.empty() || model == "GenericDevice" ? here.system() : here.system() + "/" + model;
}

std::string Diagnostics::build() { return BuildId::describe(); }

Value Diagnostics::report_payload(std::string_view trigger, const Value& extra) {
    Value payload =
        Value::object({{"platform", platform()}, {"build", build()}, {"trigger", trigger}, {"lines", Value::array()}});
    for (const auto& [key, value] : extra.entries()) payload.set(key, value);

    std::size_t room = Protocol::MAX_FRAME_BYTES - ENVELOPE_BYTES;
    room -= std::min(room, Json::write(payload).size());
    auto oldest = ring.end();
    while (oldest != ring.begin()) {
        const std::size_t bytes = Json::write(*std::prev(oldest)).size() + 1;
        if (bytes > room) break;
        room -= bytes;
        --oldest;
    }
    if (!extra.has("lines")) payload.set("lines", Value::Array(oldest, ring.end()));
    return payload;
}

Value Diagnostics::without_secrets(Value value) {
    if (value.is_array()) {
        for (Value& item : value.items()) item = without_secrets(std::move(item));
    } else if (value.is_object()) {
        for (auto& [key, held] : value.entries()) {
            const bool secret = key == "joinGrant" || key == "sessionToken" || key == "password";
            held = secret ? Value("…") : without_secrets(std::move(held));
        }
    }
    return value;
}
