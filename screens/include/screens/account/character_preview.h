// A player's character, to be turned and looked at closely; and the small figure that stands for one in lists.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "client/bodies/person_node.h"
#include "client/stage/stage.h"
#include "ui/button.h"
#include "ui/images.h"

class CharacterPreview3D final : public LiveView {
public:
    static constexpr glm::vec2 SIZE{208, 250};
    static constexpr float DISTANCE_DEFAULT = 3.92f, DISTANCE_MIN = 1.6f, DISTANCE_MAX = 4.5f;
    static constexpr float WHEEL_STEP = 1.12f;
    static constexpr float DRAG_RATE = 0.012f;  // radians for each pixel
    static constexpr float PITCH_LIMIT = 0.5f;

    explicit CharacterPreview3D(std::string seed, const Appearance& appearance = {});

    void set_appearance(const Appearance& appearance);
    void rebuild_body();  // as this device draws bodies by now

    struct ViewState {
        float yaw = 0, pitch = 0;
        float distance = DISTANCE_DEFAULT;
    };
    const ViewState& view_state() const { return _state; }

protected:
    void on_hear(ScreenEvent& event) override;
    void on_step(double seconds) override;

private:
    void _hear_finger(const ScreenEvent& event);
    void _turn_by(const glm::vec2& way);
    void _zoom_to(float distance);
    void _place();
    float _span() const;  // between the first two fingers

    Stage _stage;
    Node3D& _turntable;  // on the stage's own, which tilts it
    const std::string _seed;
    Appearance _appearance;
    Handle<PersonNode> _body;
    ViewState _state;
    std::vector<std::pair<int, glm::vec2>> _fingers;  // in the order in which they came
    bool _is_dragged = false;                         // by the pointer
    glm::vec2 _pointer_at{0};
};

class CharacterPreview final : public Button {
public:
    static constexpr glm::vec2 LEAST_SIZE{72, 88};

    explicit CharacterPreview(std::string seed);

    Signal<const std::string&> seed_picked;

    void set_seed(std::string seed);
    void set_selected(bool on);

protected:
    void paint(Pen& pen) override;

private:
    std::string _seed;
    bool _selected = false;
};
