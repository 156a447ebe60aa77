#include "server/realm/sign_quests.h"

#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/realm/control_link.h"

void SignQuests::read_beside(const ComplexItem& body) {
    if (body.kind != "player" || body.account_id.empty() || _area.doing(body.id).dying) return;
    for (const auto& [sign_id, quest] : _quests) {
        const ComplexItem* sign = _area.find(sign_id);
        if (!sign || sign->grid_position.layer != body.grid_position.layer) continue;
        if (chebyshev(sign->grid_position, body.grid_position) > REACH) continue;
        if (_asked.contains({body.account_id, quest})) continue;
        if (!_area.channel->driver_of(body.id)) return;
        const Value question =
            Value::object({{"accountId", body.account_id}, {"entityId", body.id}, {"questId", quest}});
        if (_area.outbox.to_director("sign_quest", question)) _asked.insert({body.account_id, quest});
        return;
    }
}
