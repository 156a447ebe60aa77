/*
 * Fills the account's screen by whether the session has an account when it opens: with one, a
 * welcome or the account's page, without one, the sign-in and, where offered, the steps to sign
 * up. That choice is made once, in the constructor; a later change of the session's state closes
 * the screen instead of swapping its content. What the views request goes out again through the
 * flow's own signals.
 */
#include "screens/account/account_flow.h"

#include "account_desk.h"
#include "account_page.h"
#include "people_offer.h"
#include "sign_in_view.h"
#include "sign_up.h"
#include "welcome.h"

AccountFlow::AccountFlow(AccountSession& session, CharacterPack& people, Opening opening, FilmStore* films)
    : FramedScreen("account"),
      _desk(std::make_unique<AccountDesk>(*this, session)),
      _people(std::make_unique<PeopleOffer>(*_desk, people)) {
    // Kept as it was at the opening. A screen opened with an account closes when that is lost; one
    // opened without passes over NO_ACCOUNT and waits for SIGNED_IN.
    const bool has_account = session.state() == AccountSession::SIGNED_IN;
    // While somebody tries to sign in there may be no account for a moment, again and again.
    session.state_changed.connect(*this, [this, has_account](AccountSession::SessionState state) {
        if (state == AccountSession::SIGNED_IN || (has_account && state == AccountSession::NO_ACCOUNT)) closed();
    });

    if (has_account && opening == Opening::WELCOME) {
        close_button.set_visible(false);
        content.make<Welcome>(*_desk).finished.connect([this] { closed(); });
    } else if (has_account) {
        _page = &content.make<AccountPage>(*_desk, *_people, films);
        _page->realm_requested.connect([this] { realm_requested(); });
        _page->film_requested.connect([this](const std::string& slug) { film_requested(slug); });
    }
    if (has_account) {
        // The views for signing in are made only below this return, so other methods test their
        // pointers before use.
        _people->offer_if_missing();
        return;
    }

    _sign_in = &content.make<SignInView>(*_desk);
    _sign_in->platform_requested.connect([this] { platform_sign_in_requested(); });
    if (SignIn::email_signup_offered()) {
        _sign_up = &content.make<SignUpSteps>(*_desk);
        _sign_up->platform_requested.connect([this] { platform_sign_in_requested(); });
        _other_way = &board.add(AccountParts::ghost_button(""));
        _other_way->set_edges({0.5f, 1, 0.5f, 1}, {0, -40, 0, -(8 + FRAME_INSET)}, {0.5f, 1});
        _other_way->set_shape([button = _other_way](const glm::vec2& at) {  // larger for fingers than it looks
            return Rect{{0, 0}, button->size()}.grown(11).holds(at);
        });
        // Whether the steps are visible is the only record of which way is open, so a press asks
        // for the opposite.
        _other_way->pressed.connect([this] { _show_sign_in(!_sign_up->visible()); });
    }
    _show_sign_in(opening == Opening::SIGN_UP);
}

AccountFlow::~AccountFlow() = default;

// The page goes down to the frame, and keeps clear of the way out and of the knots.
void AccountFlow::on_resize() {
    FramedScreen::on_resize();
    if (_page) _page->fill(is_upright() ? Sides(0, 12, 0, 0) : Sides(0, 0, 14, -34));
}

void AccountFlow::_show_sign_in(bool signing_up) {
    // Without steps to sign up, a wish for them falls back to the sign-in, so one of the two is
    // shown in any case.
    signing_up = signing_up && _sign_up;
    _sign_in->set_visible(!signing_up);
    if (!signing_up) _sign_in->begin();
    if (!_sign_up) return;
    _sign_up->set_visible(signing_up);
    // Runs in both directions, also when the steps have just been hidden, while the sign-in begins
    // only when it shows.
    _sign_up->begin();
    _other_way->set_text(signing_up ? "Log in with existing account" : "Create a new account");
}

void AccountFlow::show_platform_error(const std::string& words) {
    if (!_sign_in) return;
    // The sign-in is hidden only when there are steps to sign up, so the second branch has
    // something to call.
    _sign_in->visible() ? _sign_in->show_error(words) : _sign_up->show_error(words);
}

void AccountFlow::set_realm(const std::string& name, const std::string& kind_words) {
    if (_page) _page->set_realm(name, kind_words);
}
