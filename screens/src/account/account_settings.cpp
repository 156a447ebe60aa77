/*
 * Builds three blocks of settings, each a panel with rows of choices and a line of words beneath.
 * Playing tag is the realm's to decide: the tap is shown at once, asked through the desk, and put
 * back if the answer is not an ack. Walking and graphics are written straight to the device's
 * choices. In each block show() draws the state in force, so it is also the way back after a
 * choice that did not go through.
 */
#include "account_settings.h"

#include <algorithm>
#include <array>

#include "client/session/account_data.h"
#include "client/session/device_choices.h"
#include "client/stage/lookdev.h"
#include "core/text.h"
#include "screens/control_badges.h"
#include "screens/elements/model_picture.h"
#include "screens/forms/tev_forms.h"

using namespace TevUI;

namespace {

constexpr float PICTURE = 44, FINGER = 44;

// Adds a row of choices whose buttons are at least 44 high, while their width is left to the row.
// The callback gets the place of the tapped label, counted from 0.
Row& add_choice(Column& to, const std::vector<std::string>& labels, std::function<void(int)> on_pick) {
    Row& row = to.add(TevForms::choice_row(labels, std::move(on_pick)));
    for (Control* const button : row.inside()) button->set_least_size({0, FINGER});
    return row;
}

Label& add_title(Column& to, const std::string& text) { return to.add(AccountParts::paragraph(text, 13, PANEL_TEXT)); }

}  // namespace

// --- Tag with everyone ---

TagSetting::TagSetting(AccountDesk& desk) : Panel(AccountParts::setting_look()), _desk(desk) {
    Row& parts = make<Row>(10);
    ModelPicture& mitten = parts.make<ModelPicture>("people/mitten", LEAF_BRIGHT, static_cast<int>(PICTURE) * 2);
    mitten.set_least_size(glm::vec2(PICTURE));
    mitten.set_align(Align::CENTRE, Align::BEGIN);
    Column& words = parts.make<Column>(6);
    words.set_stretch(1);
    add_title(words, "Playing tag with everyone");
    _choice = &add_choice(words, {"Yes", "No"}, [this](int index) { _choose(index == 0); });
    _count = &words.add(AccountParts::paragraph("", 12, TAB_INACTIVE));
    _error = &words.add(TevForms::error_label());
    TevForms::say(*_error, "");
    show();
}

// The choice is read from the account, and only the count comes from the caller. UNTOLD leaves the
// count's line empty, 1 has a wording of its own, and any other number, 0 included, goes into the
// plural.
void TagSetting::show(int playing_now) {
    TevForms::pick(*_choice, _desk.account().plays_tag ? 0 : 1);
    TevForms::say(*_count, playing_now == UNTOLD ? ""
                           : playing_now == 1    ? "1 person playing tag now"
                                                 : Text::format("%d people playing tag now", playing_now));
}

void TagSetting::_choose(bool playing) {
    // One question at a time: a tap while the desk is busy, or on the answer the account already
    // has, asks nothing.
    if (_desk.is_busy() || playing == _desk.account().plays_tag) return;
    TevForms::say(*_error, "");
    // Shown before the realm has answered. The account itself is not touched here, which is why
    // show() can put the old choice back.
    TevForms::pick(*_choice, playing ? 0 : 1);
    _desk.ask([this, playing] { return _desk.session.data->set_plays_tag(playing); },
              [this](const DirectorAnswer& answer) {
                  // On an ack the block only raises the signal. Bringing the count up to date is
                  // left to whoever listens.
                  if (answer.is("ack")) return changed();
                  // Back to what the account says first, and then the reason beneath it.
                  show();
                  TevForms::say(*_error, TevForms::error_message(answer));
              });
}

// --- How to walk ---

namespace {

struct ControlChoice {
    std::string_view mode;
    const char* label;
    const char* hint;
    std::unique_ptr<Control> (*badge)(float px);
};
// The table is cut here: places 0 to 2 share the first row and the rest go in the second. Moving
// an entry across this line moves its button to the other row.
constexpr int CONTROL_FIRST_ROW = 3;
// The order is that of the buttons, and a button's place is its index here. The mode is the word
// that is stored and that show() compares, so it has to match ControlMode's word exactly.
const std::array<ControlChoice, 4> CONTROL_CHOICES = {{
    {"joystick", "Joystick", "Put your thumb down on the left of the screen and push the way you want to walk.",
     [](float px) { return ControlBadges::badge(px); }},
    {"follow", "Follow touch", "Hold your finger down and you walk toward it.", ControlBadges::tap_badge},
    {"tap", "Tap to go", "Tap the spot you want to go to and you walk there. Tap it twice to run.",
     ControlBadges::go_badge},
    {"camera", "Camera follows",
     "Your left thumb walks, the way the view is looking. Drag on the right of the screen to look around.",
     ControlBadges::camera_badge},
}};

}  // namespace

