#include "client/spells/nature_mark.h"

#include <map>

#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "scene/sign.h"
#include "text/world_text.h"

namespace {

constexpr std::string_view MARK = "NatureMark";
constexpr float TALL = 1.15f;  // of a line of the name
constexpr float GAP = 6;       // in its pixels

}  // namespace

std::shared_ptr<Texture> NatureMark::icon(std::string_view nature) {
    static std::map<std::string, std::shared_ptr<Texture>, std::less<>> icons;
    if (!Spells::on_circle(nature)) return nullptr;
    const auto known = icons.find(nature);
    if (known != icons.end()) return known->second;
    return icons[std::string(nature)] = Texture::load("ui/signs/nature-" + std::string(nature) + ".png");
}

std::string NatureMark::nature_for(std::string_view kind) {
    const KindRow& row = Kinds::row(kind);
    const bool is_wild =
        row.family == Family::CREATURE && kind != "player" && kind != "creature" && row.dialogue.empty();
    return is_wild && Spells::on_circle(row.nature) ? row.nature : "";
}

void NatureMark::attach(WorldText& name, std::string_view nature) {
    if (auto* const old = name.child(MARK)) old->free_now();
    const std::shared_ptr<Texture> picture = icon(nature);
    if (!picture || name.text().empty()) return;
    const TextStyle& style = name.style();
    SignLook look = name.look();
    const float tall = style.line_height() * TALL * look.pixel,
                own = tall / static_cast<float>(std::max(picture->height(), 1));
    const float away = (style.width(name.text()) / 2 + style.outline / 2 + GAP) * look.pixel + tall / 2;
    look.offset = {-away / own, look.offset.y * look.pixel / own};
    look.pixel = own;
    WorldPicture& mark = name.make<WorldPicture>(picture, look);
    mark.set_name(std::string(MARK));
    mark.layers = name.layers;
    mark.tint.a = name.tint.a;
}
