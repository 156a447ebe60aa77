// The story films that the player may watch again. One that isn't here yet is fetched first.
#pragma once

#include "account_desk.h"
#include "client/site/film_store.h"

class FilmButtons final : public Panel {
public:
    FilmButtons(AccountDesk& desk, FilmStore& films);

    Signal<const std::string&> film_requested;

    void refresh();

private:
    void _press(Button& button, const std::string& slug, const std::string& words);
    Task<> _fetch(Handle<Button> button, std::string slug, std::string words);

    AccountDesk& _desk;
    FilmStore& _films;
    Column& _rows;
    std::string _fetching;  // its slug
    TaskOwner _tasks;
};
