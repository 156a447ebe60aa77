#include "local_realm/area_desk.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "local_realm/area_states.h"
#include "local_realm/areas.h"
#include "local_realm/carrying.h"
#include "local_realm/gate.h"
#include "local_realm/herd.h"
#include "local_realm/homes.h"
#include "local_realm/local_realm.h"
#include "local_realm/tag.h"
#include "local_realm/travel.h"
#include "local_realm/villagers.h"
#include "rules/world/region_rules.h"

namespace {

// Anywhere in it. Where nobody may shape the ground any more, it is as it was drawn.
bool may_be_shaped(const WorldArea& area) {
    const auto allow = [](const Value& rules) { return RegionRules::has_rule(rules, "cast:terraforming"); };
    return allow(area.told["rules"]) || std::ranges::any_of(area.told["regions"].items(), [&](const Value& region) {
               return allow(region["rules"]);
           });
}

}  // namespace

AreaDesk::AreaDesk(LocalRealm& realm) : _realm(realm) {
    realm.gate.gone.connect([this](PeerId peer) { _lose(peer); });
}

void AreaDesk::on(std::string_view type, AccountHandler answer) {
    on(type, [this, answer = std::move(answer)](const std::string& area_id, const Value& payload) {
        Account* account = _realm.records.accounts.find(text_of(payload, "accountId"));
        return account ? answer(area_id, *account, payload) : Answer::none();
    });
}

void AreaDesk::on(std::string_view type, std::function<Task<Answer>(std::string, Value)> answer) {
    on(type, [this, answer = std::move(answer)](const std::string& area_id, const Value& payload) {
        _tasks.start(_answer_later(_heard, answer(area_id, payload)));
        return Answer::none();
    });
}

// An area asks again, with the same id, when it has not heard the answer: it gets that one, and nothing happens twice.
void AreaDesk::hear(PeerId peer, const Protocol::Message& message) {
    if (message.type == "area_register") return _register(peer, message.payload);
    const auto handler = _handlers.find(message.type);
    if (!message.ok || handler == _handlers.end()) return;
    const RunningArea* area = _realm.areas->find(_areas.at(peer));
    if (!area) return;
    const Question question{area->id, area->token, message.id};
    if (const Answer* given = _answers.find(question.key())) return _answer(question, Answer(*given));

    _heard = question;
    _answers.set(question.key(), {});
    if (_answers.size() > MOST_ANSWERS) _answers.erase(std::string(_answers.begin()->first));
    _answer(question, handler->second(question.area_id, message.payload));
}

Task<> AreaDesk::_answer_later(Question question, Task<Answer> answer) {
    _answer(question, co_await std::move(answer));
}

void AreaDesk::_answer(const Question& question, const Answer& answer) {
    if (answer.type.empty()) return;
    if (_answers.contains(question.key())) _answers.set(question.key(), answer);
    const RunningArea* area = _realm.areas->find(question.area_id);
    const auto link = _links.find(question.area_id);
    if (area && area->token == question.token && link != _links.end())
        _realm.gate.send(link->second, Protocol::encode(answer.type, question.id, answer.payload));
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
    _realm.area_states->ask_again(area_id);
    _realm.travel->send_pets_again(area_id);
    _realm.carrying->tell_again(area_id);
    _realm.herd->tell_again(area_id);
    _realm.homes->tell_again(area_id);
    _realm.villagers->tell_again(area_id);
    tell(area_id, "tag_state", _realm.tag->state());
    if (!may_be_shaped(*_realm.world.find(area_id)) && _realm.area_states->ground_of(area_id).edits.size() > 0)
        tell(area_id, "ground_reset", Value::object());
}

std::vector<std::string> AreaDesk::linked() const {
    std::vector<std::string> areas;
    for (const auto& [area_id, peer] : _links) areas.push_back(area_id);
    return areas;
}

void AreaDesk::forget(const std::string& area_id) {
    if (const auto link = _links.find(area_id); link != _links.end()) _lose(link->second);
}

std::string AreaDesk::tell(std::string_view area_id, std::string_view type, const Value& payload) {
    const auto link = _links.find(area_id);
    if (link == _links.end()) return {};
    const std::string id = _ids.next(Clock::now_ms());
    _realm.gate.send(link->second, Protocol::encode(type, id, payload));
    return id;
}

void AreaDesk::_lose(PeerId peer) {
    const auto area = _areas.find(peer);
    if (area == _areas.end()) return;
    _links.erase(area->second);
    _areas.erase(area);
}
