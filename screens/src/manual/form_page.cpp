// A whole form that can be played with, the question over it, and the bar into which phones type.
#include "core/log.h"
#include "core/text.h"
#include "screens/forms/keyboard.h"
#include "screens/forms/tev_forms.h"
#include "screens/manual/page.h"

namespace {

struct SignUp {
    FormField& name;
    FormField& email;
    FormField& password;
    Label& words;
};

SignUp sign_up(Panel& ground, const std::string& player) {
    Column& form = Manual::framed(ground);
    Label& heading = form.add(TevForms::heading("Create your account", 19));
    heading.set_text_align(TextAlign::CENTRE);
    const auto field = [&form](const char* placeholder) -> FormField& {
        FormField& made = form.add(TevForms::line_edit());
        made.set_placeholder(placeholder);
        return made;
    };
    FormField& name = field("name");
    name.entry_title = "your name";
    name.set_text(player);
    name.set_longest(20);
    FormField& email = field("email");
    email.set_keyboard(Platform::Keyboard::EMAIL);
    FormField& password = field("password");
    password.set_secret(true);
    for (FormField* const one : {&email, &password}) one->set_new_login(true);
    Button& begin = form.add(TevForms::action_button("Begin"));
    begin.set_text_align(TextAlign::CENTRE);
    Label& words = form.add(TevForms::hint_label());
    words.set_text("Eight letters or more keep your password safe.");
    words.set_text_align(TextAlign::CENTRE);

    SignUp made{name, email, password, words};
    const auto send = [made] {
        if (!TevForms::looks_like_email(made.email.text()))
            return made.words.set_text("that email address isn't accepted — check it for typos or stray spaces");
        made.words.set_text(Text::format("Welcome, %s.", made.name.text()));
        Log::line("sent %s, %s and %d letters", made.name.text(), made.email.text(),
                  Text::length(made.password.text()));
    };
    begin.pressed.connect(send);
    TevForms::chain({name, email, password}, send);
    return made;
}

void form_page(Panel& ground, const std::string& player) { sign_up(ground, player); }

void question_page(Panel& ground, const std::string& player) {
    sign_up(ground, player);
    TevForms::confirm_loss(ground, "Forget the login of " + player + " on this device?", "Forget it", "Keep it", [] {});
}

// All is typed as on phones, as long as it stands there.
class PosesAsPhone final : public Node {
public:
    PosesAsPhone() { Keyboard::override = &_phone; }
    ~PosesAsPhone() override { Keyboard::override = nullptr; }

private:
    const Keyboard::Fake _phone;
};

void sheet_page(Panel& ground, const std::string& player) {
    ground.make<PosesAsPhone>();
    const SignUp form = sign_up(ground, player);
    ground.later([form] { form.name.open_sheet(); });
}

}  // namespace

std::vector<ScreenPage> form_pages() {
    return {{"form", form_page}, {"question", question_page}, {"sheet", sheet_page}};
}
