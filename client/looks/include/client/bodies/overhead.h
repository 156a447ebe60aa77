// What floats over a person's head: the name with its caption, the mitten of the game of tag, and the health.
#pragma once

#include "client/bodies/health_bar.h"
#include "text/world_text.h"

class Overhead final : public Node3D {
public:
    Overhead(const std::string& name, const Colour& colour, float size);

    void set_height(float height);  // of the name, over the feet
    float height() const { return _height; }
    void lower(float by);  // for as long as the body is in the water
    float top() const;     // of all that is shown, over the feet

    void stand_out();  // over bodies with bones: larger, and also over what stands before it
    void rename(const std::string& name);
    void set_nature(const std::string& nature);  // beside the name
    void set_caption(bool on, const std::string& word);
    void set_tag(const std::string& tag);
    void set_health(int hp, int hp_max);
    void hide_health();
    void set_fade(float fade);

private:
    void _set_letters(float size, float outline);  // in pixels of the sign

    static constexpr float CAPTION = 0.62f;  // as large as the name

    const float _size;
    float _height = 0, _fade = 0;
    WorldText& _name;
    WorldText* _caption = nullptr;
    MeshNode* _mitten = nullptr;
    HealthBar* _health = nullptr;
    std::string _tag, _nature;
};
