/*
 * Tells the driver of a body how an action with a carried thing ended, either as done with its
 * kind or as refused with a reason code and a message.
 */
#include "server/things/carry_result.h"

#include <utility>

#include "server/area_server.h"

void CarryResult::tell(AreaServer& area, const EntityId& body, std::string_view action, std::string_view kind,
                       Value more) {
    Value result = Value::object({{"action", action}, {"ok", true}, {"kind", kind}});
    // Extra fields are set last, so one of the same name replaces a field above.
    for (auto& [key, value] : more.entries()) result.set(key, std::move(value));
    area.outbox.to_driver_of(body, "carry_result", result);
}

void CarryResult::refuse(AreaServer& area, const EntityId& body, std::string_view action, std::string_view reason,
                         std::string_view message) {
    area.outbox.to_driver_of(
        body, "carry_result",
        Value::object({{"action", action}, {"ok", false}, {"reason", reason}, {"message", message}}));
}
