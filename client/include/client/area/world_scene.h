// The 3D world around the player: what lasts from area to area, and the view of the present one.
#pragma once

#include <memory>

#include "client/area/portals.h"
#include "client/ground/area_view.h"
#include "scene/camera.h"
#include "scene/view.h"

class ClientMain;

// It is whole from the beginning, and can be driven without ever being seen.
class WorldScene {
public:
    explicit WorldScene(ClientMain& client);
    ~WorldScene();

    void show_in(View& view);  // once; it goes with the client

    Node3D& world() const { return *_world; }             // parent of all that follows
    Node3D& entities_root() const { return *_entities; }  // every body and thing, and what flies about
    Camera& camera() const { return *_camera; }
    AreaView* view() const { return _view.get(); }  // of the present area
    Portals* portals() const { return _portals.get(); }

    bool hurt_shows_here() const;  // whether bodies have health bars

    bool names_shown() const { return _names_shown; }
    void show_names(bool on);

    void rebuild();  // draws the area that has just been applied

private:
    void _build_view();
    void _resnap_bodies();
    void _reseat_bodies(const CellRect& changed);

    ClientMain& _client;
    std::unique_ptr<Node3D> _unseen;  // until it is shown
    Handle<Node3D> _world;
    Node3D* _entities;
    Camera* _camera;
    Handle<AreaView> _view;
    Handle<Portals> _portals;
    bool _names_shown = true;
    Lifetime _life;
};
