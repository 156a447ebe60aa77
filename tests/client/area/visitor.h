// A player in an area of the test's making.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "client/area/arrival.h"
#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/area/rafts.h"
#include "client/area/world_scene.h"
#include "client/link/test_realm.h"
#include "core/json.h"
#include "scene/scene.h"

struct Visitor {
    static constexpr const char* ME = "me";

    // The area's answer, and what is in it: 10 × 12 cells of plain grass unless it is told.
    Value ack = *Json::read(R"({"entityId": "me", "x": 2, "y": 2, "layer": 0, "placed": [],
        "area": {"areaId": "glade", "name": "The Glade", "width": 10, "height": 12, "portals": []}})");
    TestRealm realm;

    explicit Visitor(const char* more = "{}") {
        const Value facts = *Json::read(more);
        for (const auto& [key, value] : facts.entries()) area().set(key, value);
        realm.is_silent = true;
        realm.answers["hello"] = [this](const Value&) { return Reply{"hello_ack", ack}; };
    }
    Value& area() { return ack.entries().set("area", ack["area"]); }
    void come() { realm.join(); }
    ClientMain& client() { return *realm.client; }

    void hear(const char* type, const std::string& payload) {
        realm.tell_client(type, *Json::read(payload));
        realm.frame();
    }
    void update(const std::string& rows) { hear("area_update", "{\"entities\": [" + rows + "]}"); }
    void hello_again() {
        realm.tell_client("hello_ack", ack);
        realm.frame();
    }

    // The area takes the player's steps as the body does.
    void take_steps() {
        realm.answers["move_intent"] = [this](const Value& asked) {
            const Cell& cell = client().body->record.grid_position;
            return Reply{"intent_ack", Value::object({{"entityId", ME},
                                                      {"seq", asked["seq"]},
                                                      {"x", cell.x},
                                                      {"y", cell.y},
                                                      {"layer", 0},
                                                      {"slot", 0}})};
        };
    }
    // With the scene in which the area is shown.
    void run_ms(Scene& seen, std::int64_t ms) {
        for (; ms > 0; ms -= TestRealm::FRAME_MS) {
            realm.frame();
            seen.frame(TestRealm::FRAME_MS / 1000.0);
        }
    }

    EntityNode* node(const std::string& id) { return client().entities->node_of(id); }
    // Who is drawn, also of those that are on their way out.
    std::vector<std::string> drawn() {
        std::vector<std::string> ids;
        for (const auto& child : client().scene->entities_root().children())
            if (const auto* const entity = dynamic_cast<EntityNode*>(child.get()); entity && entity->entity_id != ME)
                ids.push_back(entity->entity_id);
        return ids;
    }
    bool logged(std::string_view line) const {
        return std::any_of(realm.log.begin(), realm.log.end(),
                           [&](const std::string& one) { return one.find(line) != one.npos; });
    }
};
