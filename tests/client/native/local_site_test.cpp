// What the local realm is besides a realm: the game's site, and one realm among others on this machine.
#include <cstdlib>

#include "client/models/face_catalogue.h"
#include "client/session/account_data.h"
#include "client/site/character_pack.h"
#include "client/site/film_store.h"
#include "client/site/realm_directory.h"
#include "json.h"
#include "real_realm.h"

namespace {

struct LocalSite : RealRealm {
    LocalSite() {
        guests = {&guest};
        sign_up(guest, "ada");
    }
    template <class T>
    T wait_for(Task<T> task) {
        EXPECT_TRUE(until([&] { return task.done(); }));
        return task.done() ? task.result() : T();
    }

    Guest guest{director()};
};

TEST_F(LocalSite, BringsFilms) {
    const std::string films = folder + "/site/download/films/";
    std::filesystem::create_directories(films);
    NativeFiles::write(films + "films.json", R"({"films": [{"slug": "opening-film", "ogv": "a.ogv"}]})");
    NativeFiles::write(films + "a.ogv", "a film");
    FilmStore store(guest.session.director);
    const FilmStore::Fetched film = wait_for(store.fetch("opening-film"));
    EXPECT_EQ(NativeFiles::read(film.path).content, "a film") << film.error;
}

// From the model among the game's files to a client that came without it.
TEST_F(LocalSite, BringsTheBodiesThatTheBuildPacks) {
    const Value tables = json(R"({"characters": [{"id": "bee", "set": "bee"}]})");
    const std::string assets = folder + "/assets";
    std::filesystem::copy("assets", assets, std::filesystem::copy_options::recursive);
    std::filesystem::create_directories(assets + "/bodies/bee");
    NativeFiles::write(assets + "/ui/data/faces.json", Json::write(tables));
    const auto pack_them = [&] {
        setenv("TEV_ASSETS", assets.c_str(), 1);
        Program packing({std::filesystem::read_symlink("/proc/self/exe").parent_path() / "character_pack",
                         "--to=" + folder + "/site/download/packs"});
        unsetenv("TEV_ASSETS");
        return packing.wait();
    };
    EXPECT_EQ(pack_them(), 1);  // nobody could come in who waits for a bee
    NativeFiles::write(assets + "/bodies/bee/bee.glb", "a bee");
    EXPECT_EQ(pack_them(), 0);

    const FaceCatalogue::Instead faces(tables);
    CharacterPack pack(guest.session.director);
    EXPECT_FALSE(pack.mount_if_cached());
    EXPECT_EQ(wait_for(pack.download()).error, "");
    EXPECT_EQ(GameFiles::read("client/bodies/bee/bee.glb"), "a bee");
}

TEST_F(LocalSite, AnswersForTheAccount) {
    AccountData& data = *guest.session.data;
    EXPECT_TRUE(wait_for(data.set_display_name(" Moth ")).is("ack"));
    EXPECT_TRUE(data.send_seen("opening-film"));
    for (const auto load : {&AccountData::get_collections, &AccountData::get_inventory, &AccountData::get_spells,
                            &AccountData::get_quests})
        EXPECT_TRUE(wait_for((data.*load)()));

    Guest desk(director());  // of the same player
    guests.push_back(&desk);
    desk.session.start_session();
    EXPECT_TRUE(until([&] { return desk.session.state() == AccountSession::SIGNED_IN; }));
    EXPECT_EQ(desk.session.account().display_name, "Moth");
    EXPECT_TRUE(desk.session.data->has_seen("opening-film"));
}

TEST_F(LocalSite, SendsPlayersOnWithANotice) {
    const auto second = begin("second", "0");
    const std::string at = "ws://127.0.0.1:" + std::to_string(std::stoi(heard(*second, "Open on port ")));
    const std::string code = heard(*second, "with the invite ");

    RealmDirectory directory(guest.session.director);
    EXPECT_EQ(wait_for(directory.resolve_invite("ABCD-2345")).message,
              "No realm on this machine opens with that code.");
    const InvitedTo invited = wait_for(directory.resolve_invite(code));
    EXPECT_EQ(invited.director, at);
    std::string word;
    directory.info_changed.connect(
        [&](const std::string&, const std::optional<RealmInfo>& info) { word = RealmList::word_for(info); });
    directory.ping(invited.director);
    EXPECT_TRUE(until([&] { return word == "open"; }));

    std::string notice;
    guest.session.realm_notice.connect(
        [&](const std::string& kind, const std::string& words, int) { notice = kind + ": " + words; });
    realm->send(SIGTERM);
    EXPECT_TRUE(until([&] { return !notice.empty(); }));
    EXPECT_EQ(notice, "closing: This realm is closing. What you have made is kept.");

    RealmRecords(invited.director).set_pending_invite(code);
    EXPECT_TRUE(wait_for(guest.session.switch_realm(invited.director)));
    EXPECT_TRUE(until([&] { return guest.session.state() == AccountSession::NO_ACCOUNT; }));
    port = invited.director.substr(invited.director.rfind(':') + 1);
    sign_up(guest, "bob");
    EXPECT_EQ(guest.session.director.url, at);
    EXPECT_EQ(RealmRecords(at).pending_invite(), "");
    guest.enter();
    EXPECT_TRUE(until([&] { return guest.is_in("The Village of Tev"); }));
}

TEST_F(LocalSite, KeepsAskingNobodyTwice) {
    RealmDirectory directory(guest.session.director);
    int heard_of = 0;
    directory.info_changed.connect([&](const std::string&, const std::optional<RealmInfo>&) { ++heard_of; });
    for (int i = 0; i < 3; ++i) directory.ping(director());
    EXPECT_TRUE(until([&] { return heard_of > 0; }));
    EXPECT_EQ(heard_of, 1);
    directory.ping(director());
    EXPECT_EQ(heard_of, 2);  // at once, from what is known
    realm->send(SIGKILL);
    directory.ping(director(), true);
    EXPECT_TRUE(until([&] { return heard_of == 3; }));

    directory.fetch();
    EXPECT_TRUE(until([&] { return directory.fetched(); }));
    EXPECT_EQ(directory.realms(), RealmList::baked());
}

}  // namespace
