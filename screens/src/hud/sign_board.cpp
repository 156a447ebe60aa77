#include "screens/hud/sign_board.h"

#include <algorithm>

#include "client/theme/tev_ui.h"
#include "screens/hud/sign_spell_card.h"

using namespace TevUI;

namespace {

constexpr glm::vec2 SIGN_CARD_SIZE{360, 180};
constexpr float SIGN_TITLE_PX = 24, SIGN_TEXT_PX = 14, BODY_WIDTH = 310;
constexpr float MOST_SHARE = 0.58f, MOST_SHARE_UPRIGHT = 0.96f;  // of the screen's width
constexpr Colour SIGN_BOARD = rgb(0xd9b27c), SIGN_FRAME = rgb(0x6b4423);

void paint_nails(Pen& pen) {
    constexpr float NAIL = 2.5f, INSET = 16;
    const glm::vec2& size = pen.size();
    for (const float x : {INSET, size.x - INSET})
        for (const float y : {INSET, size.y - INSET}) pen.disc({x, y}, NAIL, SIGN_FRAME);
}

}  // namespace

SignBoard::SignBoard()
    : Panel([] {
          BoxStyle board = TevUI::box(SIGN_BOARD, SIGN_FRAME, 7, 4, {18, 12});
          board.margins_in_border = true;
          return board;
      }()),
      _title([this]() -> Label& {
          Column& rows = make<Column>(6);
          rows.set_packed(Align::CENTRE);
          return rows.make<Label>("", label_settings(pixel_font(), SIGN_TITLE_PX, INK));
      }()),
      _short(_title.above()->make<Label>("", label_settings(pixel_font(), SIGN_TEXT_PX, SIGN_FRAME))),
      _body(_title.above()->make<Label>("", label_settings(nullptr, SIGN_TEXT_PX, INK))),
      _spells(_title.above()->make<Centre>()) {
    set_name("ArenaSign");
    set_least_size(SIGN_CARD_SIZE);
    for (Label* const line : {&_title, &_short, &_body}) line->set_text_align(TextAlign::CENTRE);
    _body.set_wraps();
    _body.set_least_size({BODY_WIDTH, 0});
    set_drawing(paint_nails);
    set_pivot({0.5f, 0});
    set_deaf(true);
    set_visible(false);
}

void SignBoard::show_sign(const SignWords& words, double seconds) {
    const bool pictures = SignSpellCard::knows(words.spell);
    _title.set_text(words.title);
    _short.set_text(words.short_line);
    _body.set_text(words.text);
    _title.set_visible(!pictures);
    _body.set_visible(!pictures);
    // The beginning of the text needn't stand over it.
    _short.set_visible(!pictures && !words.short_line.empty() && words.short_line != words.text &&
                       !words.short_line.ends_with("…"));

    const std::string name = "Spell-" + words.spell;
    if (pictures && !_spells.child(name)) _spells.add(SignSpellCard::build(words.spell, INK));
    for (const auto& row : _spells.children()) row->set_visible(row->name() == name);
    _spells.set_visible(pictures);
    const glm::vec2& view = above()->size();
    const float room = view.x * (view.y > view.x ? MOST_SHARE_UPRIGHT : MOST_SHARE);
    set_scale(std::min(1.0f, room / least_width()));
    set_visible(true);
    tween("hide")->wait(seconds).then().call([this] { set_visible(false); });
}

void SignBoard::hide_sign() {
    tween("hide")->stop();
    set_visible(false);
}
