// The port of foreign servers to talk to: beside the test natively, beside the page in the browser.
#pragma once

#include <cstdlib>
#include <string>

#ifdef __EMSCRIPTEN__

inline std::string hosts_port() { return std::getenv("HOSTS_PORT"); }

#else

#include "engine/net/until.h"
#include "program.h"

struct Hosts {
    Program program;
    std::string port{};

    explicit Hosts(std::vector<std::string> certificate = {}) : program(_command(std::move(certificate))) {
        until([this] {
            port = program.line().value_or("");
            return !port.empty();
        });
    }

private:
    static std::vector<std::string> _command(std::vector<std::string> arguments) {
        arguments.insert(arguments.begin(), {"node", "tests/engine/net/hosts.mjs"});
        return arguments;
    }
};

inline std::string hosts_port() {
    static const Hosts hosts;
    return hosts.port;
}

#endif
