#include "local_realm/area_desk.h"

#include <utility>

#include "core/clock.h"
#include "local_realm/areas.h"
#include "local_realm/gate.h"
#include "local_realm/local_realm.h"

AreaDesk::AreaDesk(LocalRealm& realm) : _realm(realm) {
    realm.gate.gone.connect([this](PeerId peer) { _lose(peer); });
}

void AreaDesk::on(std::string_view type, AccountHandler answer) {
    on(type, [this, answer = std::move(answer)](const std::string& area_id, const Value& payload) {
        Account* account = _realm.records.accounts.find(text_of(payload, "accountId"));
        return account ? answer(area_id, *account, payload) : Answer::none();
    });
}

void AreaDesk::hear(PeerId peer, const Protocol::Message& message) {
    if (message.type == "area_register") return _register(peer, message.payload);
    const auto handler = _handlers.find(message.type);
    if (!message.ok || handler == _handlers.end()) return;
    const std::string area_id = _areas.at(peer);
    const Answer answer = handler->second(area_id, message.payload);
    if (!answer.type.empty()) tell(area_id, answer.type, answer.payload);
}

void AreaDesk::_register(PeerId peer, const Value& payload) {
    const std::string& area_id = text_of(payload, "areaId");
    const RunningArea* area = _realm.areas->find(area_id);
    if (!area || area->token != text_of(payload, "spawnToken"))
        return _realm.gate.send(
            peer, Protocol::encode(
                      "error", _ids.next(Clock::now_ms()),
                      Value::object({{"code", "BAD_SPAWN_TOKEN"}, {"message", "the realm didn't start this area"}})));
    forget(area_id);
    _links[area_id] = peer;
    _areas[peer] = area_id;
    tell(area_id, "area_registered", Value::object({{"spawnToken", area->token}}));
}

std::vector<std::string> AreaDesk::linked() const {
    std::vector<std::string> areas;
    for (const auto& [area_id, peer] : _links) areas.push_back(area_id);
    return areas;
}

void AreaDesk::forget(const std::string& area_id) {
    if (const auto link = _links.find(area_id); link != _links.end()) _lose(link->second);
}

bool AreaDesk::tell(std::string_view area_id, std::string_view type, const Value& payload) {
    const auto link = _links.find(area_id);
    if (link == _links.end()) return false;
    _realm.gate.send(link->second, Protocol::encode(type, _ids.next(Clock::now_ms()), payload));
    return true;
}

void AreaDesk::_lose(PeerId peer) {
    const auto area = _areas.find(peer);
    if (area == _areas.end()) return;
    _links.erase(area->second);
    _areas.erase(area);
}
