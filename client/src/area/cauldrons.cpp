#include "client/area/cauldrons.h"

#include "client/client_main.h"

Cauldrons::Cauldrons(ClientMain& client) {
    client.game.messages.on("cauldron_drop_result", [this](const Value& payload) {
        if (!flag_of(payload, "ok"))
            cauldron_drop_refused(int_of<int>(payload, "kw"), text_of(payload, "reason"), text_of(payload, "message"));
    });
    client.game.messages.on("cauldron_keep_result", [this](const Value& payload) {
        if (!flag_of(payload, "ok")) cauldron_keep_refused(text_of(payload, "reason"), text_of(payload, "message"));
    });
}
