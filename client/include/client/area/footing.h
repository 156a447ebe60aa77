// What is under a body's feet: how high it stands, whether it swims, and the mud that it carries along.
#pragma once

#include <optional>

#include "client/effects/water_steps.h"
#include "core/signal.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"
#include "scene/space.h"

class ClientMain;
class EntityNode;
struct KindRow;

// What a body remembers of its last step, so that standing still costs nothing.
struct Tread {
    std::optional<Cell> cell;
    int kw = 0;      // of the ground there
    int rafts = -1;  // as they were
    WaterSteps::Wet wet = WaterSteps::Wet::DRY;
    bool swims = false;
    bool is_dropped = false;  // what it stood on went under
    bool is_aloft = false;    // on the wing: it treads on nothing
    double mud = 0;           // on its feet, from 0 to 1
    int foot = 1;             // 1 or −1

    void set_aloft(bool on) {
        if (is_aloft != on) rafts = -1;  // the ground is judged anew
        is_aloft = on;
    }
};

// A body's way to another cell; or it stands still, and what lies under it has changed.
struct BodyStep {
    const EntityNode& body;
    const KindRow& kind;
    const Tread& before;
    const Tread& now;
};

struct MudPrint {
    glm::vec3 at;
    glm::vec3 toward{0};  // none: a mere dot
    double mud = 1;
    int foot = 1;
    double in_seconds = 0;  // until the body, which glides after its cell, has come there
};

class Footing {
public:
    explicit Footing(ClientMain& client);

    float standing_y(const Cell& cell) const;
    glm::vec3 place_of(const Cell& cell) const;  // the cell's middle, at that height
    // Of whoever or whatever is there: it may fly, float, or be too small for the mud.
    float height_for(const EntityNode& node, const KindRow& kind, const Cell& cell, bool is_aloft = false) const;
    // What the player's own steps have to mind.
    const Occupancy& taken_by_others() const { return _taken; }
    void deal_slots();  // to all others, whenever one has come, gone or moved: no two stand in one place

    // Once a frame for every body, with the cell where it is to be.
    void step(Tread& tread, EntityNode& node, const KindRow& kind, const Cell& cell);

    bool swims = false;  // the player's own body
    Signal<bool> swimming_changed;
    Signal<const BodyStep&> stepped;
    Signal<const MudPrint&> left_print;
    Signal<const glm::vec3&> swim_ring;  // on the surface, by whoever swims there

private:
    void _judge_swimming(Tread& tread, EntityNode& node, const Cell& cell);
    void _step_mud(Tread& tread, EntityNode& node, const KindRow& kind, const Cell& cell);
    static void _stand_in_mud(Tread& tread, EntityNode& node, int kw);

    ClientMain& _client;
    Occupancy _taken;
};
