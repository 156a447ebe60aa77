// One of everything that the first area is likely to hold, made and drawn out of sight, a piece in each frame: else
// its first sight would cost frames of the game.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/signal.h"
#include "rules/things/complex_item.h"
#include "rules/world/area_grid.h"
#include "scene/view.h"

class AreaView;
class EntityNode;
struct EntityLook;

class MaterialWarmup final : public Node {
public:
    // Whose own body it is that comes along.
    struct Player {
        std::string seed;
        std::string display_name;
        Appearance appearance;
    };
    explicit MaterialWarmup(Player player);
    ~MaterialWarmup() override;

    Signal<double> finished;  // after so many milliseconds
    bool done() const { return _done; }

    // The player's body is kept, and with it all that it is made of, until it isn't needed any more.
    const EntityNode* body() const { return _kept.get(); }
    void release_body();

    static std::shared_ptr<AreaGrid> warm_grid();  // every ground, and a volcano

protected:
    void on_enter() override;
    void on_step(double seconds) override;

private:
    void _show_world();
    void _show_floor();
    void _show_landforms();
    void _show_hour();
    void _show_finds();
    void _show_scenery();
    void _show_thinned();
    void _show_fire();
    void _show_ball();
    void _show_spells();
    void _show_own_body();
    void _show_another();
    static const std::array<void (MaterialWarmup::*)(), 12> STAGES;

    EntityLook _look_of(const std::string& id) const;
    EntityNode& _add_body(const std::string& id, const glm::vec3& at);
    bool _was_drawn();
    void _finish();

    const Player _player;
    std::int64_t _began_us = 0;
    std::size_t _stage = 0;
    int _settles = 3;  // pictures that have all of it
    int _pictures = 0;
    bool _done = false;

    std::shared_ptr<AreaGrid> _grid;
    Handle<View> _view;
    Handle<AreaView> _area;
    std::vector<std::function<bool()>> _bodies;  // that are on their way, and whether each is ready
    Handle<EntityNode> _own;
    std::unique_ptr<EntityNode> _kept;
    std::shared_ptr<Texture> _sky;  // the first that the player will see, which may come from afar
};
