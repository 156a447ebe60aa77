/*
 * Writes a census of the shown widgets to the log as JSON, so that a reader of the log can find
 * each by sort, text and rectangle. After a layout, _look() runs at most once per
 * CENSUS_INTERVAL_S: it hooks up the text sheet if it is there, then has _tell() log the census if
 * it differs from the last one. Between these, mark() notes session changes and what becomes of
 * the sheet. enabled() asks for both a debug build and a file among the player's files.
 */
#include "screens/shell/e2e_probe.h"

#include <cmath>

#include "client/build_settings.h"
#include "client/session/account_session.h"
#include "core/files.h"
#include "core/json.h"
#include "scene/node_3d.h"
#include "screens/forms/text_entry_sheet.h"
#include "ui/label.h"
#include "ui/screen.h"

namespace {

constexpr std::size_t LONGEST_NAME = 40, LONGEST_VALUE = 60;

// Rounds to the nearest whole number: 10.6 becomes 11.
Value whole(std::initializer_list<float> numbers) {
    Value list = Value::array();
    for (const float number : numbers) list.push(static_cast<std::int64_t>(std::lround(number)));
    return list;
}

Value rect_of(const Rect& rect) { return whole({rect.at.x, rect.at.y, rect.size.x, rect.size.y}); }

Value entry(const char* sort, const std::string& name, const Control& control) {
    return Value::object({{"k", sort}, {"t", name}, {"r", rect_of(control.screen_rect())}});
}

// Null for one that has nothing to be found by.
Value entry_of(const Control& control) {
    // The mark is looked at before the kind of control, so a marked button is listed as "n" under
    // its mark and not as "b" under its text.
    const std::string tag = control.marks["census"].as_text();
    if (!tag.empty()) return entry("n", tag, control);
    if (const auto* button = dynamic_cast<const Button*>(&control))
        return entry("b", Text::part(button->text(), 0, LONGEST_NAME), control);
    if (const auto* field = dynamic_cast<const Field*>(&control)) {
        // Such a field is still listed with its place and placeholder, but its value is told as
        // empty.
        const bool keeps_back = field->is_secret() || control.marks.has("census_secret");
        Value told = entry("f", Text::part(field->placeholder(), 0, LONGEST_NAME), control);
        told.set("v", keeps_back ? "" : Text::part(field->text(), 0, LONGEST_VALUE));
        return told;
    }
    if (const auto* label = dynamic_cast<const Label*>(&control); label && !Text::trim(label->text()).empty())
        return entry("l", Text::part(label->text(), 0, LONGEST_NAME), control);
    return {};
}

// A missing or closed sheet gives only open, title and editing; the caret and text keys come with
// an open one.
Value sheet_state(const TextEntrySheet* sheet) {
    if (!sheet || !sheet->is_open()) return Value::object({{"open", false}, {"title", ""}, {"editing", false}});
    const Field& editor = sheet->editor();
    const std::string& text = editor.text();
    // Widths have to be measured on what is drawn. A secret field draws one mask sign per
    // character, so a text of five is measured as five masks.
    const std::string shown =
        editor.is_secret() ? Text::from_code_points(std::u32string(Text::length(text), editor.mask())) : text;
    const Rect caret = editor.caret_rect();
    const auto width_of = [&](std::size_t letters) { return editor.style().width(Text::part(shown, 0, letters)); };
    // The caret stands behind the letters before it, so taking their width from its x gives the x
    // at which the text begins.
    const float begin = caret.at.x - width_of(editor.caret());
    // A quarter of the way into the second letter, nearer to the first letter's end than to its
    // own. If one letter is 10 wide and two are 18, this is begin + 10 + 2.
    const float in_second = begin + width_of(1) + (width_of(2) - width_of(1)) / 4;
    // Fractions are cut off here, before whole() would round them: 10.9 becomes 10, not 11.
    const auto at = [&](float x, float y) { return glm::trunc(editor.to_screen({x, y})); };
    const glm::vec2 after_first = at(in_second, caret.centre().y), top = at(caret.at.x, caret.at.y),
                    foot = at(caret.at.x, caret.end().y);
    // A first character without case, such as a digit, counts as lower too, since lowering leaves
    // it as it is. Empty text does not.
    const std::string first = Text::part(text, 0, 1);
    return Value::object({{"open", true},
                          {"title", sheet->title()},
                          {"editing", editor.is_editing()},
                          {"caret", editor.caret()},
                          {"chars", Text::length(text)},
                          {"startsLower", !first.empty() && first == Text::lower(first)},
                          {"afterFirst", whole({after_first.x, after_first.y})},
                          {"caretAt", whole({top.x, top.y, foot.y})}});
}

}  // namespace

