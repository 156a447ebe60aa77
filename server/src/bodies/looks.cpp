/*
 * Lets the director change the appearance and the display name of a player's body while it is in
 * the area; an account without a body here is passed over, and an empty name leaves the old one.
 */
#include "server/bodies/looks.h"

#include "core/log.h"
#include "server/area_server.h"

Looks::Looks(AreaServer& area) {
    area.from_director.on("set_appearance", [&area](const Value& payload) {
        ComplexItem* body = area.body_of(text_of(payload, "accountId"));
        if (!body) return;
        body->appearance.read(payload["appearance"]);
        Log::line("[world %s] account %s changed their appearance", area.settings.area_id, body->account_id);
    });
    area.from_director.on("set_display_name", [&area](const Value& payload) {
        ComplexItem* body = area.body_of(text_of(payload, "accountId"));
        const std::string& name = text_of(payload, "displayName");
        if (body && !name.empty()) body->display_name = name;
    });
}
