// For whoever watches a client from outside: where it sees everybody, four times a second on standard output.
#pragma once

class ClientMain;

class StateLines {
public:
    explicit StateLines(const ClientMain& client) : _client(client) {}
    void frame(double seconds);

private:
    const ClientMain& _client;
    int _passed_ms = 0;
};
