// What the realm tells over HTTP: how it is, its map, and the browser build of the game. It is the game's site besides:
// what that offers for download, and where invites lead.
#pragma once

#include <string>

#include "core/value.h"
#include "net/socket_server.h"

class LocalRealm;
struct Account;

class Pages {
public:
    explicit Pages(LocalRealm& realm);

    // Opens the browser build with the session of whoever plays on this machine, also when the realm runs anew.
    std::string address_to_play(std::size_t player = 0);

private:
    HttpAnswer _answer(const HttpQuestion& question) const;
    const Account* _asked_by(const HttpQuestion& question) const;
    HttpAnswer _game(const HttpQuestion& question) const;
    static HttpAnswer _invited(const HttpQuestion& question);
    bool _is_key(std::string_view key) const;
    Value _info() const;

    LocalRealm& _realm;
    std::string _key;  // without it, the page is opened like anybody's
};
