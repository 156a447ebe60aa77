// The blocks of the account's page in which players choose how they play: together, how they walk, and how much is
// drawn.
#pragma once

#include "account_desk.h"
#include "client/control/control_mode.h"
#include "people_offer.h"

class TagSetting final : public Panel {
public:
    explicit TagSetting(AccountDesk& desk);

    static constexpr int UNTOLD = -1;
    void show(int playing_now = UNTOLD);
    Signal<> changed;  // the realm has taken it

private:
    void _choose(bool playing);

    AccountDesk& _desk;
    Row* _choice = nullptr;
    Label* _count = nullptr;
    Label* _error = nullptr;
};

class ControlSetting final : public Panel {
public:
    explicit ControlSetting(AccountDesk& desk);
    void show(const ControlMode& mode);

private:
    Row* _choice = nullptr;
    Row* _choice_own = nullptr;  // a row of its own, being so long
    Label* _hint = nullptr;
    Panel* _badge_slot = nullptr;
};

class GraphicsSetting final : public Panel {
public:
    GraphicsSetting(AccountDesk& desk, PeopleOffer& people);
    void show();  // what is in force

private:
    void _add_lookdev_light(Column& words);

    Row* _choice = nullptr;
    Label* _hint = nullptr;
    Row* _light = nullptr;  // while new bodies are judged
};
