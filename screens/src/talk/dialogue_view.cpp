/*
 * Shows what a speaker says, types it out, and reports the player's answer through signals.
 * show_line and show_end put the replies in place and hand the words to _say, which runs the
 * typewriter; _all_said ends it and brings out the answers. _is_typing, _is_ending and _may_leave
 * decide together what is visible and what a press does. _arrange fetches the places from
 * DialogueLayout whenever the words or the board change. Once close_now has run, new lines and
 * choices are ignored.
 */
#include "screens/talk/dialogue_view.h"

#include "client/theme/tev_ui.h"
#include "core/clock.h"
#include "core/text.h"
#include "reply_button.h"
#include "screens/player_state.h"
#include "screens/talk/give_picker.h"
#include "speech_tail.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr Colour TITLE_OUTLINE{0.1f, 0.08f, 0.15f};
constexpr float TITLE_PX = 20;

}  // namespace

DialogueView::DialogueView(const PlayerState* bag_state)
    : FullPanel("DialogueView"),
      _bag_state(bag_state),
      _board(make<Control>()),
      _portrait(_board.make<SpeakerPortrait>()),
      _title(_board.make<Label>("", label_settings(pixel_font(), TITLE_PX, GOLD_LABEL))),
      _bubble(_board.make<Panel>(TevUI::box(PLUM, GOLD, DialogueLayout::BOX_BORDER, 10,
                                            {DialogueLayout::BOX_PAD_X, DialogueLayout::BOX_PAD_Y}))),
      _words(_bubble.make<Label>("", label_settings(nullptr, DialogueLayout::LINE_FONT_SIZE, PANEL_TEXT))),
      _tail(_board.make<SpeechTail>()),
      _bye(_board.make<ReplyButton>(DialogueReply{.text = DialogueLine::DEFAULT_BYE_LABEL}, ReplyButton::CELL)),
      _list(_board.make<DragScroll>(SCRIM)),
      _player_colour(GOLD),
      _linger(timer([this] { close_now(); })),
      _way_out(timer([this] {
          // The wait after an unanswered press is over, so the way out appears even though the
          // line has no replies.
          _may_leave = true;
          _refresh_replies();
      })) {
    set_box(TevUI::box(SCRIM));
    // Changes a copy and sets it back, so the font, size and colour from the label settings stay.
    TextStyle title = _title.style();
    title.outline = 8;
    title.outline_colour = TITLE_OUTLINE;
    _title.set_style(title);
    _title.set_text_align(TextAlign::CENTRE, Align::CENTRE);
    _title.set_smallest(12);
    _words.set_wraps();
    _words.set_smallest(11);
    _words.set_text_align(TextAlign::LEFT, Align::CENTRE);
    _bye.marks.set("census", "talk:bye");
    _bye.style(_player_colour, DialogueLayout::CHOICE_FONT_SIZE);
    _bye.pressed.connect([this] { leave_requested(); });
    _list.scroller.set_bar(4, TevUI::box({0, 0, 0, 0}), TevUI::box(GOLD.with_alpha(0.5f), {}, 0, 2));
    _refresh_replies();
}

// --- What is said ---

void DialogueView::show_line(const Value& told) {
    if (_is_closed) return;
    const DialogueLine line = DialogueLine::read(told);
    _is_ending = false;
    // Remembered for show_end, which looks up the name colour by kind; a line without a kind keeps
    // the earlier one.
    if (!line.speaker.kind.empty()) _speaker_kind = line.speaker.kind;
    _player_colour = line.player_colour;
    _bye.style(_player_colour, DialogueLayout::CHOICE_FONT_SIZE);
    _bye.set_words(line.bye);
    _portrait.show(line.speaker);
    // Must come before _say, which lays out the board from the current replies and their buttons.
    _show_replies(line.replies);
    _say(line.name, line.name_colour, line.text);
}

void DialogueView::show_end(const Value& told) {
    if (_is_closed) return;
    const std::string& words = text_of(told, "exitLine");
    if (words.empty()) return close_now();
    const Value& who = told["speaker"];
    // Set before _say, because empty words go straight on to _all_said, which starts the closing
    // timer only for an ending.
    _is_ending = true;
    _show_replies({});
    // Without a name in the farewell the title stays as it is.
    _say(who["name"].as_text(_title.text()), DialogueLine::speaker_colour_of(text_of(who, "colour"), _speaker_kind),
         words);
}

