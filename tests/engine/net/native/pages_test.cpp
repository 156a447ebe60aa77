// Pages: our server's, and what comes into files; private lines and their certificates.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "core/files.h"
#include "engine/net/hosts.h"
#include "engine/net/until.h"
#include "net/http_get.h"
#include "net/socket_client.h"
#include "net/socket_server.h"
#include "own_folder.h"

namespace fs = std::filesystem;

namespace {

struct Folder {
    fs::path path = own_folder("pages");
    Folder() { fs::create_directories(path); }
    ~Folder() { fs::remove_all(path); }
    void write(const std::string& name, const std::string& text) const {
        fs::create_directories((path / name).parent_path());
        std::ofstream(path / name) << text;
    }
    std::string read(const std::string& name) const { return NativeFiles::read(path / name).content; }
};

}  // namespace

TEST(Pages, AreServedBesideTheSockets) {
    Folder folder;
    folder.write("site/index.html", "<h1>hi</h1>");
    folder.write("site/a b/game.wasm", std::string(1'000'000, 'w'));
    folder.write("site/empty.json", "");
    folder.write("secret.txt", "hidden");
    fs::create_symlink(folder.path / "secret.txt", folder.path / "site/way-out.txt");

    SocketServer server;
    ASSERT_EQ(server.listen(0), Net::Error::NONE);
    server.answer_http([&](const HttpQuestion& question) {
        if (question.path != "/info") return HttpAnswer::from_folder(folder.path / "site", question);
        HttpAnswer answer;
        answer.body = question.query + " " + question.headers.at("authorization");
        return answer;
    });

    const std::string large(1'000'000, 'w');
    const struct {
        const char* target;
        int status;
        std::string body;
    } cases[] = {
        {"/info?a=1%20b", 200, "a=1%20b Bearer 7"},
        {"/", 200, "<h1>hi</h1>"},
        {"/a%20b/game.wasm", 200, large},
        {"/empty.json", 200, ""},
        {"/a%20b", 404, "Not found\n"},
        {"/none.txt", 404, "Not found\n"},
        {"/../secret.txt", 404, "Not found\n"},
        {"/%2e%2e/secret.txt", 404, "Not found\n"},
        {"/a%20b/..%2f..%2fsecret.txt", 404, "Not found\n"},
        {"//etc/passwd", 404, "Not found\n"},
        {"/way-out.txt", 404, "Not found\n"},
        {"/index.html%00.png", 404, "Not found\n"},
    };
    for (const auto& c : cases) {
        HttpGet::Request request;
        request.url = "http://127.0.0.1:" + std::to_string(server.port()) + c.target;
        request.headers = {{"Authorization", "Bearer 7"}};
        HttpGet get(request);
        EXPECT_TRUE(until([&] { return server.poll(), get.poll(); })) << c.target;
        EXPECT_EQ(get.error(), Net::Error::NONE) << c.target;
        EXPECT_EQ(get.status(), c.status) << c.target;
        EXPECT_TRUE(get.body() == c.body) << c.target << get.body().substr(0, 50);
    }
    EXPECT_EQ(server.next(), std::nullopt);
}

TEST(Pages, GoPackedToWhoeverTakesThemSo) {
    Folder folder;
    for (const char* name : {"fresh", "stale"}) {
        folder.write(name, "whole");
        folder.write(std::string(name) + ".gz", "packed");
    }
    fs::last_write_time(folder.path / "stale.gz", fs::last_write_time(folder.path / "stale") - std::chrono::hours(1));
    const struct {
        const char* path;
        const char* takes;
        const char* sent;
    } cases[] = {{"/fresh", "br, gzip", "packed"}, {"/fresh", "br", "whole"}, {"/stale", "gzip", "whole"}};
    for (const auto& c : cases) {
        const HttpAnswer answer = HttpAnswer::from_folder(folder.path, {c.path, "", {{"accept-encoding", c.takes}}});
        EXPECT_EQ(NativeFiles::read(answer.file).content, c.sent) << c.path << ' ' << c.takes;
    }
}

