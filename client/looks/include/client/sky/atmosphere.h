// The look of the hour on the whole world: its light, the haze, fireflies, and the sky's lamps and stars.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "client/ground/area_view.h"
#include "client/sky/fireflies.h"
#include "client/sky/glides.h"
#include "client/sky/sky_backdrop.h"
#include "core/signal.h"
#include "rules/sky/sky_clock.h"
#include "scene/camera.h"
#include "scene/node_3d.h"

class Atmosphere final : public Node3D {
public:
    static constexpr double FADE_SEC = 1.5;
    static constexpr int GRADE_PRIORITY = -100;

    explicit Atmosphere(const HourTable& table = SkyClock::table());

    // All that shows it. A backdrop is not needed.
    void setup(View& view, Camera& camera, SkyBackdrop* backdrop);
    void warm_up(SceneDrawer& drawer);  // so that the first dusk costs nothing

    void set_clock(const Value& clock);  // the realm's; anything but an object for a realm without hours
    Value clock() const;                 // as the realm would tell it now; null when it hasn't
    void set_mood(std::string_view area_slug, bool indoor);
    // The fireflies go with the area's view.
    void set_place(const std::shared_ptr<const AreaGrid>& grid, std::string_view area_key, AreaView* parent);
    void set_enabled(bool on);  // off: it is always day
    bool enabled() const { return _enabled; }
    // Holds the lamps there, or lets them go.
    struct Pose {
        double warm = 0, cold = 0, elapsed = 0;
    };
    void pose(const std::optional<Pose>& lamps);

    void tick();
    std::string sky_source() const;  // "cycle", "day" or "none"
    bool fading() const;
    double elapsed_now() const;
    double cycle() const { return _cycle; }

    struct Last {
        SkyClock::Hour hour;  // before the area's own mood
        HourFrame look;       // with it
        bool grading = false;
    };
    std::optional<Last> last;                     // none before the first
    Signal<const HourFrame&, bool> look_changed;  // whether it colours the world, too

    MeshNode* grade() const { return _grade.get(); }

    // For what shines beside windows.
    static std::shared_ptr<PlainMaterial> halo_material(const Colour& colour);

protected:
    void on_enter() override;
    void on_step(double seconds) override;

private:
    void _update(bool snap);
    SkyClock::Hour _hour(bool plain, double elapsed) const;
    void _apply_grade(const HourFrame& look, bool grading, double seconds);
    void _apply_haze(const HourFrame& look, double seconds);
    void _apply_fireflies(const HourFrame& look, double seconds);
    void _apply_lights(const Last& now, double seconds);
    void _apply_backdrop(const Last& now, double elapsed, double glide, double fade);
    void _install_fireflies(const std::vector<glm::vec3>& spots, std::string_view area_key, AreaView& parent);
    void _show();

    const HourTable& _table;
    double _cycle;
    std::int64_t _epoch_ms;
    std::string _mode = "unknown";
    std::int64_t _clock_offset_ms = 0;  // from this device's clock to the server's
    bool _clock_changed = false;
    const double _step;

    bool _enabled = true;
    bool _indoor = false;
    bool _placed = false;
    const HourFrame* _zone = nullptr;
    std::optional<Pose> _pose;

    SkyClock::ShownLook _shown;
    std::int64_t _fade_end_ms = 0;
    Glides _glides;

    // As it is on the screen.
    float _tint[3] = {1, 1, 1}, _vignette = 0;
    float _haze[4] = {0, 0, 0, 0}, _haze_range[2] = {16, 70};
    float _strength = 0;  // of the fireflies
    float _lights = 0;    // on the ground
    bool _grade_ends = false;
    bool _fresh_flies = false;
    int _place_serial = 0;

    Handle<View> _view;
    Handle<MeshNode> _grade;
    std::shared_ptr<ShaderMaterial> _grade_paint;
    Handle<SkyBackdrop> _backdrop;
    const Fireflies::Look _fly_look;
    std::shared_ptr<ShaderMaterial> _fly_paint;
    Handle<MeshSwarm> _flies;
};
