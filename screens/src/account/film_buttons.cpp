#include "film_buttons.h"

#include "client/session/account_data.h"
#include "client/site/film_rules.h"

FilmButtons::FilmButtons(AccountDesk& desk, FilmStore& films)
    : Panel(TevUI::box({0, 0, 0, 0}, TevUI::PANEL_RULE, 1, 8, 8)), _desk(desk), _films(films), _rows(make<Column>(6)) {
    refresh();
}

void FilmButtons::refresh() {
    if (!_fetching.empty()) return;  // one of them tells how far it is
    while (!_rows.children().empty()) _rows.children().back()->free_now();
    for (const FilmRules::CardButton& card : FilmRules::card_buttons(_desk.session.data->seen())) {
        const std::string words(card.label), slug(card.slug);
        Button& button = _rows.add(AccountParts::gold_button(words));
        button.pressed.connect([this, &button, slug, words] { _press(button, slug, words); });
    }
}

void FilmButtons::_press(Button& button, const std::string& slug, const std::string& words) {
    if (!_fetching.empty()) return;
    if (_films.on_device(slug)) return film_requested(slug);
    _fetching = slug;
    _tasks.start(_fetch(button, slug, words));
}

Task<> FilmButtons::_fetch(Handle<Button> button, std::string slug, std::string words) {
    constexpr std::int64_t REFUSAL_MS = 3000;
    const Lifetime meanwhile;
    _films.progressed.connect(meanwhile, [&](const std::string& which, const FilmStore::Progress& come) {
        if (which == slug && button) button->set_text(FilmRules::button_progress(come.first, come.second));
    });
    button->set_text(FilmRules::button_progress(0, 0));
    const FilmStore::Fetched fetched = co_await _films.fetch(slug);
    _fetching.clear();
    if (!button) co_return;
    button->set_text(fetched.ok ? words : "Not available just now");
    if (fetched.ok) {
        film_requested(slug);
        co_return;
    }
    co_await Wait::ms(REFUSAL_MS);
    if (button && _fetching != slug) button->set_text(words);
}
