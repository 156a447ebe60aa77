/*
 * Puts the age question on a screen of its own, with two ways to finish. Before signup the answer
 * is passed straight on and the screen can be closed. In the other mode there is no close button,
 * and the answer is passed on once the realm has dealt with it.
 */
#include "screens/account/age_screen.h"

#include "client/session/account_data.h"
#include "client/session/account_session.h"
#include "screens/account/age_question.h"
#include "screens/forms/tev_forms.h"

AgeScreen::AgeScreen(AccountSession& session, Mode mode)
    : FramedScreen("age"), _session(session), _question(content.make<Centre>().make<AgeQuestion>()) {
    constexpr float WIDTH = 300;
    _question.set_least_size({WIDTH, 0});
    close_button.set_visible(mode == Mode::BEFORE_SIGNUP);
    _question.answered.connect([this, mode](bool under_13) {
        if (mode == Mode::BEFORE_SIGNUP) return answered(under_13);
        // A further answer is dropped while one is still being kept.
        if (!_busy) _tasks.start([this, under_13] { return _keep(under_13); });
    });
}

Task<> AgeScreen::_keep(bool under_13) {
    _busy = true;
    const DirectorAnswer answer = co_await _session.data->set_age_band(under_13);
    _busy = false;
    // An age that is already set counts as done, so the player is not held on this screen.
    if (answer.is("ack") || answer.is_error("AGE_ALREADY_SET"))
        answered(under_13);
    else
        _question.show_error(TevForms::error_message(answer));
}
