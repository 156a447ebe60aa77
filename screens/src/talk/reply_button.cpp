/*
 * Builds the button for one reply in one of three forms: a centred cell, a list row with wrapped
 * words, or a thin row with a single line. The full words are kept apart from the label, so they
 * can be cut to the row again whenever its size changes. style has to run before fit, which
 * measures with the label's font.
 */
#include "reply_button.h"

#include "client/models/models.h"
#include "client/theme/tev_ui.h"
#include "rules/things/kinds.h"
#include "screens/elements/model_picture.h"
#include "screens/talk/dialogue_layout.h"

using namespace TevUI;

namespace {

constexpr int REPLY_STILL_PX = 64;
constexpr float LIST_PAD_Y = 3;

bool shows_picture(const DialogueReply& reply, ReplyButton::Form form) {
    return form != ReplyButton::CELL && Models::has(Kinds::row(reply.kind).model);
}

}  // namespace

ReplyButton::ReplyButton(const DialogueReply& reply, Form form)
    : _text(reply.text),
      _form(form),
      _parts(make<Row>(DialogueLayout::LIST_STILL_GAP)),
      _words(_parts.make<Label>(reply.text)) {
    constexpr float SMALLEST = 10;
    set_focusable(false);
    // Lets the list behind a row notice the pointer too, so it can be dragged from there.
    if (form != CELL) set_pointer(Pointer::PASSES);
    if (shows_picture(reply, form)) {
        const KindRow& kind = Kinds::row(reply.kind);
        const Colour colour = Colour::from_hex(kind.colour).value_or(Colour());
        // The words are already in the row by now, so the picture is put in at the front.
        _picture = &_parts.add_at(0, std::make_unique<ModelPicture>(kind.model, colour, REPLY_STILL_PX));
    }
    _words.set_stretch(1);
    _words.set_text_align(form == CELL ? TextAlign::CENTRE : TextAlign::LEFT, Align::CENTRE);
    // A thin row cuts its one line with an ellipsis; the other forms wrap and may shrink their
    // font down to 10.
    _words.set_wraps(form != THIN_ROW);
    _words.set_ellipsis(form == THIN_ROW);
    if (form != THIN_ROW) _words.set_smallest(SMALLEST);
}

void ReplyButton::set_words(const std::string& words) {
    _text = words;
    _words.set_text(words);
}

void ReplyButton::style(const Colour& border, float font_size) {
    using namespace DialogueLayout;
    const Sides margins = _form == CELL ? Sides(8, 2) : Sides(LIST_PAD_X, LIST_PAD_Y);
    style_button(*this, TevUI::box(PLUM, border, BOX_BORDER, _form == THIN_ROW ? 8 : 10, margins), pixel_font(),
                 font_size, PANEL_TEXT);
    _words.set_style(label_settings(pixel_font(), font_size, PANEL_TEXT));
}

void ReplyButton::fit(const glm::vec2& row) {
    using namespace DialogueLayout;
    // In a thin row the picture's width follows the row's height: 34 high gives 34 - 2 * 3 = 28.
    if (_picture) _picture->set_least_size({_form == ROW ? LIST_STILL_W : row.y - 2 * LIST_PAD_Y, 0});
    if (_form != ROW) return;
    const float room = row.x - 2 * LIST_PAD_X - (_picture ? LIST_STILL_W + LIST_STILL_GAP : 0);
    // Starts from the full words each time, so a wider row brings back what a narrow one cut off.
    _words.set_text(fit_lines(_text, _words.style(), room));
}
