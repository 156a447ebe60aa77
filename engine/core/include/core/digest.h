// Digests of bytes, as lower-case hex.
#pragma once

#include <string>
#include <string_view>

namespace Digest {

std::string md5(std::string_view bytes);
std::string sha1(std::string_view bytes);
std::string sha256(std::string_view bytes);

}  // namespace Digest
