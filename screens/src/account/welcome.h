// The first step of an account that the platform has made: the player meets the name and the look that the game dealt.
#pragma once

#include "character_view.h"
#include "own_character.h"

class Welcome final : public CharacterView {
public:
    explicit Welcome(AccountDesk& desk);

    Signal<> finished;

private:
    static std::string welcome_hint_for(bool name_locked);
    Task<> _go_in();

    AccountDesk& _desk;
    OwnCharacter& _own;
    Button* _begin = nullptr;
    bool _sends_name = false;  // as "Begin" went down
    TaskOwner _tasks;
};
