// Who walks the body: to a place, one step at a time along a road. There is one walk at a time.
#pragma once

#include <functional>
#include <optional>

#include "rules/world/cell.h"
#include "rules/world/flow_field_manager.h"

class ClientMain;

class Approach {
public:
    enum class Progress { NONE, ARRIVED, STUCK, WALKING };
    struct Manner {
        bool onto = false;   // it ends on the cell itself, not beside it
        bool swims = false;  // deep water is no hindrance
    };

    explicit Approach(ClientMain& client) : _client(client) {}

    // Whoever began a walk hears of its end, by whatever it ended: another walk, the player's own step, or `give_up`.
    void begin(const Cell& goal, Manner manner, std::function<void()> ended = {});
    void retarget(const Cell& goal);  // who is followed has moved on
    void give_up();
    bool is_live() const { return _goal.has_value(); }
    bool can_reach() const;

    Progress step(double seconds);

    // That large things cover, but for the one on that cell.
    CellSet cells_of_things(const std::optional<Cell>& spared = {}) const;
    // Where no road may lead: over lava, through doors, and where large things are.
    static FlowFieldManager::Mask mask(const AreaGrid& grid, const Cell& goal, const CellSet& big, Manner manner);

private:
    void _lay_road();
    std::optional<Cell> _nearest_beside_goal(const FlowFieldManager::Mask& closed) const;
    bool _is_there(const Cell& at) const;
    Way _way_from(const Cell& at) const;

    ClientMain& _client;
    std::optional<Cell> _goal;
    Manner _manner;
    std::function<void()> _ended;
    FlowFieldManager::Field _road;
    std::uint64_t _grid_version = 0;  // for which it was laid
    double _since_step = 0;
    double _since_confirmed = 0;
    Cell _last_confirmed;
};