bool E2eProbe::enabled() { return BuildSettings::DEBUG && PlayerFiles::exists("director_override.txt"); }

E2eProbe::E2eProbe(AccountSession* session) : Node("E2eProbe"), _session(session) {}

void E2eProbe::on_enter() {
    mark("probe armed");
    scene()->layout_due.connect(*this, [this] { _look(); });  // after the screen, which has settled all sizes by then
    if (_session)
        _session->state_changed.connect(*this,
                                        [](AccountSession::SessionState state) { mark("session state=%d", state); });
}

void E2eProbe::_look() {
    const double now = scene()->time();
    if (now - _looked_at < CENSUS_INTERVAL_S) return;
    _looked_at = now;
    _listen_to_sheet();
    _tell();
}

void E2eProbe::_tell() {
    std::string text = Json::write(census());
    // An unchanged census is not logged again, so _number counts changes and not looks. All pieces
    // of one census carry the same number, by which they can be joined.
    if (text == _last) return;
    _last = std::move(text);
    ++_number;
    // Rounds up, so that a last, shorter piece is not lost: were LONGEST_LINE 1000, a text of 2500
    // would give 3499 / 1000 = 3 pieces.
    const std::size_t lines = (Text::length(_last) + LONGEST_LINE - 1) / LONGEST_LINE;
    for (std::size_t line = 0; line < lines; ++line)
        Log::line("[tev-e2e-ui] %d %d/%d %s", _number, line + 1, lines,
                  Text::part(_last, line * LONGEST_LINE, LONGEST_LINE));
}

TextEntrySheet* E2eProbe::_sheet() const { return scene()->root().child<TextEntrySheet>(TextEntrySheet::META_KEY); }

// Never what was typed.
void E2eProbe::_listen_to_sheet() {
    // The sheet is looked for until it is found and then hooked up once; connecting at each look
    // would log every event many times.
    TextEntrySheet* sheet = _hears_sheet ? nullptr : _sheet();
    if (!sheet) return;
    _hears_sheet = true;
    sheet->field_committed.connect(*this, [](const FormField& field, const std::string& text) {
        mark("sheet committed field=%s chars=%d", field.placeholder(), Text::length(text));
    });
    sheet->completed.connect(*this, [] { mark("sheet completed"); });
    sheet->cancelled.connect(*this, [] { mark("sheet cancelled"); });
}

Value E2eProbe::census() const {
    const Screen& screen = *Screen::of(scene());
    const glm::vec2 pixels = screen.size() * screen.scale();
    Value::Array widgets;
    scene()->root().walk([&widgets](Node& node) {
        // False keeps the walk out of what lies below the node, so 3D nodes and hidden controls
        // are passed over with their children. Plain nodes return true, as controls may lie below
        // them.
        if (widgets.size() >= MAX_WIDGETS || dynamic_cast<const Node3D*>(&node)) return false;
        const auto* control = dynamic_cast<const Control*>(&node);
        if (!control) return true;
        if (!control->shown()) return false;
        if (Value told = entry_of(*control); !told.is_null()) widgets.push_back(std::move(told));
        return true;
    });
    // Landmarks come from an optional callback and are added after the walk, so MAX_WIDGETS does
    // not limit them.
    if (landmarks)
        for (const Landmark& mark : landmarks())
            widgets.push_back(Value::object({{"k", "e"}, {"t", mark.name}, {"r", rect_of(mark.rect)}}));
    return Value::object({{"win", whole({pixels.x, pixels.y})},
                          {"view", whole({screen.size().x, screen.size().y})},
                          {"session", _session ? static_cast<int>(_session->state()) : -1},
                          {"sheet", sheet_state(_sheet())},
                          {"w", Value(std::move(widgets))}});
}