void DialogueView::_say(const std::string& name, const Colour& colour, const std::string& words) {
    // Timers of the line before must not close the view or bring out the way out during this one.
    _linger->stop();
    _way_out->stop();
    _may_leave = false;
    _title.set_text(name);
    _title.set_colour(colour);
    _words.set_text(words);
    _words.set_shown(0);
    _line_began_ms = Clock::now_ms();
    _is_typing = _words.length() > 0;
    // The time grows with the length, so long and short lines are typed at the same speed.
    const auto length = static_cast<float>(_words.length());
    const auto typewriter = tween("typewriter");
    if (_is_typing)
        typewriter
            ->run([this, length](float share) { _words.set_shown(static_cast<std::size_t>(share * length)); },
                  length / TYPEWRITER_CHARS_PER_SEC)
            .at_end([this] { _all_said(); });
    else
        _all_said();
    _refresh_replies();
    _arrange();
}

void DialogueView::_all_said() {
    _is_typing = false;
    // Shows the whole text however far the typewriter got, which matters when a tap cuts it short.
    _words.set_shown(std::string::npos);
    if (_is_ending) _linger->start(END_LINGER_SEC);
    _refresh_replies();
}

void DialogueView::finish_typewriter() {
    if (!_is_typing) return;
    // Stopped first, or its next step would set the shown length back to a part of the line.
    tween("typewriter")->stop();
    _all_said();
}

void DialogueView::close_now() {
    if (_is_closed) return;
    // Set before anything else, so a second call returns at once and closed is sent only once,
    // after timers and typewriter have stopped.
    _is_closed = true;
    _close_picker();
    _linger->stop();
    _way_out->stop();
    tween("typewriter")->stop();
    closed();
}

// Whoever wants to walk on needn't wait for the last words.
void DialogueView::on_enter() {
    FullPanel::on_enter();
    screen()->listen(*this, [this](ScreenEvent& event) {
        if (_is_ending && event.type == InputEvent::Type::KEY_DOWN) close_now();
    });
}

void DialogueView::go_back() {
    if (_is_ending) return close_now();
    // While the way out is hidden, as it is during typing, going back does nothing.
    if (_bye.visible()) leave_requested();
}

// --- What the player answers ---

void DialogueView::_show_replies(const std::vector<DialogueReply>& replies) {
    // An open picker remembers the number of a reply in the old list, so it can't outlive that
    // list.
    _close_picker();
    for (ReplyButton* const button : _buttons) button->free_now();
    _buttons.clear();
    _replies = replies;
    const bool is_list = DialogueLayout::uses_list(replies.size());
    const auto form = !is_list                                               ? ReplyButton::CELL
                      : DialogueLayout::list_columns_for(replies.size()) > 1 ? ReplyButton::THIN_ROW
                                                                             : ReplyButton::ROW;
    // Rows live inside the scrolling content and cells directly on the board, which matches the
    // corner their places are counted from.
    Control& holder = is_list ? static_cast<Control&>(_list.content) : _board;
    for (std::size_t i = 0; i < replies.size(); ++i) {
        ReplyButton& button = holder.make<ReplyButton>(replies[i], form);
        button.marks.set("census", Text::format("talk:%d", i));
        button.pressed.connect([this, i] { _choose(i); });
        _buttons.push_back(&button);
    }
    _list.scroller.set_offset(0);
}

// All of them together, once the words are out.
void DialogueView::_refresh_replies() {
    const bool answers = !_is_typing && !_is_ending && !_replies.empty();
    for (ReplyButton* const button : _buttons) button->set_visible(answers);
    _list.set_visible(answers && DialogueLayout::uses_list(_replies.size()));
    // Stands beside the answers, or alone once _may_leave is set. During a farewell it stays
    // hidden, since a press or key closes the view then.
    _bye.set_visible(answers || (_may_leave && !_is_ending));
}

