#include "client/area/landmarks.h"

#include "client/area/entities.h"
#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/bodies/entity_models.h"
#include "client/client_main.h"
#include "rules/things/kinds.h"

namespace {

constexpr glm::ivec2 AROUND[] = {{3, 0}, {-3, 0}, {0, 3}, {0, -3}, {2, 2}, {-2, 2}};  // cells

}  // namespace

std::vector<Landmark> landmarks_in_view(const ClientMain& client) {
    const Camera& camera = client.scene->camera();
    std::vector<Landmark> landmarks;
    if (!camera.in_scene()) return landmarks;
    const auto mark = [&](std::string name, const glm::vec3& point, float size) {
        if (camera.behind(point)) return;
        landmarks.push_back({std::move(name), {glm::round(camera.to_screen(point)) - size / 2, glm::vec2(size)}});
    };
    const auto over = [](const EntityNode& node, float height) {
        return node.world_position() + glm::vec3(0, height, 0);
    };

    for (const auto& [id, entity] : client.entities->all)
        if (entity.may_be_carried && entity.node) mark("carry:" + entity.look.kind, over(*entity.node, 0.25f), 24);
    for (const auto& [id, entity] : client.entities->all)
        if (entity.node && entity.look.tower.is_object() && EntityModels::is_tower(entity.look.kind))
            mark("tower:" + entity.look.kind, over(*entity.node, 0.5f), 24);

    for (const auto& [id, entity] : client.entities->all)
        if (entity.node && !entity.kind->dialogue.empty())
            mark("talk:" + entity.look.kind, over(*entity.node, entity.node->body_top() / 2), 24);

    const PersonNode* body = client.body->node();
    if (!body || client.me.id.empty()) return landmarks;
    const Cell& me = client.me.cell;
    mark(Text::format("me@%d,%d", me.x, me.y), over(*body, 0.25f), 24);
    const auto with_sign = [](int number) { return (number < 0 ? "" : "+") + std::to_string(number); };
    for (const glm::ivec2& by : AROUND)
        mark("ground:" + with_sign(by.x) + "," + with_sign(by.y),
             client.footing->place_of({me.x + by.x, me.y + by.y, me.layer}), 12);
    return landmarks;
}
