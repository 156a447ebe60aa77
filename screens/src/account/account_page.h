// The page on which players look after their account: the character, how they play, and the ways out.
#pragma once

#include "account_settings.h"
#include "film_buttons.h"
#include "own_character.h"

// A scroller that holds the account page's blocks as pointers. A wish for another realm or for a
// film leaves it through its two signals, so whoever builds the page has to connect them.
class AccountPage final : public Scroller {
public:
    AccountPage(AccountDesk& desk, PeopleOffer& people, FilmStore* films);

    Signal<> realm_requested;
    Signal<const std::string&> film_requested;

    void set_realm(const std::string& name, const std::string& kind_words);

private:
    void _build_settings(Column& rows, PeopleOffer& people, FilmStore* films);
    void _build_farewell(Column& rows);
    void _build_realm(Column& rows);
    void _refresh();
    void _show_identity(std::string_view provider, const std::string& email, bool verified);
    void _switch_dev_mode();
    void _show_dev_mode();
    void _sign_out(Button& button);
    void _delete();

    // Held by reference, so the desk has to outlive the page.
    AccountDesk& _desk;
    OwnCharacter* _own = nullptr;
    Label* _identity = nullptr;
    TagSetting* _tag = nullptr;
    ControlSetting* _control = nullptr;
    GraphicsSetting* _graphics = nullptr;
    FilmButtons* _films = nullptr;
    Label* _delete_error = nullptr;
    Label* _realm_name = nullptr;
    Label* _realm_kind = nullptr;
    Button* _realm_change = nullptr;
    // Members go in reverse order, so this last one is destroyed first, while the fields above it
    // still stand.
    TaskOwner _tasks;
};
