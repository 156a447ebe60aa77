#include "local_realm/herd.h"

#include "core/text.h"
#include "local_realm/answer.h"
#include "local_realm/area_desk.h"
#include "local_realm/local_realm.h"
#include "rules/things/kinds.h"

Herd::Herd(LocalRealm& realm) : _realm(realm) {
    realm.from_areas->on("roamer_crossed", [this](const std::string& area_id, const Value& payload) {
        _cross(area_id, payload);
        return Answer::none();
    });
}

void Herd::gather() {
    OrderedMap<std::string, Roamer> herd;
    for (const WorldArea& area : _realm.world.areas())
        for (const Value& placement : area.placements.items()) {
            const std::string& kind = text_of(placement, "objectKind");
            const Cell at{int_of<int>(placement, "x"), int_of<int>(placement, "y")};
            if (Kinds::row(kind).ranges.empty()) continue;
            const std::string id = Text::format("%s/%s@%d,%d", area.slug, kind, at.x, at.y);
            const Roamer* known = _realm.records.herd.find(id);
            herd.set(id, known && _realm.world.find(known->area_id) ? *known : Roamer{id, kind, area.slug, at});
        }
    _realm.records.herd = std::move(herd);
}

Value Herd::in_area(const std::string& area_id) const {
    Value rows = Value::array();
    for (const auto& [id, roamer] : _realm.records.herd)
        if (roamer.area_id == area_id) rows.push(roamer.wire());
    return rows;
}

void Herd::tell_again(const std::string& area_id) {
    for (const Value& row : in_area(area_id).items())
        _realm.from_areas->tell(area_id, "roamer_arrive", Value::object({{"roamer", row}}));
}

// What is told again, from where it no longer is, was heard the first time.
void Herd::_cross(const std::string& from, const Value& payload) {
    Roamer* roamer = _realm.records.herd.find(text_of(payload, "roamerId"));
    const std::string& to = text_of(payload, "destAreaId");
    if (!roamer || roamer->area_id != from || !_realm.world.find(to)) return;
    roamer->area_id = to;
    roamer->at = {int_of<int>(payload, "destX"), int_of<int>(payload, "destY"), int_of<int>(payload, "destLayer")};
    _realm.from_areas->tell(to, "roamer_arrive", Value::object({{"roamer", roamer->wire()}}));
}
