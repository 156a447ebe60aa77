// The account's screen: signing in and up, the first step of a new account, and the page on which players look after
// theirs. It closes as soon as somebody is signed in or out, and asks for other screens by its signals.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "screens/framed_screen.h"

class AccountDesk;
class AccountPage;
class AccountSession;
class CharacterPack;
class FilmStore;
class PeopleOffer;
class SignInView;
class SignUpSteps;

class AccountFlow final : public FramedScreen {
public:
    // Whoever is signed in finds their own page, or the welcome that a new account still owes.
    enum class Opening : unsigned char { SIGN_UP, SIGN_IN, WELCOME };

    // Without films nobody plays them, and none are offered.
    AccountFlow(AccountSession& session, CharacterPack& people, Opening opening, FilmStore* films = nullptr);
    ~AccountFlow() override;

    Signal<> platform_sign_in_requested;
    Signal<> realm_requested;
    Signal<const std::string&> film_requested;  // which can be played at once

    void show_platform_error(const std::string& words);
    // An empty name is that of the realm for everybody; the kind is told in words, or not at all.
    void set_realm(const std::string& name, const std::string& kind_words);

    static bool display_name_ok(std::string_view name);

protected:
    void on_resize() override;

private:
    void _show_sign_in(bool signing_up);

    const std::unique_ptr<AccountDesk> _desk;
    const std::unique_ptr<PeopleOffer> _people;
    SignInView* _sign_in = nullptr;
    SignUpSteps* _sign_up = nullptr;
    AccountPage* _page = nullptr;
    Button* _other_way = nullptr;  // from signing in to signing up, and back
};
