// What forms, questions and menus are made of.
//
//     FormContainer& form = screen.add(TevForms::form_container());
//     FormField& name = form.content_box.add(TevForms::line_edit());
//     FormField& email = form.content_box.add(TevForms::line_edit());
//     TevForms::chain({name, email}, [this] { _sign_up(); });
#pragma once

#include "client/session/director_answer.h"
#include "screens/forms/form_field.h"
#include "ui/button.h"
#include "ui/label.h"

class FormContainer final : public Panel {
public:
    FormContainer();
    Column& content_box;
};

namespace TevForms {

inline constexpr glm::vec2 CAST_SIZE{112, 56};

std::unique_ptr<FormContainer> form_container();
std::unique_ptr<FormField> line_edit();
std::unique_ptr<Label> heading(std::string text, float size = 16);
std::unique_ptr<Label> hint_label();
std::unique_ptr<Label> error_label();
void say(Label& label, std::string words);  // which takes no room while there are none

// Enter, Next and Done go from one field to the next, and after the last to `submit`.
void chain(const std::vector<Handle<FormField>>& fields, std::function<void()> submit);

bool looks_like_email(std::string_view text);  // worth asking the director about

std::unique_ptr<Button> action_button(std::string text);

// One of several; none is lit until it is picked.
std::unique_ptr<Row> choice_row(const std::vector<std::string>& labels, std::function<void(int)> on_pick);
void pick(Row& row, int index);
void style_choice(Button& button, bool lit);

// Upright the screen is so fine that what stands alone on it is shown larger.
float upright_scale(const glm::vec2& room);
// Forms can be read in small windows, too.
float form_scale(const glm::vec2& room);

// Over all of the host, until it is answered or freed. Enter is yes, and Escape no.
Control& confirm(Control& host, std::string text, std::string yes, std::string no, std::function<void()> on_yes,
                 std::function<void()> on_no = nullptr);
// What can't be got back: Enter is no as well, until the player has gone over to the other answer.
Control& confirm_loss(Control& host, std::string text, std::string yes, std::string no, std::function<void()> on_yes);

// It can always be pressed; what that does when no spell is ready is the caller's.
std::unique_ptr<Button> cast_button(bool ready, std::function<void()> on_press, const glm::vec2& size = CAST_SIZE,
                                    float font_size = 17);
void set_cast_ready(Button& button, bool ready);
bool cast_ready(const Button* button);

std::string error_message(const DirectorAnswer& answer);  // what the player reads of a refusal; empty: nothing

}  // namespace TevForms
