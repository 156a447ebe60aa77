// The client's link with a real realm and real areas: it walks through a door, loses the realm and finds it again, and
// gives its body to another device.
#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>
#include <memory>

#include "client/client_main.h"
#include "client/session/account_session.h"
#include "client/session/stand_alone.h"
#include "core/clock.h"
#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "program.h"
#include "rules/flow_field_manager.h"

namespace {

class Device {
public:
    explicit Device(const std::string& director) {
        session.configure(Arguments(std::vector<std::string>{"--director=" + director}), "device");
    }
    void enter() {
        client = std::make_unique<ClientMain>(session);
        client->events.area_lost.connect([this](const std::string& words) {
            lost = words;
            client.reset();
        });
        client->start();
    }
    void frame() {
        session.frame();
        if (client) client->frame(0.01);
    }
    bool is_in(std::string_view name) const {
        return client && client->game.channel.is_live() && client->area.name == name;
    }
    void step_towards(const Cell& door) {
        const auto field = FlowFieldManager::compute(*client->area.grid, door);
        const Cell here = client->me.cell;
        client->game.send(
            "move_intent",
            Value::object({{"entityId", client->me.id},
                           {"direction", FlowFieldManager::DIR_NAMES[field[client->area.grid->index_of(here)]]},
                           {"seq", ++seq}}));
    }

    AccountSession session;
    std::unique_ptr<ClientMain> client;
    std::string lost;
    int seq = 0;
};

struct RealRealm : testing::Test {
    RealRealm() : quiet([this](Log::Level, std::string_view line) { log += std::string(line) + "\n"; }) {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder + "/realm");
        PlayerFiles::set_root(folder);
        open("0");
    }
    ~RealRealm() override {
        realm.reset();
        std::filesystem::remove_all(folder);
        if (HasFailure()) std::fputs(log.c_str(), stderr);
    }

    void open(const std::string& at) {
        const std::filesystem::path programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        realm = std::make_unique<Program>(std::vector<std::string>{
            programs / "local_realm", "--port=" + at, "--folder=" + folder + "/realm", "--content=content"});
        ASSERT_TRUE(until([&] {
            const std::optional<std::string> line = realm->line();
            const std::size_t place = line ? line->find("Open on port ") : std::string::npos;
            if (place != std::string::npos) port = std::to_string(std::stoi(line->substr(place + 13)));
            return place != std::string::npos;
        }));
    }
    std::string director() const { return "ws://127.0.0.1:" + port; }

    bool until(const std::function<bool()>& so, std::int64_t within_ms = 30'000) {
        const std::int64_t end_ms = Clock::now_ms() + within_ms;
        while (!so()) {
            if (Clock::now_ms() > end_ms) return false;
            Net::wait(5000);
            for (Device* device : devices) device->frame();
            Tasks::run_frame();
        }
        return true;
    }

    const std::string folder = std::filesystem::temp_directory_path() / ("real-realm-" + std::to_string(getpid()));
    std::string port;
    std::unique_ptr<Program> realm;
    std::vector<Device*> devices;
    std::string log;
    const Log::Catch quiet;
};

TEST_F(RealRealm, IsWalkedLostFoundAndHandedOver) {
    Device phone(director()), desk(director());
    devices = {&phone, &desk};
    const Task<bool> signed_up = StandAlone::sign_in(
        phone.session, Arguments(std::vector<std::string>{"--director=" + director(), "--label=ada"}));
    ASSERT_TRUE(until([&] { return signed_up.done(); }));
    ASSERT_TRUE(signed_up.result());
    phone.session.start_session();  // from now on it calls again by itself
    ASSERT_TRUE(until([&] { return phone.session.state() == AccountSession::SIGNED_IN; }));

    phone.enter();
    ASSERT_TRUE(until([&] { return phone.is_in("The Village of Tev"); }));

    const Cell door(23, 43);
    std::int64_t next_step_ms = 0;
    ASSERT_TRUE(until([&] {
        if (phone.is_in("Home")) return true;
        if (phone.is_in("The Village of Tev") && phone.client->me.cell != door && Clock::now_ms() >= next_step_ms) {
            phone.step_towards(door);
            next_step_ms = Clock::now_ms() + 250;
        }
        return false;
    })) << phone.client->me.cell;
    const Cell stood = phone.client->me.cell;

    realm->send(SIGKILL);
    realm->wait();
    ASSERT_TRUE(until([&] { return !phone.is_in("Home"); }));
    open(port);
    EXPECT_TRUE(until([&] { return phone.is_in("Home"); })) << phone.lost;
    EXPECT_EQ(phone.client->me.cell, stood);

    desk.session.start_session();  // the same account
    ASSERT_TRUE(until([&] { return desk.session.state() == AccountSession::SIGNED_IN; }));
    desk.enter();
    EXPECT_TRUE(until([&] { return desk.client && desk.client->game.channel.is_live() && !phone.client; }));
    EXPECT_EQ(phone.lost, "Playing on another device");
    EXPECT_FALSE(until([&] { return !desk.client || !desk.client->game.channel.is_live(); }, 2000));
}

}  // namespace
