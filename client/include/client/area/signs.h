// What the signs of an area say: on their boards, and to whoever stands beside one.
#pragma once

#include <string>

#include "client/client_feature.h"
#include "core/ordered_map.h"
#include "core/signal.h"
#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"

class ClientMain;

struct SignWords {
    std::string title, short_line, text;
    std::string spell;  // that it teaches
    friend bool operator==(const SignWords&, const SignWords&) = default;
};

class Signs final : public ClientFeature {
public:
    explicit Signs(ClientMain& client) : _client(client) {}

    Signal<const SignWords&> sign_said;
    Signal<> sign_left;

    void take_row(const EntityId& id, const Value& row);  // of any thing
    const SignWords* words_of(const EntityId& id) const { return _signs.find(id); }

    void frame();
    void area_forgotten() override;

private:
    EntityId _beside(const Cell& cell) const;

    ClientMain& _client;
    OrderedMap<EntityId, SignWords> _signs;
    EntityId _near;
    Cell _cell{-1, -1};  // of the player, when it was last looked at
};
