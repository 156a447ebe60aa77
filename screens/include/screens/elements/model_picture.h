// Models in a box of the screen: things, creatures and elements, by what `Models::make` knows of them.
#pragma once

#include "client/stage/stage.h"
#include "ui/images.h"

// Where many are shown. The picture is square, and drawn with so many pixels: once for all who want as many.
class ModelPicture final : public Image {
public:
    ModelPicture(std::string model, const Colour& colour, int px = 96);

protected:
    void on_enter() override;

private:
    std::string _model;
    Colour _colour;
    int _px;
};

// A single one, which turns slowly.
class ItemPreview3D final : public LiveView {
public:
    static constexpr float ROTATE_DEG_PER_SEC = 40;

    ItemPreview3D(std::string_view model, const Colour& colour);

protected:
    void on_step(double seconds) override;
    void on_resize() override;

private:
    Stage _stage;
};
