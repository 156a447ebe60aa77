// The sky as a ground for screens: the painted one that the player has chosen, seen from above, else a starry night.
#pragma once

#include <string_view>

#include "scene/material.h"
#include "ui/control.h"

class SkyGround final : public Control {
public:
    explicit SkyGround(std::string_view look);

protected:
    void on_enter() override;
    void paint(Pen& pen) override;

private:
    const std::string _look;
    const std::shared_ptr<ShaderMaterial> _painted;  // none: the night
    std::shared_ptr<Texture> _night, _stars;
};
