// Moves that the client was started with, one after another: for automated runs.
#pragma once

#include <cstddef>

class ClientMain;

class ScriptedMoves {
public:
    explicit ScriptedMoves(ClientMain& client) : _client(client) {}
    void frame(double seconds);

private:
    ClientMain& _client;
    std::size_t _next = 0;
    double _waited = 0;
};
