// What goes back to whoever asked the realm.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/text.h"
#include "core/value.h"

struct Answer {
    std::string type;  // empty: nobody waits for one
    Value payload = Value::object();

    static Answer none() { return {}; }
    static Answer refusal(std::string_view code, std::string_view message) {
        return {"error", Value::object({{"code", code}, {"message", message}})};
    }
    // The client has the words for these.
    static Answer refused_fields(const std::vector<std::string>& names) {
        return refusal("INVALID_PAYLOAD", "validation: " + Text::join(names, ", "));
    }
};