void DialogueView::_choose(std::size_t reply) {
    // A drag that ends on a row has scrolled the list and isn't a choice.
    if (_is_typing || _is_closed || (_list.visible() && _list.dragged())) return;
    const auto place = static_cast<int>(reply);
    if (_replies[reply].pick.empty())
        choice_made(place);
    else
        _open_picker(place);
}

void DialogueView::on_hear(ScreenEvent& event) {
    if (!event.presses()) return;
    // Taken before any check, so a press that has no effect here is still used up.
    event.take();
    if (_is_typing) {
        // A tap too soon after the line began is ignored, so the one that brought the line on
        // doesn't also skip its typing.
        if (Clock::now_ms() - _line_began_ms > TAP_GUARD_MS) finish_typewriter();
    } else if (_is_ending) {
        close_now();
    } else if (_replies.empty()) {
        // Further presses ask to go on again but don't restart the wait, or impatient tapping
        // would put off the way out. The next line stops it in _say.
        if (!_way_out->running()) _way_out->start(WAY_OUT_SEC);
        advance_requested();
    }
}

// --- Giving something ---

void DialogueView::_open_picker(int reply) {
    _close_picker();
    const DialogueReply& wanted = _replies[static_cast<std::size_t>(reply)];
    BagTiles::Counts counts;
    // Without a bag to look into, each wanted thing counts as one there.
    for (const int kw : wanted.pick) counts[kw] = _bag_state ? _bag_state->inventory_count(kw) : 1;
    GivePicker& picker = make<GivePicker>(GivePicker::Offer{
        .counts = std::move(counts),
        .piece = wanted.text,
        .piece_kind = wanted.kind,
        .speaker = _title.text(),
        .speaker_colour = _title.style().colour,
        .portrait = _portrait.shows_anybody() ? _portrait.view().texture() : nullptr,
    });
    _picker = picker;
    // Reports the reply together with the thing given; the picker itself stays open until
    // something closes it.
    picker.given.connect(*this, [this, reply](int kw) {
        if (!_is_closed) choice_picked(reply, kw);
    });
    picker.cancelled.connect(*this, [this] { _close_picker(); });
}

void DialogueView::_close_picker() {
    // This also runs from the picker's own cancelled signal, so freeing it at once would destroy
    // it in the middle of its call.
    if (_picker) _picker->free_later();
    _picker = nullptr;
}

// --- Where it all stands ---

void DialogueView::lay_out(const Rect& clear, float scale) {
    // The board needs its new size first, because _arrange reads it.
    put(_board, clear, scale);
    _arrange();
}

void DialogueView::_arrange() {
    using namespace DialogueLayout;
    const glm::vec2 board = _board.size();
    const std::string& words = _words.text();
    // Width comes before height, as the height depends on where the words wrap at that width.
    const float width = bubble_width_for(board, words, _words.style(), _replies.size());
    const Places places = layout_for(board, {width, box_height_for(words, width, _words.style())}, _replies.size(),
                                     _portrait.face_fraction());
    _bubble.set_rect(places.bubble);
    _tail.set_rect(places.tail);
    // Mouth and tip are told in board coordinates and the tail draws in its own: a mouth from 180
    // to 208 in a tail that starts at 176 becomes 4 to 32.
    _tail.shape(places.mouth - places.tail.at.y, places.tip - places.tail.at);
    _title.set_rect(places.title);
    _portrait.set_rect(places.head);
    _bye.set_rect(places.bye);
    // Portrait, title and tail come and go together, as a name or a tail without a head would
    // point at nobody. The bubble keeps its place.
    const bool seen = _portrait.shows_anybody() && places.head.size.y >= HEAD_MIN;
    _portrait.set_visible(seen);
    _title.set_visible(seen);
    _tail.set_visible(seen);

    if (places.columns > 0) {
        _list.set_rect(places.list);
        _list.content.set_least_size({0, places.content_height});
    }
    for (std::size_t i = 0; i < _buttons.size(); ++i) {
        // The style goes first, because fit measures the words with the font size set here.
        _buttons[i]->style(_player_colour, places.font_size);
        _buttons[i]->fit(places.replies[i].size);
        _buttons[i]->set_rect(places.replies[i]);
    }
}
