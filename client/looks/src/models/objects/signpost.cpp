/*
 * Builds a wooden board on a post and writes a title and a small line on it. The constructor makes
 * both lines empty, and set_words() fills them, with the size of their pixels fitted to the board.
 * Words and wood are children of one node, so SCALE enlarges them together and the measures here
 * are those before it.
 */
#include "signpost.h"

#include "client/models/mesh_kit.h"
#include "client/theme/tev_ui.h"
#include "client/world_look.h"
#include "objects.h"
#include "text/world_text.h"

namespace {

constexpr float SCALE = 1.5f;
// The board's face is at 0.02 + 0.025 = 0.045, so the words clear it by 0.001.
constexpr float BOARD_Y = 0.98f, BOARD_FRONT = 0.046f;  // the words lie just before the board
constexpr float WORDS_WIDE = 0.84f;
constexpr float TITLE_PIXEL = 0.0075f, SMALL_PIXEL = 0.005f;
constexpr Colour WOOD = TevUI::rgb(0x7a5534), DARK = TevUI::rgb(0x4e3420), BOARD = TevUI::rgb(0xc79a5f);
constexpr Colour CAP = TevUI::rgb(0xf0b429);

WorldText& add_line(Node3D& to, float y, float size, const Colour& colour, float pixel) {
    TextStyle style;
    style.font = TevUI::pixel_font();
    style.size = size;
    style.colour = colour;
    WorldText& line = to.make<WorldText>(
        "", style, SignLook{.pixel = pixel, .facing = Facing::AS_PLACED, .priority = WorldLook::BEFORE_THE_HOUR});
    line.set_position({0, y, BOARD_FRONT});
    return line;
}

void write(WorldText& line, const std::string& words, float full) {
    SignLook look = line.look();
    // Worked out from the full size each time, so short words after long ones are large again.
    look.pixel = Signpost::fitted_pixel(line.style().width(words), full);
    line.set_look(look);
    line.set_text(words);
}

}  // namespace

const Objects::Pieces& Objects::signpost() {
    static const Pieces pieces = [] {
        MeshBuilder on;
        MeshKit::box(on, {0, 0.62f, -0.04f}, {0.13f, 1.24f, 0.13f}, WOOD);
        MeshKit::box(on, {0, 0.03f, -0.04f}, {0.24f, 0.06f, 0.24f}, DARK);
        MeshKit::box(on, {0, BOARD_Y, 0.02f}, {0.96f, 0.44f, 0.05f}, BOARD);
        for (const float up : {0.235f, -0.235f})
            MeshKit::box(on, {0, BOARD_Y + up, 0.02f}, {1.04f, 0.05f, 0.07f}, DARK);
        for (const float side : {-0.5f, 0.5f}) MeshKit::box(on, {side, BOARD_Y, 0.02f}, {0.05f, 0.52f, 0.07f}, DARK);
        MeshKit::box(on, {0, 1.27f, -0.04f}, {0.17f, 0.06f, 0.17f}, DARK);
        MeshKit::box(on, {0, 1.33f, -0.04f}, {0.1f, 0.08f, 0.1f}, CAP);
        return Pieces{{"Post", MeshKit::finish(on), matt()}};
    }();
    return pieces;
}

Signpost::Signpost()
    : Node3D("Signpost"),
      _title(add_line(*this, BOARD_Y, 30, TevUI::INK, TITLE_PIXEL)),
      _small(add_line(*this, 0.83f, 16, DARK, SMALL_PIXEL)) {
    set_scale(SCALE);
    Objects::add(Objects::signpost(), *this);
}

// At 0.0075 a title of up to 112 pixels keeps its full size; one of 168 gets 0.84 / 168 = 0.005.
// An empty line has no width and takes the first branch, so nothing is divided by zero.
float Signpost::fitted_pixel(float width, float full) { return width * full <= WORDS_WIDE ? full : WORDS_WIDE / width; }

void Signpost::set_words(const std::string& title, const std::string& small) {
    write(_title, title, TITLE_PIXEL);
    write(_small, small, SMALL_PIXEL);
}
