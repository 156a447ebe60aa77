// Drawn icons: as sharp at any size.
#pragma once

#include <memory>

#include "ui/control.h"

class XIcon : public Control {
public:
    static constexpr float MARGIN_RATIO = 0.32f;

    explicit XIcon(const Colour& colour = {}, float thickness = 2);

protected:
    void paint(Pen& pen) override;

private:
    Colour _colour;
    float _thickness;
};

// Apple's players look for a tray with an arrow, all others for three joined dots.
class ShareIcon : public Control {
public:
    explicit ShareIcon(const Colour& colour = {}, bool apple = false);

protected:
    void paint(Pen& pen) override;

private:
    Colour _colour;
    bool _apple;
};

namespace TevUI {

std::unique_ptr<XIcon> x_icon(const Colour& colour, float thickness = 2);  // fills what it stands in
std::unique_ptr<ShareIcon> share_icon(const Colour& colour, float size = 18);
std::unique_ptr<ShareIcon> share_icon(const Colour& colour, float size, bool apple);

}  // namespace TevUI
