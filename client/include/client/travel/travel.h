// From area to area: through an outdoor door the player flies as a ball of light to the island that is seen from there,
// and doors of rooms close the picture in white. The next area is made unseen, and takes the place of its island.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "client/client_feature.h"
#include "client/control/camera_pose.h"
#include "client/travel/firefly_roads.h"
#include "client/travel/gathering.h"
#include "client/travel/neighbours.h"
#include "client/travel/portal_flash.h"
#include "client/travel/portal_flight.h"
#include "client/travel/remains.h"
#include "core/signal.h"

class ClientMain;

class Travel final : public ClientFeature {
public:
    explicit Travel(ClientMain& client);

    Signal<bool> flying_changed;  // the ball: whatever lies over the world makes way for it

    const PortalFlight& flight() const { return _flight; }
    const Gathering& gathering() const { return _gathering; }
    const NeighbourIslands& islands() const { return *_islands; }
    const FireflyRoads& roads() const { return *_roads; }
    LightBall& ball() const { return *_ball; }

    bool is_door(const Cell& cell) const { return _way_out_at(cell).has_value(); }  // in the ground, or of a land
    // On its way through one, or before it, until the area has answered.
    bool holds_body() const;
    bool has_door_near(const Cell& cell, int reach) const;

    // --- For the scene ---
    bool awaits_arrival() const { return _flight.awaits_arrival() || _flash->awaits_arrival(); }
    bool still_shows_last() const { return _flash->closes(); }  // through the white that closes over it
    // Where the player will land, there is an island, which can stand in for the new ground.
    bool has_ground_there() const;
    std::shared_ptr<const BuiltIsland> floor_for(const AreaGrid& grid) const;  // the same ground, when it is built
    // The new area stands now. The last one is the travel's from here on.
    void arrive(Handle<Node3D> last);

    void lay_roads();                                          // from the doors as they are now
    void hide_surroundings(std::uint32_t why, bool on) const;  // islands and roads
    void frame(double seconds);

    void passage_begun(const Passage& passage) override;
    void passage_refused() override;
    void passage_abandoned() override;
    void area_forgotten() override;
    bool hides_world() const override { return _flight.is_flying() || _gathering.is_gathered(); }

private:
    // The area just left, until its island stands.
    struct Last {
        Handle<Node3D> place;
        std::string name;
        double seconds = 0;
        double left = 1;  // of what stands there
    };

    std::optional<WayOut> _way_out_at(const Cell& cell) const;
    bool _is_hop(const WayOut& way) const;
    void _tend_door();
    void _fly(const glm::vec3& feet, const WayOut& way);
    void _fly_on(double seconds);
    // Until it bursts, and the body comes out of it.
    bool _is_in_air() const { return _flight.is_flying() && _flight.state() != PortalFlight::State::BURST; }
    void _land(const Handle<Node3D>& last);
    void _end_flight();
    CameraPose _pose() const;
    void _show_ground();
    void _tend_places(double seconds);
    void _let_go_of_last();
    void _look_around();

    ClientMain& _client;
    const Handle<NeighbourIslands> _islands;
    const Handle<FireflyRoads> _roads;
    const Handle<LightBall> _ball;
    const Handle<PortalFlash> _flash;
    Gathering _gathering;
    PortalFlight _flight;
    Neighbours _neighbours;

    bool _has_stepped = false;  // since the last frame: perhaps onto a door
    std::int64_t _refused_until_ms = 0;
    glm::vec3 _looked_at{0};  // by the camera, when the ball took off
    std::string _seen_from;   // the area whose neighbours are in sight
    std::string _stand_in;    // the island below the player's feet, while its ground is still being drawn
    double _risen = 1;        // how far the things of this area have come out of its ground
    Last _last;
    Remains _remains;
    Lifetime _life;
};
