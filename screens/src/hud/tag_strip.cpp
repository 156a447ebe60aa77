/*
 * Shows one line about the game of tag beside a mitten, which switches to the number of players
 * when pressed. The setters each store one part of the state and call _show, which hides the strip
 * when no tag is on. Otherwise it has line_for choose the words and the look of the glove.
 */
#include "screens/hud/tag_strip.h"

#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/elements/model_picture.h"

using namespace TevUI;

namespace {

TextStyle letters() {
    TextStyle style = label_settings(pixel_font(), 13, PANEL_TEXT);
    style.outline = 4;
    style.outline_colour = {0.16f, 0.1f, 0.2f, 0.75f};
    return style;
}

}  // namespace

TagStrip::TagStrip()
    : Row(6), _glove(make<ModelPicture>("people/mitten", rgb(0xdb332b), 56)), _words(make<Label>("", letters())) {
    _glove.set_least_size(glm::vec2(28));
    _glove.set_pointer(Pointer::STOPS);
    _glove.heard().connect([this](ScreenEvent& event) {
        if (event.presses()) toggle_tag_count();
    });
    _words.set_align(Align::BEGIN, Align::CENTRE);
    _show();
}

void TagStrip::set_tag_playing(bool on) {
    _playing = on;
    _show();
}

void TagStrip::set_tag_here(bool on) {
    _here = on;
    _show();
}

void TagStrip::set_tag(const Value& state) {
    _state = state;
    _show();
}

void TagStrip::toggle_tag_count() {
    _count = !_count;
    _show();
}

TagStrip::Line TagStrip::line_for(const Value& state, bool here, bool count) {
    constexpr std::size_t LONGEST_NAME = 25;
    const std::int64_t playing = int_of(state, "playingNow");
    const std::string name = truncate(text_of(state, "itName"), LONGEST_NAME), phase = text_of(state, "phase");
    // The order of the checks decides which line wins. Being elsewhere beats even the count, so a
    // press on the dimmed glove changes nothing to read until tag is here again.
    if (!here) return {"Tag can't follow you here", Line::DIMMED, false};
    if (count) return {Text::format(playing == 1 ? "%d person playing tag now" : "%d people playing tag now", playing)};
    if (phase == "it_gone") {
        const bool left = text_of(state, "goneReason") == "opted_out";
        return {name + (left ? " is no longer playing tag" : " is offline"), Line::DIMMED, false};
    }
    if (phase == "choosing") return {"Choosing a new player to be it", Line::HIDDEN, false};
    // Comes before youAreIt: with playingNow at 1, a player who is it still reads that there is no
    // one to play with.
    if (playing <= 1) return {"No one to play tag with"};
    if (flag_of(state, "youAreIt")) return {"You are it"};
    return {flag_of(state, "hasIt") ? name + " is it" : "Nobody is it yet"};
}

void TagStrip::_show() {
    set_visible(_playing);
    // The stored parts stay as they are while hidden, and _show reads them all afresh when playing
    // is set again.
    if (!_playing) return;
    const Line line = line_for(_state, _here, _count);
    _words.set_text(line.words);
    _words.set_colour(line.counts ? PANEL_TEXT : TAB_INACTIVE);
    _glove.set_visible(line.glove != Line::HIDDEN);
    _glove.set_opacity(line.glove == Line::DIMMED ? 0.45f : 1);
}
