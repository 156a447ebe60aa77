/*
 * Shows a sign's words, or a row of pictures if the sign names a known spell. show_sign fills the
 * board and sets the reading time; on_step fades the board in while it is being read and thins it
 * once that time is spent, or while the reader looks away or aims. A sign with words hides itself
 * after the given seconds, one with pictures stays until hide_sign is called.
 */
#include "screens/hud/sign_board.h"

#include <algorithm>
#include <limits>

#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/hud/sign_spell_card.h"

using namespace TevUI;

namespace {

constexpr glm::vec2 SIGN_CARD_SIZE{360, 180};
constexpr float SIGN_TITLE_PX = 24, SIGN_TEXT_PX = 14, BODY_WIDTH = 310;
constexpr float MOST_SHARE = 0.58f, MOST_SHARE_UPRIGHT = 0.96f;  // of the screen's width
constexpr float THIN = 0.2f;
constexpr Colour SIGN_BOARD = rgb(0xd9b27c), SIGN_FRAME = rgb(0x6b4423);

BoxStyle board_look() {
    BoxStyle look = TevUI::box(SIGN_BOARD, SIGN_FRAME, 7, 4, {18, 12});
    look.margins_in_border = true;
    return look;
}

void paint_nails(Pen& pen) {
    constexpr float NAIL = 2.5f, INSET = 16;
    const glm::vec2& size = pen.size();
    for (const float x : {INSET, size.x - INSET})
        for (const float y : {INSET, size.y - INSET}) pen.disc({x, y}, NAIL, SIGN_FRAME);
}

}  // namespace

SignBoard::SignBoard()
    : Panel(board_look()),
      _rows(make<Column>(6)),
      _title(_rows.make<Label>("", label_settings(pixel_font(), SIGN_TITLE_PX, INK))),
      _short(_rows.make<Label>("", label_settings(pixel_font(), SIGN_TEXT_PX, SIGN_FRAME))),
      _body(_rows.make<Label>("", label_settings(nullptr, SIGN_TEXT_PX, INK))),
      _spells(_rows.make<Centre>()) {
    set_name("ArenaSign");
    set_least_size(SIGN_CARD_SIZE);
    _rows.set_packed(Align::CENTRE);
    for (Label* const line : {&_title, &_short, &_body}) line->set_text_align(TextAlign::CENTRE);
    _body.set_wraps();
    _body.set_least_size({BODY_WIDTH, 0});
    set_drawing(paint_nails);
    // show_sign scales the board about the middle of its top edge, which therefore stays in place
    // when the board shrinks.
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
    // Each spell's row is built once and then only shown or hidden. The name has to match the one
    // SignSpellCard::build gives, or the row wouldn't be found and another would be added each
    // time.
    if (pictures && !_spells.child(name)) _spells.add(SignSpellCard::build(words.spell, INK));
    for (const auto& row : _spells.children()) row->set_visible(row->name() == name);
    _spells.set_visible(pictures);
    const glm::vec2& view = above()->size();
    const float room = view.x * (view.y > view.x ? MOST_SHARE_UPRIGHT : MOST_SHARE);
    // Needs a parent, whose width sets the room. In a view of 500 by 400 the room is 290, so a
    // board 360 wide is scaled to about 0.81.
    set_scale(std::min(1.0f, room / least_width()));
    set_visible(true);

    // Words are read once. Pictures are there to look at while somebody goes through the bag.
    constexpr double LEAST_SEC = 4, WORD_SEC = 0.3;
    // Ten words would take 3 seconds and are given 4; twenty get 6. An infinite time never runs
    // down, so pictures don't thin for having been read.
    _to_read = pictures ? std::numeric_limits<double>::infinity()
                        : std::max(LEAST_SEC, WORD_SEC * static_cast<double>(Text::split(words.text, " ").size()));
    if (pictures)
        tween("hide")->stop();
    else
        tween("hide")->wait(seconds).then().call([this] { hide_sign(); });
    // Begins thin, and on_step brings it up from there.
    set_opacity(THIN);
    set_stepping(true);
}

// The longer time wins: with 3 seconds left, a call with 1 changes nothing.
void SignBoard::look_away(double seconds) { _away = std::max(_away, seconds); }

void SignBoard::on_step(double seconds) {
    constexpr double FADE_SEC = 0.2;
    if (!shown()) return;  // whoever arrives beside it hasn't seen it yet
    // May run far below zero, which does no harm to look_away: its maximum then takes the new
    // seconds whole.
    _away -= seconds;
    const bool is_read = _away <= 0 && _to_read > 0 && !_aims;
    if (is_read) _to_read -= seconds;
    // The whole way between THIN and 1 takes FADE_SEC, so a step of 0.05 seconds moves the opacity
    // by 0.2.
    const auto change = static_cast<float>(seconds / FADE_SEC) * (1 - THIN);
    set_opacity(std::clamp(opacity() + (is_read ? change : -change), THIN, 1.0f));
}

void SignBoard::hide_sign() {
    tween("hide")->stop();
    set_stepping(false);
    set_visible(false);
}
