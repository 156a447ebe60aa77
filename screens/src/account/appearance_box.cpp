/*
 * Shows a character in a frame, with buttons along both sides that step through its looks. A press
 * does not change the picture: it works out the next appearance from _shown and raises
 * step_requested. The box changes when its owner calls show_appearance() or set_seed(). Which
 * buttons can be seen depends on whether the body is a modelled one, and fit_to_tier() settles
 * that after each change of appearance.
 */
#include "screens/account/appearance_box.h"

#include <algorithm>

#include "client/bodies/entity_models.h"
#include "client/models/face_catalogue.h"
#include "client/session/device_choices.h"
#include "client/theme/tev_ui.h"
#include "core/lists.h"
#include "screens/forms/tev_forms.h"

using namespace TevUI;

namespace {

constexpr float BUTTON = 40, BUTTON_GAP = 8;
constexpr float FRAME_LINE_INSET = 6;  // from the frame's outer edge to the picture
constexpr std::string_view LEFT[] = {"character", "eyes", "nose", "mouth"}, RIGHT[] = {"hair", "shirt", "pants"};

// Gives the key's index in FaceCatalogue::KEYS, or the number of keys when it is not among them.
// That is one past the last place, so it has to be checked before use, as button() does.
std::size_t place_of(std::string_view key) {
    const auto& keys = FaceCatalogue::KEYS;
    return static_cast<std::size_t>(std::find(keys.begin(), keys.end(), key) - keys.begin());
}

}  // namespace

AppearanceBox::AppearanceBox() : Column(8) {
    BoxStyle look = TevUI::box(PLUM, GOLD, 3, 14, FRAME_LINE_INSET);
    Panel& frame = make<Panel>(drop_shadow(look, GOLD_OUTLINE, 4));
    frame.set_align(Align::CENTRE, Align::BEGIN);
    // Half a button, 20, is kept free on either side, because the columns reach out over the
    // frame.
    set_margins({BUTTON / 2, 0});  // its buttons stand on the frame's edges
    Panel& slot = frame.make<Panel>();
    slot.set_least_size(PREVIEW_SIZE);
    slot.make<Gradient>(std::vector<ColourStop>{{0, rgb(0x54456f)}, {1, rgb(0x2f2540)}});  // dusk
    // The preview gets a holder made ahead of the caption and the buttons. A preview made later
    // for another seed thus takes the same place among the slot's children.
    _holder = &slot.make<Panel>();

    TextStyle outlined = label_settings(pixel_font(), 14, PANEL_TEXT);
    outlined.outline = 4;
    outlined.outline_colour = PLUM.with_alpha(0.9f);
    _caption = &slot.make<Label>("", outlined);
    _caption->set_edges({0, 1, 1, 1}, {0, -20, 0, 0});  // on the grass before the feet
    _caption->set_text_align(TextAlign::CENTRE, Align::CENTRE);

    _build_steps(slot);

    BoxStyle band = TevUI::box(PLUM.with_alpha(0.88f), {}, 0, 0, {10, 5, 10, 6});
    band.radius = {9, 9, 0, 0};
    _note = &slot.make<Panel>(band);
    _note->set_edges({0, 0, 1, 0}, {});
    _note_words = &_note->make<Label>("", label_settings(nullptr, 13, NOTE_PINK));
    _note_words->set_text_align(TextAlign::CENTRE);
    _note_words->set_wraps();

    _error = &add(TevForms::error_label());
    _error->set_text_align(TextAlign::CENTRE);
    _error->set_align(Align::CENTRE, Align::BEGIN);
    _error->set_least_size({PREVIEW_SIZE.x, 0});
    show_error("");
    show_note("");
    // Has to come after _build_steps(), since it shows and hides the buttons made there.
    fit_to_tier();
}

void AppearanceBox::_build_steps(Panel& slot) {
    const auto add_column = [&](const auto& keys, float side) {
        Column& column = slot.make<Column>(BUTTON_GAP);
        column.set_packed(Align::CENTRE);
        const float edge = side == 0 ? -FRAME_LINE_INSET : FRAME_LINE_INSET;
        // Centres the column on the frame's outer edge, 6 outside the slot. On the left it runs
        // from -6 - 20 = -26 to -6 + 20 = 14, on the right from -14 to 26, and so is 40 wide on
        // both sides.
        column.set_edges({side, 0, side, 1}, {edge - BUTTON / 2, 0, edge + BUTTON / 2, 0});
        for (const std::string_view key : keys) {
            BoxStyle look = TevUI::box(PLUM.with_alpha(0.82f), GOLD, 2, 10, 0);
            Button& made = column.make<Button>();
            made.set_name(std::string(key));
            style_button(made, drop_shadow(look, GOLD_OUTLINE.with_alpha(0.9f), 2), nullptr, 12, GOLD);
            made.set_least_size(glm::vec2(BUTTON));
            made.set_focusable(false);
            // As large as a finger, though they stand close together.
            made.set_shape(
                [](const glm::vec2& at) { return Rect{{0, 0}, glm::vec2(BUTTON)}.grown(BUTTON_GAP / 2).holds(at); });
            AppearanceIcon& icon = made.make<AppearanceIcon>(key);
            icon.fill();
            // The key is a view of a literal in LEFT or RIGHT, so it stays good for as long as the
            // button does. What is worn is read at the press, not when the button is made.
            made.pressed.connect([this, key] { step_requested(key, stepped(_shown, key, extra_ids)); });
            // Kept in the order of KEYS and not of the columns. show_appearance() goes through all
            // the places and uses each icon, so each key there needs its button in LEFT or RIGHT.
            _steps[place_of(key)] = {&made, &icon};
        }
    };
    add_column(LEFT, 0);
    add_column(RIGHT, 1);
}

