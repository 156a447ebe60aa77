// What nobody may guess or read: tokens, and passwords, of which only hashes are kept.
#pragma once

#include <string>

namespace Secrets {

std::string new_token();                           // 64 hexadecimal digits
std::string hash_of(const std::string& password);  // "" when it can't be hashed; takes a moment, as it should
bool is_password(const std::string& password, const std::string& hash);

}  // namespace Secrets
