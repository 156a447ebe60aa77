// The finer things of the hour's sky: far stars, which trade their brightness with the nearer ones, planets, and
// shooting stars.
#pragma once

#include <optional>
#include <vector>

#include "client/sky/glides.h"
#include "client/sky/sky_quad.h"
#include "client/sky/sky_state.h"
#include "core/random.h"
#include "rules/sky/sky_extras.h"

class FinerSky {
public:
    static constexpr float STARS_TILE_PX = 620, STARS_OPACITY = 0.55f;  // of the backdrop's own

    // `near` are the backdrop's own stars.
    FinerSky(const Value& hour_table, SkyQuad& near);

    void still();  // nothing of it shows
    // `width` is the view's, as a share of that for which all sizes are told.
    void apply(const SkyState& state, const glm::vec2& view, float width, Glides& glides, double glide, double fade);
    bool step(double seconds);  // whether anything moved by itself
    void draw(Pen& pen) const;

    void shoot(const glm::vec2& view, float width);
    // Holds a shooting star on its way, always the same for the same number. Its head's place.
    glm::vec2 pose_shooting(float share, std::uint64_t which, const glm::vec2& view, float width);

    struct FarStars {
        double tile_px = 380, opacity = 0.21, drift_ratio = 0.45;
        glm::vec2 offset{0};  // in tiles
    };
    struct Planet {
        SkyExtras::Planet way;
        glm::vec3 colour{1};
        SkyQuad dot;
    };

    struct Between {
        double low = 0, high = 0;
    };

    std::optional<FarStars> far;
    SkyQuad far_stars;
    std::vector<Planet> planets;
    SkyQuad shooting;
    double next_shot = -1;

private:
    void _apply_planets(const SkyState& state, const glm::vec2& view, float width, Glides& glides, double glide,
                        double fade);
    glm::vec2 _lay_flight(const glm::vec2& view, float width);  // where its head sets out
    void _fly(float share);

    SkyQuad& _near;
    bool _shown = false;
    float _far_fraction = 0;
    double _planets_above = 0.6, _planet_px = 6, _planet_opacity = 0.75;

    bool _twinkles = false;
    double _period = 9, _depth = 0.3;
    double _twinkled = 0;  // seconds

    bool _shoots = false;
    SkyExtras::ShootingStars _rules;
    struct Flights {
        Between band, angle_deg;
        double travel_px = 230, length_px = 90, sec = 0.4, opacity = 0.75;
    } _flights;
    glm::vec2 _head{0}, _path{0};
    double _flown = -1;  // seconds; below 0: none flies
    Random _random = Random::from_entropy();
};

// Lays a tiled quad for a drift in tiles, and gives its last fraction anew: the pictures go left without a leap.
float drift_tiles(SkyQuad& quad, Glides& glides, double tile, double drift, float last, const glm::vec2& offset,
                  const glm::vec2& view, double glide);
