// What the realm tells over HTTP: how it is, its map, and the browser build of the game. It is the game's site besides:
// what that offers for download, and where invites lead.
#pragma once

#include <array>
#include <string>

#include "core/value.h"
#include "local_realm/local_realm.h"
#include "net/socket_server.h"

struct Account;

class Pages {
public:
    explicit Pages(LocalRealm& realm);

    // Opens the browser build for somebody who plays on this machine. It brings along their session until a player has
    // signed in, since other users can read what a browser was started with. From then on the browser has kept whose it
    // is, and another one needs a new address.
    std::string address_to_play(std::size_t player = 0) const;
    void somebody_came_in();

private:
    HttpAnswer _answer(const HttpQuestion& question);
    const Account* _asked_by(const HttpQuestion& question) const;
    HttpAnswer _game(const HttpQuestion& question);
    std::string _director() const;  // as the game's page reads it from its address
    static HttpAnswer _invited(const HttpQuestion& question);
    Value _info() const;

    LocalRealm& _realm;
    struct Key {
        std::string word;
        bool was_used = false;
    };
    std::array<Key, LocalRealm::MOST_RESIDENTS> _keys;
};
