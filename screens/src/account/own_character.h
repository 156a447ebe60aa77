// The character of whoever is signed in: the name over it, and the look. Both are kept by the realm as they change.
#pragma once

#include "account_desk.h"
#include "screens/account/appearance_box.h"
#include "screens/forms/form_field.h"

class OwnCharacter final : public Column {
public:
    // In the welcome the name shows that it can be changed, and what went wrong stands on the picture.
    enum class Place : unsigned char { ACCOUNT_PAGE, WELCOME };
    OwnCharacter(AccountDesk& desk, Place place);

    void refresh();  // from the session

    // Children get their names from the game.
    bool is_name_locked() const { return _desk.account().under_13 == true; }
    Signal<> name_locked_changed;
    bool is_saving_name() const { return _saving; }
    bool is_name_refused() const { return !_refusal.empty(); }
    bool is_name_unsaved() const;
    void submit_name();

    AppearanceBox& box() { return *_box; }

private:
    void _build_name();
    void _show_name();
    void _save_name(const AccountDesk::Question& question, std::string_view wanted);
    void _deal_name();
    void _show_refusal(const std::string& words);
    void _style_name(const Colour& line);
    void _save_look(std::string_view key, const Appearance& wanted);

    AccountDesk& _desk;
    const bool _in_welcome;
    FormField* _name = nullptr;
    Row* _locked = nullptr;
    Label* _locked_name = nullptr;
    Button* _new_name = nullptr;
    Label* _error = nullptr;
    AppearanceBox* _box = nullptr;
    bool _saving = false;
    std::string _refusal;
    TaskOwner _tasks;
};