TEST(Pages, GoIntoFiles) {
    Folder folder;
    const auto fetch = [&](const std::string& page, const std::string& name) {
        HttpGet::Request request;
        request.url = "http://127.0.0.1:" + hosts_port() + page;
        request.to_file = folder.path / name;
        return request;
    };
    const struct {
        const char* page;
        const char* name;
        Net::Error error;
        std::string kept;
    } cases[] = {
        {"/large", "film", Net::Error::NONE, std::string(3'000'000, 'x')},
        {"/hello", "film", Net::Error::NONE, "hello stranger"},  // over the earlier one
        {"/short", "part", Net::Error::BROKEN_OFF, ""},
        {"/hello", "no/such/folder", Net::Error::NOT_WRITTEN, ""},
    };
    for (const auto& c : cases) {
        HttpGet get(fetch(c.page, c.name));
        EXPECT_TRUE(until([&] { return get.poll(); }));
        EXPECT_EQ(get.error(), c.error) << c.page;
        EXPECT_TRUE(folder.read(c.name) == c.kept) << c.page;
        EXPECT_EQ(get.body(), "");
        if (c.error == Net::Error::NONE) EXPECT_EQ(get.received(), get.announced());
    }
    {
        HttpGet dropped(fetch("/standstill", "dropped"));
        EXPECT_TRUE(until([&] { return dropped.received() > 0; }));
        EXPECT_TRUE(fs::exists(folder.path / "dropped"));
    }
    EXPECT_FALSE(fs::exists(folder.path / "part"));
    EXPECT_FALSE(fs::exists(folder.path / "dropped"));
}

TEST(PrivateLines, AreTrustedByNameAlone) {
    Folder folder;
    const auto certify = [&](const std::string& name) {
        const std::string key = folder.path / (name + ".key"), certificate = folder.path / (name + ".pem");
        Program openssl({"openssl", "req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:prime256v1",
                         "-nodes", "-days", "2", "-subj", "/CN=test", "-addext", "subjectAltName=DNS:localhost",
                         "-keyout", key, "-out", certificate, "-batch"});
        EXPECT_EQ(openssl.wait(), 0);
        return std::vector{key, certificate};
    };
    const Hosts known(certify("known")), unknown(certify("unknown"));
    setenv("SSL_CERT_FILE", (folder.path / "known.pem").c_str(), 1);

    const struct {
        std::string place;
        Net::Error error;
        std::string told;
    } cases[] = {
        {"localhost:" + known.port, Net::Error::NONE, ""},
        {"127.0.0.1:" + known.port, Net::Error::NOT_TRUSTED, "another name"},
        {"localhost:" + unknown.port, Net::Error::NOT_TRUSTED, "signed"},
        {"localhost:" + hosts_port(), Net::Error::NO_CONNECTION, "version"},  // speaks plainly
    };
    for (const auto& c : cases) {
        SocketClient client;
        ASSERT_EQ(client.connect("wss://" + c.place + "/echo"), Net::Error::NONE);
        EXPECT_TRUE(until([&] { return client.state() != SocketClient::CONNECTING; }));
        EXPECT_EQ(client.error(), c.error) << c.place;
        EXPECT_NE(client.details().find(c.told), std::string::npos) << client.details();
        if (c.error == Net::Error::NONE) {
            const std::string large(200'000, 'l');
            client.send(large);
            client.send("bye");
            std::string heard;
            EXPECT_TRUE(until([&] { return heard += client.next().value_or(""), heard.ends_with("bye"); }));
            EXPECT_TRUE(heard == large + "bye");
            client.close();
            EXPECT_TRUE(until([&] { return client.state() == SocketClient::CLOSED; }));
        }
        HttpGet::Request request;
        request.url = "https://" + c.place + "/hello";
        HttpGet get(request);
        EXPECT_TRUE(until([&] { return get.poll(); }));
        EXPECT_EQ(get.error(), c.error) << c.place;
        EXPECT_EQ(get.body(), c.error == Net::Error::NONE ? "hello stranger" : "");
    }
}
