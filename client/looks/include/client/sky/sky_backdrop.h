// What lies behind the 3D world: a still night, the sky of the hours, a painted one, or the dark around a room.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/sky/finer_sky.h"
#include "client/sky/glides.h"
#include "client/sky/sky_painted.h"
#include "client/sky/sky_quad.h"
#include "client/sky/sky_state.h"
#include "scene/view.h"
#include "ui/screen.h"

class SkyBackdrop final : public Layer {
public:
    explicit SkyBackdrop(const HourTable& table = SkyClock::table());

    static void use_as_background(Surroundings& around) { around.background = Surroundings::Background::LAYERS; }

    void apply_sky(const SkyState& state);  // kept for later in a room or under a painted sky
    void show_still_sky();
    // Of the still sky: in widths of the view, from its top left. None without a size.
    void place_moon(const glm::vec2& middle, float across);

    void set_room(std::string_view kind, double seconds = 0);  // none: out of doors; else the sky fades into its dark
    void set_painted(std::string_view id);                     // none: the night or the hours
    const std::string& painted() const { return _painted_id; }

    Colour air() const;  // its colour far away: what waters mirror

    FinerSky* finer() { return _finer ? &*_finer : nullptr; }
    glm::vec2 view_size() const { return size(); }
    float width_share() const;  // of the view for which all sizes are told

    // For whoever looks closely.
    const SkyQuad& gradient() const { return _gradient; }
    const SkyQuad& stars() const { return _stars; }
    const SkyQuad& warm() const { return _warm.disc; }
    const SkyQuad& warm_halo() const { return _warm.halo; }
    const SkyQuad& moon() const { return _cold.disc; }
    const SkyQuad& moon_halo() const { return _cold.halo; }
    const SkyQuad& comet() const { return _comet; }
    const SkyQuad& band() const { return _band; }
    const SkyQuad& room() const { return _room_gradient; }

protected:
    void paint(Pen& pen) override;
    void on_enter() override;
    void on_resize() override;
    void on_step(double seconds) override;

private:
    struct LampLook {
        double size_px = 200, halo_opacity = 0.22;
        glm::vec3 colour{1};
    };
    struct Lamp {
        SkyQuad disc, halo;
        LampLook look;
        bool up = false;
    };
    struct Covering {  // what an eclipse makes of a lamp: a dark disc, or a wide shine behind one
        double silhouette = 0, corona = 0;
    };

    void _paint_sky(Pen& pen);
    void _lay_out();
    void _place_cast(const SkyState& state, double glide, double fade);
    void _place_band(const SkyState& state, double glide, double fade);
    void _place_lamp(Lamp& lamp, const SkyState::Lamp& at, double glow, const Covering& covering, double glide,
                     double fade);
    void _place_wanderer(const SkyState& state, double glide, double fade);
    void _place_comet(const SkyState& state, double glide);
    double _rise_or_set(std::initializer_list<SkyQuad*> quads, bool& was_up, bool up, double glide);
    void _show_still_set();
    bool _draws_hours() const { return _room_kind.empty() && _painted_id.empty(); }
    glm::vec2 _on_screen(const Offset& at) const;

    void _load_picture();
    void _let_panorama_come();
    void _follow_camera();

    const HourTable& _table;
    Glides _glides;
    std::optional<SkyState> _state;  // none: the still sky

    SkyQuad _gradient, _band, _stars, _comet, _wanderer;
    Lamp _warm, _cold;
    std::optional<FinerSky> _finer;
    std::shared_ptr<ShaderMaterial> _gradient_paint;
    glm::vec3 _night_high{0}, _night_low{0};
    float _haze[4] = {0, 0, 0, 0};  // into which it fades, farther down
    bool _band_up = false, _wanderer_up = false, _comet_up = false;
    float _star_fraction = 0;
    struct Hiding {
        SkyQuad* quad;
        double left;
    };
    std::vector<Hiding> _hiding;  // those that set, once they are down

    std::string _room_kind;
    SkyQuad _room_gradient, _room_glow;
    float _sky_left = 0;  // of the sky, over which a room's dark comes

    std::string _painted_id;
    std::shared_ptr<ShaderMaterial> _painted;
    std::shared_ptr<Texture> _panorama;
    float _panorama_share = 1;  // of it that is seen over plain air
    glm::mat4 _seen_turn{0};
    SkyPainted::CornerRays _seen_rays;
};
