// Pictures, colours and the 3D world in a box of the screen.
#pragma once

#include "scene/material.h"
#include "scene/view.h"
#include "ui/control.h"

class Image : public Control {
public:
    // With its own proportions, in the middle: as large as the box allows, or over all of it, where what stands over is
    // cut off.
    enum class Fit : unsigned char { WHOLE, COVER };

    explicit Image(std::shared_ptr<Texture> texture = nullptr, Fit fit = Fit::WHOLE);
    void set_texture(std::shared_ptr<Texture> texture);
    const std::shared_ptr<Texture>& texture() const { return _texture; }
    void set_shader(std::shared_ptr<ShaderMaterial> material);  // paints it, whole: see `shown`

protected:
    void paint(Pen& pen) override;

private:
    std::shared_ptr<Texture> _texture;
    std::shared_ptr<ShaderMaterial> _material;
    const Fit _fit;
};

// From one colour to the next, evenly.
class Gradient : public Control {
public:
    explicit Gradient(std::vector<ColourStop> stops, bool upright = true);

protected:
    void paint(Pen& pen) override;

private:
    const std::vector<ColourStop> _stops;
    const bool _upright;
};

// Painted by a flat shader of our own, in the control's pixels.
class ShaderBox : public Control {
public:
    explicit ShaderBox(std::shared_ptr<ShaderMaterial> material, std::shared_ptr<Texture> texture = nullptr);
    const std::shared_ptr<ShaderMaterial>& material() const { return _material; }

protected:
    void paint(Pen& pen) override;

private:
    std::shared_ptr<ShaderMaterial> _material;
    std::shared_ptr<Texture> _texture;
};

// A live look into a 3D world of its own, as sharp as the screen.
class LiveView : public Control {
public:
    explicit LiveView(std::string name = {});
    View& view() { return *_view; }
    void set_finest(float pixels) { _finest = pixels; }         // of the device, for each logical one
    void set_shader(std::shared_ptr<ShaderMaterial> material);  // paints it: see `shown`

protected:
    void paint(Pen& pen) override;
    void on_resize() override;

private:
    void _fit(float scale);

    View* _view;
    std::shared_ptr<ShaderMaterial> _material;
    float _finest = 3;
};
