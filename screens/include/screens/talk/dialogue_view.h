// A talk on the screen: who speaks, their words as they are said, and what the player may answer. It covers the world,
// and tells of what the player does by its signals alone.
#pragma once

#include <memory>
#include <vector>

#include "screens/drag_scroll.h"
#include "screens/full_panel.h"
#include "screens/talk/dialogue_line.h"
#include "screens/talk/speaker_portrait.h"
#include "ui/label.h"

class GivePicker;
class PlayerState;
class ReplyButton;
class SpeechTail;

class DialogueView final : public FullPanel {
public:
    static constexpr double TYPEWRITER_CHARS_PER_SEC = 30;
    static constexpr std::int64_t TAP_GUARD_MS = 100;  // a tap that soon meant the line before
    static constexpr double END_LINGER_SEC = 1.8;      // of the last words, once they are all there
    static constexpr double WAY_OUT_SEC = 2;           // without a next line: then the player may leave

    explicit DialogueView(const PlayerState* bag_state = nullptr);  // whose bag the player gives from

    Signal<int> choice_made;         // the reply's place
    Signal<int, int> choice_picked;  // and the element that pays for it
    Signal<> advance_requested;
    Signal<> leave_requested;
    Signal<> closed;  // once

    void show_line(const Value& told);
    void show_end(const Value& told);  // closes at once when there are no last words
    void close_now();
    bool is_open() const { return !_is_closed; }

    void finish_typewriter();
    bool typing() const { return _is_typing; }
    GivePicker* picker() const { return _picker.get(); }

protected:
    void on_enter() override;
    void go_back() override;
    void lay_out(const Rect& clear, float scale) override;
    void on_hear(ScreenEvent& event) override;

private:
    void _say(const std::string& name, const Colour& colour, const std::string& words);
    void _all_said();
    void _show_replies(const std::vector<DialogueReply>& replies);
    void _choose(std::size_t reply);
    void _open_picker(int reply);
    void _close_picker();
    void _refresh_replies();
    void _arrange();

    const PlayerState* const _bag_state;
    Control& _board;  // all of it
    SpeakerPortrait& _portrait;
    Label& _title;
    Panel& _bubble;
    Label& _words;
    SpeechTail& _tail;
    ReplyButton& _bye;
    DragScroll& _list;
    Handle<GivePicker> _picker;

    std::vector<DialogueReply> _replies;
    std::vector<ReplyButton*> _buttons;  // one for each reply
    std::string _speaker_kind;
    Colour _player_colour;
    const std::shared_ptr<Timer> _linger, _way_out;
    std::int64_t _line_began_ms = 0;
    bool _is_typing = false, _is_ending = false, _is_closed = false;
    bool _may_leave = false;  // a line that nothing follows
};
