#include "local_realm/secrets.h"

#include <crypt.h>
#include <unistd.h>

#include <cstdlib>

std::string Secrets::new_token() {
    unsigned char bytes[32];
    if (getentropy(bytes, sizeof bytes) != 0) std::abort();
    std::string token;
    for (const unsigned char byte : bytes) {
        token += "0123456789abcdef"[byte >> 4];
        token += "0123456789abcdef"[byte & 15];
    }
    return token;
}

static std::string crypted(const std::string& password, const char* setting) {
    crypt_data data{};
    const char* hash = crypt_r(password.c_str(), setting, &data);
    return hash && hash[0] != '*' ? hash : "";
}

std::string Secrets::hash_of(const std::string& password) {
    char setting[CRYPT_GENSALT_OUTPUT_SIZE];
    if (!crypt_gensalt_rn("$y$", 0, nullptr, 0, setting, sizeof setting)) return "";
    return crypted(password, setting);
}

bool Secrets::is_password(const std::string& password, const std::string& hash) {
    return !hash.empty() && crypted(password, hash.c_str()) == hash;
}
