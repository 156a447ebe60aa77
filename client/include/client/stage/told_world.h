// The game's own client, and an area that tells it what a picture is to show. There is no server behind it: whoever is
// in `bodies` is there, and what else happens is told by hand.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/client_main.h"
#include "client/session/account_session.h"
#include "client/sky/atmosphere.h"
#include "client/stage/film_script.h"
#include "client/stage/played_line.h"
#include "core/lifetime.h"

class ShotScene;

class ToldWorld final : public FilmScript {
public:
    static constexpr const char* ME = "me";               // the player's own body
    static constexpr std::string_view MEADOW = "meadow";  // 24 × 24 cells of plain grass

    // Who else is there. They go cell by cell, from the moment on at which they came.
    struct Body {
        std::string id = {};
        std::string kind = "player";
        Cell cell = {};
        Value statuses = Value::array();
        int hp = 20;
        Step way{0, 0};
        int cells = 0;                 // that it goes
        int cell_ms = 200;             // for each
        Value more = Value::object();  // whatever else its row has
        double since = 0;
    };

    // The player stands there, and has arrived. Areas go by the names of their files.
    ToldWorld(ShotScene& picture, std::string_view area, const Cell& at);
    ~ToldWorld();

    std::vector<Body> bodies;
    Body& body(std::string_view id);
    Value mine = Value::object();  // of the player's own row

    ClientMain& client() { return *_client; }
    glm::vec3 place_of(const Cell& cell) const;

    void tell(std::string_view type, const Value& payload);
    void pass(double seconds);                              // before the script begins
    void await_islands();                                   // the areas around are in sight
    void walk(Way way);                                     // the player's own body
    void open_door(std::string_view area, const Cell& at);  // that it stands in: it leads there
    void hold_hour(const Atmosphere::Pose& lamps);          // else it is always day

    // --- For whoever takes the picture ---
    void settle();                           // all who are there already have come
    void step(double time) { _play(time); }  // before the frame of that time
    void place_camera();                     // where the script has one; else the player's own stays

private:
    Value _welcome() const;
    DirectorAnswer _answer_as_realm(const std::string& type);
    DirectorAnswer _answer_as_area(const std::string& type, const Value& asked);
    void _tell_news();
    void _wait_until(const std::function<bool()>& so);

    ShotScene& _picture;
    std::string _area;
    Cell _at;
    PlayedLine::Post _post;  // of the area that the player is in
    AccountSession _session;
    std::unique_ptr<ClientMain> _client;
    std::int64_t _next_news_ms = 0;
    std::size_t _neighbours = 0;
    Lifetime _life;
};
