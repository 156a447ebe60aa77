#include "render/graphics_card.h"

#include "core/page.h"

std::string graphics_card() {
    static const std::string name = Page::call("window", "graphicsCard").as_text();
    return name;
}
