/*
 * Sets up a comparison of bodies in one village, with a row for each outline width and a column
 * for each option. wanted() picks the area, and build() then walks the rows, puts up a sign at the
 * head of each and adds the bodies as children of the script's own node. Heights come from the
 * caller through standing_y, so the corner follows whatever ground it stands on.
 */
#include "client/stage/lookdev_corner.h"

#include "client/rigged/rigged_person.h"
#include "core/text.h"
#include "text/world_text.h"

namespace {

constexpr std::string_view VILLAGE = "village-of-tev";

constexpr struct {
    const char* sign;
    float width;
} ROWS[] = {{"no outline", 0}, {"thin line", Lookdev::THIN_GROW}, {"medium line", Lookdev::MEDIUM_GROW}};

constexpr const char* PAIRS[][2] = {{"scarlet", "navy"},   {"marigold", "rust"},   {"teal", "denim"},
                                    {"leaf", "charcoal"},  {"sky", "plum"},        {"rose", "forest"},
                                    {"sunflower", "moss"}, {"cornflower", "brown"}};

void add_sign(Node3D& to, const char* words, const glm::vec3& at) {
    TextStyle style;
    style.size = 40;
    style.outline = 8;
    style.colour = {1, 0.92f, 0.7f};
    SignLook look;
    look.pixel = 0.005f;
    look.over_all = true;
    to.make<WorldText>(words, style, look).set_position(at + glm::vec3(0, 1.2f, 0));
}

}  // namespace

bool LookdevCornerScript::wanted(std::string_view area_slug) { return Lookdev::active() && area_slug == VILLAGE; }

void LookdevCornerScript::build(const StandingY& standing_y, const std::vector<Lookdev::Option>& options) {
    const auto place_of = [&standing_y](const Cell& cell) { return glm::vec3(cell.x, standing_y(cell), cell.y); };
    for (int row = 0; row < static_cast<int>(std::size(ROWS)); ++row) {
        const Cell first = ORIGIN + Step{0, ROW_STEP * row};
        add_sign(*this, ROWS[row].sign, place_of(first + Step{-3, 0}));
        for (int i = 0; i < static_cast<int>(options.size()); ++i) {
            const Lookdev::Option& option = options[static_cast<std::size_t>(i)];
            auto set = BodySets::get(option.slug);
            // An option without a body set leaves a gap: the cell is worked out from i, so the
            // others keep their columns.
            if (!set) continue;
            EntityLook look;
            look.id = Text::format("lookdev-%s-%d", option.slug, row);
            look.seed = option.slug;
            look.display_name = option.letter;
            look.show_health_bar = false;
            // Chosen by column, so an option wears the same pair in all rows and only the line
            // differs. With eight pairs, option 8 is back at scarlet and navy.
            const auto& [shirt, pants] = PAIRS[static_cast<std::size_t>(i) % std::size(PAIRS)];
            if (option.mask) look.appearance.read(Value::object({{"shirt", shirt}, {"pants", pants}}));
            auto& body = make<RiggedPerson>(look, std::move(set), 1.0f, option.holds);
            const Cell cell = first + Step{i, 0};
            body.snap_to_cell(cell, standing_y(cell));
            body.look_toward(0);
            // Width 0 is the row without a line, which skips the call.
            if (ROWS[row].width > 0) body.model().set_outlined(true, ROWS[row].width, Lookdev::INK);
        }
    }
}
