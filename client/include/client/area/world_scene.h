// The 3D world around the player: what lasts from area to area, the place where the player is, and the one that is left
// and still seen until the new one stands.
#pragma once

#include <memory>

#include "client/area/portals.h"
#include "client/client_feature.h"
#include "client/effects/effect_clock.h"
#include "client/ground/area_view.h"
#include "scene/camera.h"
#include "scene/view.h"

class ClientMain;
class Growth;
class Relief;

// It is whole from the beginning, and can be driven without ever being seen.
class WorldScene final : public ClientFeature {
public:
    explicit WorldScene(ClientMain& client);
    ~WorldScene() override;

    void show_in(View& view);  // once; it goes with the client

    Node3D& world() const { return *_world; }                   // parent of all that follows
    Node3D& entities_root() const { return *_place.entities; }  // every body and thing, and what flies about
    Camera& camera() const { return *_camera; }
    AreaView* view() const { return _place.view.get(); }  // of the present area
    Portals* portals() const { return _place.portals.get(); }
    EffectClock* effects() const { return _place.effects.get(); }

    void cover_changed();  // things or houses have come or gone, and grass grows where nothing stands

    bool hurt_shows_here() const;  // whether bodies have health bars

    void show_names(bool on);
    bool toggle_ground_animation();  // whether water and grass move now

    void warm_up(const Node& thing) const;  // so that its first sight costs nothing

    void rebuild();                              // draws the area that has just been applied
    bool may_stand() const;                      // all of it, or what can be waited for
    bool shows_area() const { return _stands; }  // else the player still sees the last one
    void frame(double seconds);                  // the new area takes its place once it stands
    void area_forgotten() override;

private:
    // An area with all that stands in it: they come and leave together.
    struct Place {
        Handle<Node3D> root;
        Node3D* entities = nullptr;
        Handle<AreaView> view;
        Handle<Portals> portals;
        Handle<EffectClock> effects;
        Handle<Growth> growth;
    };
    Place _make_place();
    void _build_view();
    GroundStart _floor_at_hand();
    void _take_awaited_floor();
    void _keep_floor();
    void _relieve(double seconds);
    void _reseat_bodies(const CellRect& changed);
    CellSet _covered() const;

    ClientMain& _client;
    std::unique_ptr<Node3D> _unseen;  // until it is shown
    Handle<Node3D> _world;
    Camera* _camera;
    Place _place;
    bool _stands = false;        // it is seen
    bool _awaits_floor = false;  // which is being made ready
    bool _keeps_floor = true;    // of the first area, for the next time that the game starts
    std::int64_t _began_ms = 0;
    Handle<Node3D> _left;  // the last place, which is seen until then
    std::unique_ptr<Relief> _relief;
    Lifetime _life;
};
