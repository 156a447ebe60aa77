// Why a cast may not be, as the caster hears it.
#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

struct Refusal {
    std::string_view reason;
    std::string message;

    static Refusal swimming() { return {"SWIMMING", "Not while you're swimming"}; }
    static Refusal frozen() { return {"FROZEN", "You're frozen — you can't cast"}; }
    static Refusal duel_begins() { return {"NOT_NOW", "The duel is about to begin"}; }
    static Refusal gone() { return {"GONE", "The spell came to nothing"}; }

    // The `cast_result` that tells it.
    Value about(std::string_view spell) const {
        return Value::object({{"ok", false}, {"spellId", spell}, {"reason", reason}, {"message", message}});
    }
};
