// The age question on a screen of its own: before a phone's platform makes an account, or for one that never answered.
#pragma once

#include "core/task.h"
#include "screens/framed_screen.h"

class AccountSession;
class AgeQuestion;

class AgeScreen final : public FramedScreen {
public:
    enum class Mode : unsigned char {
        BEFORE_SIGNUP,  // the answer is only handed back; one can also close it
        FOR_ACCOUNT     // the answer is kept with the account first
    };
    AgeScreen(AccountSession& session, Mode mode);

    Signal<bool> answered;  // whether under 13

private:
    Task<> _keep(bool under_13);

    AccountSession& _session;
    AgeQuestion& _question;
    bool _busy = false;
    TaskOwner _tasks;
};
