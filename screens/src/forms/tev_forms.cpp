#include "screens/forms/tev_forms.h"

#include <algorithm>

#include "client/theme/tev_ui.h"
#include "rules/wire/account_rules.h"
#include "scene/platform.h"
#include "screens/forms/question_card.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr Colour CAST_OFF_FILL = rgb(0xdcd8d2);
constexpr Colour CAST_OFF_LINE = rgb(0x8f8a82);
constexpr Colour CAST_OFF_INK = rgb(0x4a4640);

std::unique_ptr<Label> small_print(const Colour& colour) {
    auto label = std::make_unique<Label>("", label_settings(nullptr, 12, colour));
    label->set_wraps();
    return label;
}

}  // namespace

FormContainer::FormContainer() : content_box(make<Column>(8)) { set_edges(0, {32, 16, 332, 16}); }

std::unique_ptr<FormContainer> TevForms::form_container() { return std::make_unique<FormContainer>(); }

std::unique_ptr<FormField> TevForms::line_edit() {
    const Sides margins(12, 8);
    auto field = std::make_unique<FormField>();
    field->set_least_size({0, 40});
    field->set_box(box(CARD_BG, LINE, 2, 8, margins));
    field->set_focused_box(box(CARD_BG, GOLD, 2, 8, margins));
    field->set_style(label_settings(nullptr, 16, INK));
    field->set_placeholder_colour(INK_SOFT);
    caret(*field);
    return field;
}

std::unique_ptr<Label> TevForms::heading(std::string text, float size) {
    return std::make_unique<Label>(std::move(text), label_settings(pixel_font(), size, GOLD_LABEL));
}

std::unique_ptr<Label> TevForms::hint_label() { return small_print(TAB_INACTIVE); }
std::unique_ptr<Label> TevForms::error_label() { return small_print(PINK); }

void TevForms::say(Label& label, std::string words) {
    label.set_visible(!words.empty());
    label.set_text(std::move(words));
}

// --- Fields ---

void TevForms::chain(const std::vector<Handle<FormField>>& fields, std::function<void()> submit) {
    const auto group = std::make_shared<const FormGroup>(FormGroup{fields, std::move(submit)});
    for (const Handle<FormField>& handle : fields) {
        FormField* const field = handle.get();
        field->group = group;
        field->submitted.connect([field, group](const std::string&) {
            if (FormField* const next = field->next())
                return next->focus_for_entry();  // a page goes on to it by itself
            field->unfocus();
            if (group->submit) group->submit();
        });
    }
}

bool TevForms::looks_like_email(std::string_view text) { return AccountRules::looks_like_email(text); }

// --- Buttons ---

std::unique_ptr<Button> TevForms::action_button(std::string text) {
    auto button = std::make_unique<Button>(std::move(text));
    button->set_text_align(TextAlign::LEFT);
    style_button(*button, box(PLUM_VEIL, GOLD, 2, 12, {16, 10}), nullptr, 15, PANEL_TEXT);
    return button;
}

std::unique_ptr<Row> TevForms::choice_row(const std::vector<std::string>& labels, std::function<void(int)> on_pick) {
    auto row = std::make_unique<Row>(6);
    for (int i = 0; i < static_cast<int>(labels.size()); ++i) {
        Button& button = row->make<Button>(labels[static_cast<std::size_t>(i)]);
        button.marks.set("choice_index", i);
        button.set_pointer(Control::Pointer::PASSES);  // a page can be dragged by it
        style_choice(button, false);
        button.pressed.connect([on_pick, i] { on_pick(i); });
    }
    return row;
}

void TevForms::pick(Row& row, int index) {
    for (const auto& child : row.children())
        if (auto* const button = dynamic_cast<Button*>(child.get()))
            style_choice(*button, int_of(button->marks, "choice_index", -1) == index);
}

void TevForms::style_choice(Button& button, bool lit) {
    style_button(button, box(lit ? GOLD : PLUM_VEIL, GOLD, 2, 10, {14, 7}), nullptr, 14, lit ? INK : PANEL_TEXT);
}