// The body is made anew only for another seed, or when there is none yet. With the same seed the
// preview stays, and with it the way the player has turned it.
void AppearanceBox::set_seed(const std::string& seed, const Appearance& appearance) {
    if (seed != _seed || !_preview) {
        _seed = seed;
        if (_preview) _preview->free_now();
        _preview = _holder->make<CharacterPreview3D>(seed, FaceCatalogue::resolve(appearance, seed));
    }
    show_appearance(appearance);
}

void AppearanceBox::show_appearance(const Appearance& appearance) {
    // Resolved with the seed before it is kept, so the icons, the body and the next step all start
    // from the same picks.
    _shown = FaceCatalogue::resolve(appearance, _seed);
    for (std::size_t i = 0; i < _steps.size(); ++i) _steps[i].icon->show(_shown.of(FaceCatalogue::KEYS[i]));
    const std::string_view group = FaceCatalogue::CHARACTER_KEY;
    const FaceCatalogue::Entry* const character = FaceCatalogue::entry(group, _shown.of(group));
    _caption->set_text(character ? character->label : "");
    if (_preview) _preview->set_appearance(_shown);
    // Another appearance can mean another body, with or without a model, so the buttons are
    // settled again.
    fit_to_tier();
}

void AppearanceBox::show_error(const std::string& words) { TevForms::say(*_error, words); }

void AppearanceBox::show_note(const std::string& words) {
    _note_words->set_text(words);
    _note->set_visible(!words.empty());
}

// A body with a skeleton has a face and hair of its own.
void AppearanceBox::fit_to_tier() {
    EntityLook look;
    look.seed = _seed;
    look.appearance = _shown;
    // Both are needed: the detailed tier, and a rigged set for this very seed and appearance.
    // Without a set, the buttons for the single parts stay even in the detailed tier.
    const bool is_modelled = GraphicsTier::detailed() && !EntityModels::rigged_set_for(look).empty();
    for (const std::string_view part : FaceCatalogue::PART_KEYS) button(part)->set_visible(!is_modelled);
    button(FaceCatalogue::CHARACTER_KEY)->set_visible(is_modelled);
    _caption->set_visible(is_modelled);
}

void AppearanceBox::rebuild_body() {
    if (_preview) _preview->rebuild_body();
}

// Gives null for a key that is not in FaceCatalogue::KEYS.
Button* AppearanceBox::button(std::string_view key) const {
    const std::size_t place = place_of(key);
    return place < _steps.size() ? _steps[place].button : nullptr;
}

// Gives the appearance with one key moved on to its next pick, going round at the end. The round
// is what is offered, then the extra ids the catalogue knows, then the worn one if it is a given
// one, none of them twice. With a, b and c offered and d extra, c leads to d and d back to a. A
// worn id outside the round counts as its first.
Appearance AppearanceBox::stepped(const Appearance& from, std::string_view key, const std::vector<std::string>& extra) {
    std::vector<std::string> cycle = FaceCatalogue::offered(key);
    for (const std::string& id : extra)
        if (FaceCatalogue::has_id(key, id)) add_once(cycle, id);
    const std::string& worn = from.of(key);
    if (FaceCatalogue::is_given(key, worn)) add_once(cycle, worn);
    // Nothing to choose from leaves the appearance as it is, and keeps the remainder below from
    // dividing by zero.
    if (cycle.empty()) return from;

    const auto found = std::find(cycle.begin(), cycle.end(), worn);
    const std::size_t at = found == cycle.end() ? 0 : static_cast<std::size_t>(found - cycle.begin());
    // The change goes by way of the wire form: all picks are written out, one is replaced, and a
    // new appearance is read from them.
    Value picks = from.wire();
    picks.set(key, cycle[(at + 1) % cycle.size()]);
    Appearance next;
    next.read(picks);
    return next;
}
