// The one answer to what players do with things: carrying, resting, chests.
#pragma once

#include <string_view>

#include "core/value.h"
#include "server/names.h"

class AreaServer;

namespace CarryResult {

inline constexpr std::string_view NOT_BESIDE_MESSAGE = "Stand beside it first";
inline constexpr std::string_view BUSY_MESSAGE = "Just a moment";

// To whoever drives that body.
void tell(AreaServer& area, const EntityId& body, std::string_view action, std::string_view kind,
          Value more = Value::object());
void refuse(AreaServer& area, const EntityId& body, std::string_view action, std::string_view reason,
            std::string_view message);

}  // namespace CarryResult
