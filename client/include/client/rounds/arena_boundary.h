// The curtain of flames around an arena: low and slow while it is open, high in a fight, and sinking while it is
// closed.
#pragma once

#include <memory>

#include "client/ground/area_overlay.h"
#include "client/rounds/arena_rules.h"
#include "scene/visual.h"
#include "text/world_text.h"

class SceneDrawer;
class ShaderMaterial;

class ArenaBoundary final : public Node3D, public AreaOverlay {
public:
    ArenaBoundary(const Region& region, std::shared_ptr<const AreaGrid> grid);
    static void warm_up(SceneDrawer& drawer);

    void show_state(const ArenaRules::Held& held);
    ArenaRules::Boundary look() const { return _look; }

    float rise() const { return _value("rise"); }
    float strength() const { return _value("strength"); }
    std::string sign_text() const { return _sign.visible() ? _sign.text() : ""; }

    void hold(float rise, float strength, float glow = 1);  // still, for a picture

    static std::shared_ptr<Mesh> ribbon(const CellRect& rect, float height, float band = 0.8f);
    static float over_rise(float share_left);

    void reseat(const CellRect& changed) override;

private:
    float _value(const char* name) const;
    void _stand();
    void _set(float rise, float strength, float glow, float pace);
    void _glow_low();
    void _flare();
    void _sink();
    void _count_down();

    const CellRect _rect;
    const std::shared_ptr<const AreaGrid> _grid;
    const std::shared_ptr<ShaderMaterial> _flames;
    WorldText& _sign;
    ArenaRules::Held _held;
    ArenaRules::Boundary _look = ArenaRules::Boundary::EMBER;
    bool _was_up = false;
    int _shown_seconds = -1;
    std::shared_ptr<Timer> _countdown;
};
