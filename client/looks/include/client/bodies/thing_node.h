// The node of what neither walks nor breathes: furniture, trees, chests, towers, rafts.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "client/bodies/entity_node.h"
#include "client/models/outline_3d.h"
#include "client/models/tower_looks.h"

class HealthBar;

struct ThingRemains {
    std::unique_ptr<Node3D> model;
    glm::vec3 place{0};  // where it stood
    float yaw = 0;
};

// It stands where it is told at once, and does nothing in a frame unless something happens to it.
class ThingNode final : public EntityNode, public Shoots {
public:
    // Draws a ripple on the water: where, how large, and whether it is the last.
    using Ring = std::function<void(const glm::vec3& surface, float size, bool last)>;

    explicit ThingNode(const EntityLook& look);

    void set_target_cell(const Cell& cell, float y = 0, int slot = 0) override;
    void snap_to_cell(const Cell& cell, float y = 0, int slot = 0) override { set_target_cell(cell, y, slot); }
    void set_health(int hp, int hp_max) override;
    void set_outlined(bool on) override;
    void flash() override;
    float body_top() const override { return model_height(); }
    float room_above() const override;
    glm::vec2 body_half() const override;
    void die() override;
    glm::vec3 bolt_origin() const override;

    // Frees it, and leaves what it looked like, for an end that others show.
    static ThingRemains remains_of(ThingNode& thing);

    void appear();  // as it comes into being: a rug unrolls
    void set_open(bool on);
    bool set_words(const std::string& title, const std::string& small);  // false when it has no board for them
    void set_label(const std::string& text);
    void set_colour(const std::string& hex);

    // `sink_in` are the seconds until it goes under by itself; below 0 they aren't told.
    void set_afloat(Ring ring, double sink_in = -1);
    bool afloat() const { return _floating.on; }
    void sink();
    bool sinking() const { return _floating.sinking >= 0; }
    float deck_y() const;  // of the top that bodies stand on

    float model_height() const;
    std::vector<Cell> cells() const;  // that it covers

protected:
    void on_step(double seconds) override;

private:
    void _add_shadow();
    void _add_light();
    void _leave_ground();  // so that neither its shadow nor its light lies there any more
    void _add_bar();
    void _end_flash();
    void _crumble();
    void _step_death(double seconds);
    void _step_afloat(double seconds);
    void _send_ring(bool last);

    struct Floating {
        bool on = false;
        double seconds = 0;
        double sink_in = -1;
        double sinking = -1;  // for so many seconds; below 0: it doesn't
        double phase = 0;
        double next_ring = 0;
        int rings = 0;
        float rest_y = 0;  // of the model
        Ring ring;
    };

    EntityLook _look;
    std::optional<TowerLook> _tower;
    Node3D* _model;
    Node3D *_shadow = nullptr, *_light = nullptr;
    HealthBar* _bar = nullptr;
    Outline3D::Shells _outline;
    glm::vec3 _target{0};
    std::int64_t _flash_until_ms = 0;
    double _dying = -1;  // for so many seconds; below 0: it stands
    bool _is_ending = false;
    Floating _floating;
};
