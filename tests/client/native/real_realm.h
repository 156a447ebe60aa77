// A realm of its own for a test: the real programs, in a folder that goes with it.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/client_main.h"
#include "client/session/account_session.h"
#include "client/session/stand_alone.h"
#include "core/clock.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "own_folder.h"
#include "program.h"
#include "rules/world/flow_field_manager.h"

class Guest {
public:
    explicit Guest(const std::string& director) {
        session.configure(Arguments(std::vector<std::string>{"--director=" + director}), "device");
    }
    void enter() {
        client = std::make_unique<ClientMain>(session, ClientSettings{}, open_line);
        client->events.area_lost.connect([this](const std::string& words) {
            lost = words;
            client.reset();
        });
        client->start();
    }
    virtual ~Guest() = default;
    virtual void frame() {
        session.frame();
        const std::int64_t now_us = Clock::now_us(), passed_us = now_us - std::exchange(last_us, now_us);
        if (client) client->frame(static_cast<double>(passed_us) / 1e6);
    }
    bool is_in(std::string_view name) const {
        return client && client->game.channel.is_live() && client->area.name == name;
    }
    bool is_home() const { return client && client->game.channel.is_live() && client->area.name.ends_with("'s home"); }
    void step_towards(const Cell& door) {
        const auto field = FlowFieldManager::compute(*client->area.grid, door);
        const Cell here = client->me.cell;
        client->game.send("move_intent",
                          Value::object({{"entityId", client->me.id},
                                         {"direction", word_of(field[client->area.grid->index_of(here)])},
                                         {"seq", ++seq}}));
    }

    AccountSession session;
    OpenLine open_line = open_socket;  // to areas
    std::unique_ptr<ClientMain> client;
    std::string lost;
    int seq = 0;
    std::int64_t last_us = Clock::now_us();
};

struct RealRealm : testing::Test {
    RealRealm() : quiet([this](Log::Level, std::string_view line) { log += std::string(line) + "\n"; }) {
        std::filesystem::remove_all(folder);
        PlayerFiles::set_root(folder);
        open("0");
    }
    ~RealRealm() override {
        realm.reset();
        std::filesystem::remove_all(folder);
        if (HasFailure()) std::fputs(log.c_str(), stderr);
    }

    void open(const std::string& at) {
        realm = begin("realm", at);
        port = std::to_string(std::stoi(heard(*realm, "Open on port ")));
    }
    std::unique_ptr<Program> begin(const std::string& name, const std::string& at) const {
        const std::filesystem::path programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        std::filesystem::create_directories(folder + "/" + name);
        return std::make_unique<Program>(
            std::vector<std::string>{programs / "local_realm", "--port=" + at, "--folder=" + folder + "/" + name,
                                     "--content=" + content, "--site=" + folder + "/site"});
    }
    // What a realm prints behind these words.
    std::string heard(Program& from, const std::string& words) {
        std::optional<std::string> line;
        const bool said = until([&] { return (line = from.line()) && line->find(words) != std::string::npos; });
        EXPECT_TRUE(said) << words;
        return said ? line->substr(line->find(words) + words.size()) : "0";
    }
    std::string director() const { return "ws://127.0.0.1:" + port; }
    void sign_up(Guest& guest, const std::string& label) {
        const Task<std::string> signed_up = StandAlone::sign_in(
            guest.session, Arguments(std::vector<std::string>{"--director=" + director(), "--label=" + label}));
        ASSERT_TRUE(until([&] { return signed_up.done(); }));
        ASSERT_EQ(signed_up.result(), "");
    }

    // While the realm is closed. The guests sign in again by themselves.
    void rewrite_accounts(const std::function<void(Value& account)>& rewrite) {
        rewrite_records([&](Value& records) {
            Value& accounts = records.set("accounts", records["accounts"]);
            ASSERT_EQ(accounts.size(), guests.size());
            for (Value& account : accounts.items()) rewrite(account);
        });
    }
    void rewrite_records(const std::function<void(Value& records)>& rewrite) {
        realm->send(SIGTERM);
        realm->wait();
        for (Guest* guest : guests)
            ASSERT_TRUE(until([&] { return !guest->session.director.is_open(); }));  // else they ask over the old link
        const std::string path = folder + "/realm/realm/realm.json";
        Value records = Json::read(NativeFiles::read(path).content).value_or(Value());
        rewrite(records);
        NativeFiles::write(path, Json::write(records));
        open(port);
        for (Guest* guest : guests)
            ASSERT_TRUE(until([&] {
                return guest->session.director.is_open() && guest->session.state() == AccountSession::SIGNED_IN;
            }));
    }

    bool until(const std::function<bool()>& so, std::int64_t within_ms = 30'000) {
        const std::int64_t end_ms = Clock::now_ms() + within_ms;
        while (!so()) {
            if (Clock::now_ms() > end_ms) return false;
            Net::wait(5000);
            for (Guest* guest : guests) guest->frame();
            Tasks::run_frame();
        }
        return true;
    }

    const std::string folder = own_folder("real-realm");
    std::string content = "content";
    std::string port;
    std::unique_ptr<Program> realm;
    std::vector<Guest*> guests;
    std::string log;
    const Log::Catch quiet;
};
