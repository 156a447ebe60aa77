// The account's screen in all its views, and the age question.
#include "client/session/device_choices.h"
#include "client/session/sign_in.h"
#include "page_realm.h"
#include "screens/account/account_flow.h"
#include "screens/account/age_screen.h"
#include "screens/forms/form_field.h"
#include "screens/manual/page.h"

namespace {

using OpensAt = AccountFlow::Opening;

struct PagePlatform final : PlatformSignIn {
    std::string provider() const override { return "google_play"; }
    bool available() const override { return true; }
    Task<Value> sign_in(bool) override { co_return Value::object(); }
    std::string last_error() const override { return {}; }
};

AccountFlow& open(Panel& ground, PageRealm& realm, OpensAt opening) {
    return ground.make<AccountFlow>(realm.session, realm.people, opening);
}

void press(const Node& screen, std::string_view words) {
    screen.walk([words](Node& node) {
        if (auto* const button = dynamic_cast<Button*>(&node); button && button->text() == words && button->shown())
            return button->press(), false;
        return true;
    });
}

void fill_in(const Node& screen, std::string_view placeholder, const std::string& text) {
    screen.walk([&](Node& node) {
        if (auto* const field = dynamic_cast<FormField*>(&node); field && field->placeholder() == placeholder)
            if (field->shown()) field->set_text(text);
        return true;
    });
}

void answer_age(const Node& screen, const std::string& digits) {
    for (const char digit : digits) press(screen, std::string(1, digit));
    press(screen, "Next");
    press(screen, "Yes");
}

AccountFlow& sign_up(Panel& ground, PageRealm& realm, const std::string& player) {
    AccountFlow& screen = open(ground, realm, OpensAt::SIGN_UP);
    answer_age(screen, "30");
    fill_in(screen, "your name in Tev", player);
    fill_in(screen, "email address", "hedgewitch@post.tev.example");
    return screen;
}

// Whoever is signed in there.
void come_in(PageRealm& realm, PlayerAccount account) {
    realm.answers["whoami"] = {"account_info", Value::object({{"accountId", account.id},
                                                              {"displayName", account.display_name},
                                                              {"characterSeed", account.character_seed},
                                                              {"under13", *account.under_13},
                                                              {"provider", account.login_provider},
                                                              {"email", account.login_identity_email},
                                                              {"tagPlayingNow", 12}})};
    realm.session.adopt(std::move(account));
}

void sign_in_page(Panel& ground, const std::string& player) {
    PageRealm& realm = ground.make<PageRealm>();
    realm.session.sign_in->set_platform(std::make_unique<PagePlatform>());
    realm.answers["login_email"] = DirectorAnswer::error("BAD_CREDENTIALS", "");
    PlayerAccount by_email = PageRealm::player("Bramble"), by_platform = PageRealm::player(player);
    by_platform.login_provider = "google_play";
    by_platform.login_identity_email.clear();
    by_platform.character_seed = "0123456789abcdef";
    for (const PlayerAccount& account : {by_email, by_platform}) realm.session.records().remember_login(account);
    AccountFlow& screen = open(ground, realm, OpensAt::SIGN_IN);
    fill_in(screen, "email address", by_email.login_identity_email);
    fill_in(screen, "password", "quillfeather");
    press(screen, "Login");
}

void sign_up_age_page(Panel& ground, const std::string&) {
    AccountFlow& screen = open(ground, ground.make<PageRealm>(), OpensAt::SIGN_UP);
    press(screen, "Next");
}

void sign_up_stores_page(Panel& ground, const std::string&) {
    answer_age(open(ground, ground.make<PageRealm>(), OpensAt::SIGN_UP), "9");
}

void sign_up_details_page(Panel& ground, const std::string& player) {
    AccountFlow& screen = sign_up(ground, ground.make<PageRealm>(), player + "!");
    press(screen, "Sign Up");
}

void sign_up_character_page(Panel& ground, const std::string& player) {
    PageRealm& realm = ground.make<PageRealm>();
    realm.answers["signup_email"] = DirectorAnswer::error("EMAIL_TAKEN", "");
    AccountFlow& screen = sign_up(ground, realm, player);
    fill_in(screen, "password", "quillfeather");
    press(screen, "Sign Up");
    press(screen, "Begin");
}

void welcome_page(Panel& ground, const std::string& player) {
    PageRealm& realm = ground.make<PageRealm>();
    PlayerAccount account = PageRealm::player(player);
    account.login_provider = "google_play";
    come_in(realm, account);
    realm.answers["set_display_name"] = DirectorAnswer::error("NAME_TAKEN", "");
    AccountFlow& screen = open(ground, realm, OpensAt::WELCOME);
    if (Manual::is_upright(ground)) return;  // once without a fault
    fill_in(screen, "", "Quill");
    press(screen, "Begin");
}

void welcome_child_page(Panel& ground, const std::string& player) {
    PageRealm& realm = ground.make<PageRealm>();
    PlayerAccount account = PageRealm::player(player);
    account.login_provider = "game_center";
    account.under_13 = true;
    come_in(realm, account);
    open(ground, realm, OpensAt::WELCOME);
}

void account_page(Panel& ground, const std::string& player) {
    PageRealm& realm = ground.make<PageRealm>();
    come_in(realm, PageRealm::player(player));
    open(ground, realm, OpensAt::SIGN_IN);
}

void account_dev_page(Panel& ground, const std::string& player) {
    const bool was_on = DevMode::on();
    DevMode::set_on(true);
    PageRealm& realm = ground.make<PageRealm>();
    come_in(realm, PageRealm::player(player));
    open(ground, realm, OpensAt::SIGN_IN).set_realm("The realm of " + player, "a dev realm");
    DevMode::set_on(was_on);
}

void age_page(Panel& ground, const std::string&) {
    PageRealm& realm = ground.make<PageRealm>();
    AgeScreen& screen = ground.make<AgeScreen>(realm.session, AgeScreen::Mode::BEFORE_SIGNUP);
    for (const char* const key : {"1", "1", "4"}) press(screen, key);
    if (Manual::is_upright(ground)) press(screen, "Next");
}

}  // namespace

std::vector<ScreenPage> account_pages() {
    return {{"sign_in", sign_in_page},
            {"sign_up_age", sign_up_age_page},
            {"sign_up_stores", sign_up_stores_page},
            {"sign_up_details", sign_up_details_page},
            {"sign_up_character", sign_up_character_page},
            {"welcome", welcome_page},
            {"welcome_child", welcome_child_page},
            {"account", account_page},
            {"account_dev", account_dev_page},
            {"age", age_page}};
}
