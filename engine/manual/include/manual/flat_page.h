// What the pages of the 2D screen share: a sheet over the whole screen, and a few looks.
#pragma once

#include "manual/page.h"
#include "ui/button.h"
#include "ui/images.h"
#include "ui/label.h"
#include "ui/layouts.h"
#include "ui/screen.h"

class FlatPage : public GalleryPage {
public:
    using GalleryPage::GalleryPage;

    static const Colour INK, INK_SOFT, LIGHT, GOLD, PLUM, CREAM;

    static const Font::Ptr& pixel_font();
    static const Font::Ptr& tiny_font();
    static BoxStyle card(const Colour& ground, const Colour& border);
    static std::unique_ptr<Button> button(const std::string& text);

protected:
    Panel& middle();        // the screen's width, with a margin
    bool is_still() const;  // nobody plays with it: it shows itself in use
    const glm::vec2& screen_size() const { return Screen::of(scene())->size(); }

private:
    Panel* _middle = nullptr;
};