ControlSetting::ControlSetting(AccountDesk& desk) : Panel(AccountParts::setting_look()) {
    Row& parts = make<Row>(8);
    _badge_slot = &parts.make<Panel>();
    _badge_slot->set_least_size(glm::vec2(PICTURE));
    _badge_slot->set_align(Align::CENTRE, Align::BEGIN);
    Column& words = parts.make<Column>(6);
    words.set_stretch(1);
    add_title(words, "Moving around");
    // Makes a row of the entries from one place up to, but not including, another. A tapped index
    // counts within its row, so the start is added again: in the second row, index 0 becomes 0 +
    // 3, the camera. The start is copied into the callback because this call is long over when a
    // button is tapped.
    const auto row_of = [&](int from, int to) -> Row& {
        std::vector<std::string> labels;
        for (int i = from; i < to; ++i) labels.emplace_back(CONTROL_CHOICES[static_cast<std::size_t>(i)].label);
        return add_choice(words, labels, [this, &desk, from](int index) {
            desk.session.choices.set_control_mode(CONTROL_CHOICES[static_cast<std::size_t>(from + index)].mode);
            show(ControlPref::current());
        });
    };
    _choice = &row_of(0, CONTROL_FIRST_ROW);
    _choice_own = &row_of(CONTROL_FIRST_ROW, static_cast<int>(CONTROL_CHOICES.size()));
    _hint = &words.add(TevForms::hint_label());
    show(ControlPref::stored());
}

// Expects a mode whose word is in CONTROL_CHOICES, as the entry found gives the picked button, the
// hint and the badge alike.
void ControlSetting::show(const ControlMode& mode) {
    const auto* const row = std::find_if(CONTROL_CHOICES.begin(), CONTROL_CHOICES.end(),
                                         [&mode](const ControlChoice& one) { return one.mode == mode.word; });
    const auto index = static_cast<int>(row - CONTROL_CHOICES.begin());
    // Both rows are told, so that the mark leaves one when it enters the other. For "follow" they
    // get 1 and -2, for "camera" 3 and 0: the row without the mode gets an index that none of its
    // buttons has.
    TevForms::pick(*_choice, index);
    TevForms::pick(*_choice_own, index - CONTROL_FIRST_ROW);
    _hint->set_text(row->hint);
    while (!_badge_slot->children().empty()) _badge_slot->children().back()->free_now();
    // The slot was emptied just before, so it holds one badge at a time.
    _badge_slot->add(row->badge(PICTURE));
}

// --- How much is drawn ---

GraphicsSetting::GraphicsSetting(AccountDesk& desk, PeopleOffer& people) : Panel(AccountParts::setting_look()) {
    Column& words = make<Column>(6);
    add_title(words, "Graphics");
    _choice = &add_choice(words, {"Simple", "Detailed"}, [this, &desk, &people](int index) {
        // Where detailed bodies are not available yet, the tap becomes an offer and nothing is
        // stored. The words for it then arrive through told, and settled brings the block back to
        // what is in force.
        if (index == 1 && !GraphicsTier::available()) return people.offer();
        desk.session.choices.set_graphics_tier(index == 1 ? GraphicsTier::DETAILED : GraphicsTier::SIMPLE);
        show();
    });
    _hint = &words.add(TevForms::hint_label());
    people.told.connect(*this, [this](const std::string& told) { _hint->set_text(told); });
    // Replaces whatever told last wrote in the hint, since show() sets the hint as well.
    people.settled.connect(*this, [this] { show(); });
    if (Lookdev::active()) _add_lookdev_light(words);
    show();
}

void GraphicsSetting::_add_lookdev_light(Column& words) {
    add_title(words, Text::format("Look-dev light (round %s)", Lookdev::round_name()));
    // This choice goes to Lookdev and not to the device's choices. It picks its own button,
    // because show() does not look after this row.
    _light = &add_choice(words, {"Night", "Day"}, [this](int index) {
        Lookdev::set_daylight(index == 1);
        TevForms::pick(*_light, index);
    });
    TevForms::pick(*_light, Lookdev::daylight() ? 1 : 0);
    words.add(TevForms::hint_label())
        .set_text("A stand-in sun for judging the bodies. Changes when you next enter a place.");
}

// Reads the tier in force and not the button last tapped, so a Detailed that was not taken up
// falls back to Simple.
void GraphicsSetting::show() {
    const bool detailed = GraphicsTier::detailed();
    TevForms::pick(*_choice, detailed ? 1 : 0);
    _hint->set_text(detailed ? "Real modelled people — a trial. Everyone changes when you next enter a place."
                             : "The game as it has been: light, and it runs on anything.");
}
