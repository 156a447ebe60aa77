// The thing that the player has tapped: what may be done with it, and the way there.
#pragma once

#include <optional>
#include <string>

#include <glm/vec2.hpp>

#include "client/area/land_view.h"
#include "client/client_feature.h"
#include "core/signal.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"

class ClientMain;
class EntityNode;

class Handling final : public ClientFeature {
public:
    explicit Handling(ClientMain& client);

    struct Offer {
        EntityId thing;
        LandView::TapChoices choices;
        bool is_afloat = false;
        std::string remove_label;
    };
    Signal<const Offer&> carryable_tapped;
    Signal<> carryable_dismissed;

    // "open", "pick_up", "sit", "sleep", "go_through" or "remove": with the thing that was tapped last, and beside it.
    void choose_carry_action(const std::string& action);
    void dismiss_carryable();

    void frame();
    void area_forgotten() override { dismiss_carryable(); }

    // How far a tap on the ground lies from one cell of a thing, under a camera that looks that way; nothing: it means
    // something else. A thing stands up into the row behind it.
    static std::optional<float> tap_distance(const Cell& cell, const glm::vec2& point, double yaw);

private:
    const Entity* _thing_at(const glm::vec2& at) const;
    bool _answers_tap(const Entity& thing) const;
    LandView::Visit _visit() const;
    bool _take_tap(const glm::vec2& at);
    void _do(const std::string& action, const EntityId& thing);
    std::optional<Cell> _nearest_cell(const EntityId& thing) const;
    void _outline(EntityNode* node);

    ClientMain& _client;
    EntityId _chosen;  // empty while nothing is
};
