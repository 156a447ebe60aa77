// Signing up by e-mail: the age, then name, e-mail and password, then the character. Nothing is sent before the last
// step. Children are shown where the apps are, which ask for no e-mail.
#pragma once

#include "account_desk.h"
#include "rules/things/complex_item.h"
#include "screens/forms/form_field.h"

class AppearanceBox;

class SignUpSteps final : public Panel {
public:
    explicit SignUpSteps(AccountDesk& desk);

    Signal<> platform_requested;

    void begin();  // where the player left off; a child is asked anew
    void show_error(const std::string& words);

protected:
    void on_enter() override;

private:
    struct Details {
        std::string name, email, password;
    };

    void _build_age();
    void _build_stores();
    void _build_details();
    void _build_character();
    void _show(const Control& step);
    void _check();
    void _meet_character();
    void _send();

    AccountDesk& _desk;
    bool _age_passed = false;
    Details _details;
    std::string _seed;  // dealt once
    Appearance _look;

    Control* _age_step = nullptr;
    Control* _stores_step = nullptr;
    Control* _details_step = nullptr;
    Control* _character_step = nullptr;

    FormField* _name = nullptr;
    FormField* _email = nullptr;
    FormField* _password = nullptr;
    Label* _details_error = nullptr;

    Label* _name_shown = nullptr;
    AppearanceBox* _box = nullptr;
    Button* _begin = nullptr;
    Label* _error = nullptr;
};
