#include "client/session/area_requests.h"

#include "client/session/account_session.h"

using Asked = Task<DirectorAnswer>;

// An area may take long to start, but a director that is there says at once who asks: else a link that died with the
// device's old address would be waited for as long.
Asked AreaRequests::_ask_the_way(std::string type, Value payload, std::int64_t timeout_ms) {
    _session.probe_director();
    return _session.ask_signed(std::move(type), std::move(payload), timeout_ms);
}

Asked AreaRequests::join_area(std::string area_id) {
    return _ask_the_way("join_area", Value::object({{"areaId", area_id}}), JOIN_TIMEOUT_MS);
}
Asked AreaRequests::join_start_area() { return _ask_the_way("join_start_area", Value::object(), JOIN_TIMEOUT_MS); }
Asked AreaRequests::join_home_area() { return _ask_the_way("join_home_area", Value::object(), JOIN_TIMEOUT_MS); }
Asked AreaRequests::join_public_area() { return _ask_the_way("join_public_area", Value::object(), JOIN_TIMEOUT_MS); }
Asked AreaRequests::resume_portal(std::string area_id, EntityId entity_id) {
    return _ask_the_way("resume_portal", Value::object({{"areaId", area_id}, {"entityId", entity_id}}));
}
Asked AreaRequests::leave_area(std::string area_id) {
    return _session.ask_signed("leave_area", Value::object({{"areaId", area_id}}));
}

Asked AreaRequests::get_neighbours(std::string area_id, Value have_digests) {
    return _session.ask_signed("get_neighbours", Value::object({{"areaId", area_id}, {"haveDigests", have_digests}}));
}
Asked AreaRequests::warm_area(std::string area_id, Value have_digests) {
    Value payload = Value::object({{"haveDigests", have_digests}});
    if (!area_id.empty()) payload.set("areaId", area_id);
    return _session.ask_signed("warm_area", std::move(payload));
}

Asked AreaRequests::create_area(std::string name) {
    return _session.ask_signed("create_area", Value::object({{"name", name}}));
}
Asked AreaRequests::add_member(std::string area_id, AccountId account_id) {
    return _session.ask_signed("add_member", Value::object({{"areaId", area_id}, {"accountId", account_id}}));
}
Asked AreaRequests::set_area_note(std::string area_id, std::string note) {
    return _session.ask_signed("set_area_note", Value::object({{"areaId", area_id}, {"note", note}}));
}
Asked AreaRequests::set_area_portals(std::string area_id, Value portals) {
    return _session.ask_signed("set_area_portals", Value::object({{"areaId", area_id}, {"portals", portals}}));
}
