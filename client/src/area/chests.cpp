#include "client/area/chests.h"

#include "client/client_main.h"

Chests::Chests(ClientMain& client) {
    client.game.messages.on("chest_moved", [this](const Value& payload) { chest_moved(payload); });
    client.game.messages.on("chest_closed",
                            [this](const Value& payload) { chest_closed(text_of(payload, "entityId")); });
}
