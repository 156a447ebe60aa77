#include "client/travel/neighbours.h"

#include <utility>

#include "client/area/arrival.h"
#include "client/client_main.h"
#include "client/session/account_session.h"
#include "client/session/area_requests.h"
#include "scene/work.h"

namespace {

constexpr int REST_MS = 3000;  // between looks at ground that keeps changing

std::optional<glm::vec2> map_place(const Value& row) {
    if (!row["mapX"].is_number() || !row["mapY"].is_number()) return std::nullopt;
    return glm::vec2(real_of(row, "mapX"), real_of(row, "mapY"));
}

}  // namespace

Neighbours::Neighbours(ClientMain& client, Node& worker) : _client(client), _worker(worker) {
    client.session.islands->use_realm(client.session.director.url);
    client.events.area_changed.connect(_life, [this](const std::string&) { _arrive(); });
    client.session.area_content_digest_changed.connect(
        _life, [this](const std::string& area_id, const std::string& digest) {
            const auto seen = _digests.find(area_id);
            if (seen == _digests.end() || std::exchange(seen->second, digest) == digest) return;
            if (!std::exchange(_looks_again, true)) _asking.start(_look_again());
        });
}

void Neighbours::_arrive() {
    _asking.end();
    _looks_again = false;
    news.reset();
    if (!_is_off) _asking.start(_look_around());
}

Task<> Neighbours::_look_again() {
    co_await Wait::ms(REST_MS);
    _looks_again = false;
    co_await _look_around();
}

Task<> Neighbours::_look_around() {
    const std::string area_id = _client.arrival->area_id_shown();
    const DirectorAnswer answer =
        co_await _client.session.areas->get_neighbours(area_id, _client.session.islands->claims());
    const bool is_of_another = answer.is("area_neighbours") && text_of(answer.payload, "areaId") != area_id;
    if (is_of_another || area_id != _client.arrival->area_id_shown()) co_return;
    news = _read(area_id, answer);
    _save();
}

Neighbours::Sight Neighbours::_read(const std::string& area_id, const DirectorAnswer& answer) {
    Sight sight{area_id, {}, {}};
    _digests.clear();
    if (!answer.is("area_neighbours")) {
        _is_off = answer.is_error("NEIGHBOURS_OFF") || answer.is_error("UNKNOWN_TYPE");
        if (_is_off) _client.log("neighbour islands: this director does not serve them (%s)", answer.code());
        return sight;
    }
    IslandStore& store = *_client.session.islands;
    for (const Value& row : answer.payload["neighbours"].items()) {
        const std::string &digest = text_of(row, "digest"), &area = text_of(row, "areaId");
        if (row["ground"].is_array())
            store.remember(digest, area,
                           {int_of<int>(row, "gridWidth"), int_of<int>(row, "gridHeight"),
                            int_of<int>(row, "gridLayers", 1), AreaGrid::decode_ground(row["ground"])});
        const auto ground = store.ground(digest);
        if (!ground) continue;
        _digests[area] = digest;
        sight.all.push_back({text_of(row, "name"), digest, ground, map_place(row).value_or(glm::vec2(0))});
    }
    sight.map = map_place(answer.payload);
    return sight;
}

void Neighbours::_save() {
    IslandStore& store = *_client.session.islands;
    if (store.is_saved()) return;
    work_in_steps<IslandStore::Saving>(
        _worker, store.save(), [](IslandStore::Saving& saving) { return saving.step(); },
        [&store](const IslandStore::Saving& saving) {
            if (saving.failed()) store.note_failed();
        });
}
