// Invites to the realms of this machine. A code names the port, so that every realm knows where those of all others
// lead.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Invites {

std::string code_for(int port);  // "ABCD-2345"
std::optional<int> port_of(std::string_view code);

}  // namespace Invites
