// The realms that one can go to, in every state that a realm can be in, and the place for an invite.
#include "client/session/director_link.h"
#include "page_realm.h"
#include "screens/front/realm_screen.h"
#include "screens/manual/page.h"

namespace {

const struct {
    const char* slug;
    const char* name;
    RealmInfo info;
} REALMS[] = {
    {"quillhaven", "Quillhaven", {true, 812, 1000, ""}},
    {"maple", "", {true, 3, 40, ""}},
    {"oak", "Under the Old Oak", {true, 38, 40, ""}},
    {"fern", "Fern", {true, 40, 40, ""}},
    {"moss", "Moss", {false, 0, 0, ""}},
};

std::string director_of(const std::string& slug) {
    return "wss://" + (slug == "quillhaven" ? "" : slug + ".") + "quillhaven.example/director/";
}

struct Realms final : Node {
    explicit Realms(const DirectorLink& director) : directory(director) {}
    void tell() {
        for (const auto& realm : REALMS) directory.info_changed(director_of(realm.slug), realm.info);
    }
    RealmDirectory directory;
};

RealmScreen& realm_screen(Panel& ground, const std::string& player, bool dev) {
    Value::Array named;
    for (const auto& realm : REALMS) {
        const std::string name = *realm.name ? realm.name : player + "'s Maple Hill";
        if (realm.slug != std::string_view("quillhaven"))
            named.push_back(Value::object({{"name", name}, {"url", director_of(realm.slug)}}));
    }
    Realms& realms = ground.make<Realms>(ground.make<PageRealm>().session.director);
    RealmScreen& screen = ground.make<RealmScreen>(
        realms.directory,
        RealmScreen::Options{.current = director_of("quillhaven"), .alternatives = named, .dev = dev});
    // Whatever the internet says.
    realms.directory.info_changed.connect(realms, [&realms](const std::string&, const std::optional<RealmInfo>& info) {
        if (!info) realms.tell();
    });
    realms.tell();
    return screen;
}

void realms_page(Panel& ground, const std::string& player) { realm_screen(ground, player, false); }

void realms_invite_page(Panel& ground, const std::string& player) {
    realm_screen(ground, player, true).debug_open_invite("tree7f", "oak");
}

}  // namespace

std::vector<ScreenPage> realm_pages() { return {{"realms", realms_page}, {"realms_invite", realms_invite_page}}; }
