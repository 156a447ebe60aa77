#include "server/realm/realm_news.h"

#include "core/clock.h"
#include "rules/wire/row_writer.h"
#include "server/area_server.h"

RealmNews::RealmNews(AreaServer& area) : _area(area) {
    area.from_director.on("home_owner", [this](const Value& payload) {
        if (!payload["homeOwner"].is_object()) return;
        _home_owner = payload["homeOwner"];
        _area.outbox.to_all("home_owner", Value::object({{"homeOwner", _home_owner}}));
    });
    area.from_director.on("realm_sky", [this](const Value& payload) {
        if (payload["sky"].is_object()) _sky = payload["sky"];
    });
}

void RealmNews::hydrate(const Value& saved) {
    if (saved["homeOwner"].is_object()) _home_owner = saved["homeOwner"];
    if (saved["sky"].is_object()) _sky = saved["sky"];
}

void RealmNews::add_to_welcome(const ComplexItem& /*body*/, RowWriter& welcome) const {
    if (_home_owner.size() > 0) welcome.add("homeOwner", _home_owner);
    if (_sky.size() == 0) return;
    Value sky = _sky;
    sky.set("nowMs", Clock::wall_ms());
    welcome.add("sky", sky);
}
