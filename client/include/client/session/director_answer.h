// What a question to the director brings: always an answer, if need be one of our own.
#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

struct DirectorAnswer {
    std::string type;
    Value payload = Value::object();

    bool is(std::string_view wanted) const { return type == wanted; }
    bool is_error(std::string_view code) const { return type == "error" && text_of(payload, "code") == code; }
    std::string code() const;  // of the error, else the type
    std::string for_log() const;

    static DirectorAnswer error(std::string_view code, std::string_view message);
    static DirectorAnswer timeout() { return {"timeout"}; }
};
