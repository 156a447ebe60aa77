// The title in each state, with its longest words.
#include "core/clock.h"
#include "core/log.h"
#include "page_realm.h"
#include "screens/front/title_screen.h"
#include "screens/manual/page.h"

namespace {

// Where this device never was.
PageRealm& strange_realm(Panel& ground) {
    PageRealm& realm = ground.make<PageRealm>();
    realm.session.director.url = "wss://manual.quillhaven.example/director/";
    return realm;
}

void title_page(Panel& ground, const std::string& player) {
    ground.make<TitleScreen>().set_realm_name(player + "'s Hill");
}

void title_new_page(Panel& ground, const std::string&) {
    AccountSession& session = strange_realm(ground).session;
    session.start_session();
    ground.make<TitleScreen>(nullptr, &session)
        .show_notice("Connection lost — the realm didn't come back. Try again in a moment.");
}

void title_full_page(Panel& ground, const std::string&) {
    ground.make<TitleScreen>().show_realm_notice({"REALM_FULL", "players", "", 60, {}}, Clock::now_ms() + 42'000);
}

void title_closed_page(Panel& ground, const std::string& player) {
    const std::string words = "The realm of " + player +
                              " sleeps until the first frost is over. What you have made there is kept, and your "
                              "friends are welcome in every other realm meanwhile.";
    ground.make<TitleScreen>().show_realm_notice({"REALM_OFFLINE", "", words, 0, {}});
}

void title_wait_page(Panel& ground, const std::string&) {
    TitleScreen& title = ground.make<TitleScreen>();
    title.set_preparing("Fetching the people… 18 MB of 42 MB");
    title.set_progress(0.43f);
}

void title_old_page(Panel& ground, const std::string&) {
    PageRealm& realm = strange_realm(ground);
    realm.answers["whoami"] = DirectorAnswer::error("UNSUPPORTED_VERSION", "");
    {
        const Log::Catch complaint([](Log::Level, std::string_view) {});
        realm.session.start_session("page");
        realm.session.frame();
    }
    ground.make<TitleScreen>(nullptr, &realm.session);
}

}  // namespace

std::vector<ScreenPage> title_pages() {
    return {{"title", title_page},           {"title_new", title_new_page},
            {"title_full", title_full_page}, {"title_closed", title_closed_page},
            {"title_wait", title_wait_page}, {"title_old", title_old_page}};
}
