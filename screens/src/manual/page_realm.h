// A realm of the manual's own: it answers as a page wishes, so that a screen shows there what it shows in the game.
#pragma once

#include <map>

#include "client/session/account_session.h"
#include "client/site/character_pack.h"
#include "scene/node.h"

class PageRealm final : public Node {
public:
    PageRealm();

    AccountSession session;
    CharacterPack people{session.director};
    std::map<std::string, DirectorAnswer> answers;  // by the type of the question; others wait for ever

    static PlayerAccount player(const std::string& name);  // who can sign in here

protected:
    void on_step(double) override { session.frame(); }
};
