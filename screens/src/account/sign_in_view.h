// Signing in: with e-mail and password, through the platform, or as somebody whom this device remembers.
#pragma once

#include "account_desk.h"
#include "form_view.h"
#include "screens/forms/form_field.h"

class SignInView final : public FormView {
public:
    explicit SignInView(AccountDesk& desk);

    Signal<> platform_requested;

    void begin() { _email->begin_typing(); }
    void show_error(const std::string& words);
    void refresh_remembered();

private:
    struct Remembered;

    void _log_in();
    void _forgot();
    void _ask_platform();
    std::unique_ptr<Panel> _row_of(const Remembered& login);
    void _take(const Remembered& login);
    void _come_back(const AccountId& account);

    AccountDesk& _desk;
    FormField* _email = nullptr;
    FormField* _password = nullptr;
    Label* _error = nullptr;
    Label* _hint = nullptr;
    Column* _remembered = nullptr;
};