std::unique_ptr<Button> TevForms::cast_button(bool ready, std::function<void()> on_press, const glm::vec2& size,
                                              float font_size) {
    auto button = std::make_unique<Button>("Cast", label_settings(pixel_font(), font_size, INK));
    button->set_least_size(size);
    set_cast_ready(*button, ready);
    if (on_press) button->pressed.connect(std::move(on_press));
    return button;
}

void TevForms::set_cast_ready(Button& button, bool ready) {
    BoxStyle look = ready ? box(GOLD, GOLD_OUTLINE, 3, 14) : box(CAST_OFF_FILL, CAST_OFF_LINE, 2, 14);
    if (ready) drop_shadow(look, GOLD_OUTLINE.with_alpha(0.6f), 3);
    button.set_box(look);
    button.set_text_colour(ready ? INK : CAST_OFF_INK);
    button.marks.set("cast_ready", ready);
}

bool TevForms::cast_ready(const Button* button) { return button && button->marks["cast_ready"].as_bool(); }

// --- Questions ---

float TevForms::upright_scale(const glm::vec2& room) {
    return room.x > 0 ? std::clamp(room.y / room.x, 1.0f, 2.0f) : 1;
}

// In a small window a unit of the screen is less than a pixel of the device's own. It becomes one, as far as a form
// keeps the room that its columns need, side by side or one below the other.
float TevForms::form_scale(const glm::vec2& room) {
    constexpr glm::vec2 BESIDE{772, 390}, BELOW{390, 640};
    const Platform& device = Platform::current();
    const PixelRect window = device.window();
    const glm::vec2 pixels = glm::vec2(window.width, window.height) / device.pixel_ratio();
    const float unit = std::min(pixels.x / Screen::DESIGN_SIZE.x, pixels.y / Screen::DESIGN_SIZE.y);
    const auto most = [&room](const glm::vec2& needs) { return std::min(room.x / needs.x, room.y / needs.y); };
    const float readable = unit > 0 ? std::min(1 / unit, std::max(most(BESIDE), most(BELOW))) : 1;
    return std::clamp(readable, upright_scale(room), 2.0f);
}

namespace {

using Answer = std::pair<std::string, std::function<void()>>;

Control& ask(Control& host, std::string text, Answer yes, Answer no, bool loses_something) {
    QuestionCard& question = host.make<QuestionCard>(SCRIM, box(PLUM, GOLD, 2, 12, 16));
    question.card.set_least_size({280, 0});
    question.resized().connect(question.card,
                               [&question] { question.card.set_scale(TevForms::form_scale(question.size())); });
    Column& rows = question.card.make<Column>(12);
    Label& words = rows.make<Label>(std::move(text), label_settings(nullptr, 14, PANEL_TEXT));
    words.set_wraps();
    words.set_least_size({248, 0});

    Row& answers = rows.make<Row>(10);
    const auto add = [&](Answer& answer, Key key) -> Button& {
        Button& button = answers.add(TevForms::action_button(std::move(answer.first)));
        button.set_text_align(TextAlign::CENTRE);
        button.set_stretch(1);
        question.answer(button, std::move(answer.second), key);
        return button;
    };
    add(yes, loses_something ? Key::NONE : Key::ENTER);
    Button& stays = add(no, Key::ESCAPE);
    if (loses_something) stays.focus();
    return question;
}

}  // namespace

Control& TevForms::confirm(Control& host, std::string text, std::string yes, std::string no,
                           std::function<void()> on_yes, std::function<void()> on_no) {
    return ask(host, std::move(text), {std::move(yes), std::move(on_yes)}, {std::move(no), std::move(on_no)}, false);
}

Control& TevForms::confirm_loss(Control& host, std::string text, std::string yes, std::string no,
                                std::function<void()> on_yes) {
    return ask(host, std::move(text), {std::move(yes), std::move(on_yes)}, {std::move(no), nullptr}, true);
}
