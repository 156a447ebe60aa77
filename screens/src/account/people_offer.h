// The people of the detailed look come in a pack of their own. Players of a device that lacks it are asked before so
// much is fetched.
#pragma once

#include "account_desk.h"
#include "client/site/character_pack.h"

class PeopleOffer {
public:
    PeopleOffer(AccountDesk& desk, CharacterPack& pack);

    void offer_if_missing();
    void offer();  // nothing while it is at it

    Signal<const std::string&> told;  // how far it is
    Signal<> settled;                 // nothing is on its way any more; the people may be there

private:
    Task<> _ask();
    Task<> _download();

    AccountDesk& _desk;
    CharacterPack& _pack;
    bool _under_way = false;
    TaskOwner _tasks;
    Lifetime _life;
};
