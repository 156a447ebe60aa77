// The area that the player is in, and all that lies over it: made at Start, gone with the way back to the title.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "client/client_main.h"
#include "core/task.h"
#include "screens/arena/arena_ui.h"
#include "screens/front/screen_flow.h"
#include "screens/hud/hud.h"
#include "screens/hud/hud_binding.h"
#include "screens/shell/area_binding.h"
#include "screens/shell/book_host.h"
#include "screens/shell/brew_host.h"
#include "screens/shell/cast_path.h"
#include "screens/shell/chest_host.h"
#include "screens/shell/door_questions.h"
#include "screens/shell/hud_gate.h"
#include "screens/shell/news_gate.h"
#include "screens/shell/paper_host.h"
#include "screens/shell/quest_feed.h"
#include "screens/shell/reveals.h"
#include "screens/shell/story_films.h"
#include "screens/shell/talk_host.h"

class TitleWarmup;
class TopRow;

class AreaHost final : public PlayedArea {
public:
    AreaHost(AccountSession& session, PlayerState& state, TitleWarmup& warmup, Layer& layer, ClientSettings settings,
             OpenLine open_line = open_socket);
    ~AreaHost();

    HudGate hud_gate;
    NewsGate news_gate;
    QuestFeed quests;
    StoryFilms films;                                               // they go on over the title
    ClientMain* client() { return _client ? &*_client : nullptr; }  // nothing on the title
    PaperHost* papers() { return _over ? &_over->papers : nullptr; }

    AreaEvents* events() override { return _client ? &_client->events : nullptr; }
    void open() override;
    void close() override;
    void leave() override;
    void say(const std::string& words, double seconds) override;

    void frame(double seconds);
    bool go_back();  // by a phone's button: whether something over the world took that

    TopRow& top_row;

private:
    void _show_hud(bool shown, HudGate::Why why);
    void _teach_to_walk();
    void _cover_with_film(bool on);

    AccountSession& _session;
    PlayerState& _state;
    TitleWarmup& _warmup;
    Layer& _layer;
    const ClientSettings _settings;
    const OpenLine _open_line;

    // What lies over the area. Each may need those above it, and goes before them.
    struct OverArea {
        OverArea(AreaHost& host, Hud& hud);

        HudBinding hud_binding;
        ArenaUI arena_ui;
        CastPath casts;
        BookHost book;
        Reveals reveals;
        BrewHost brews;
        ChestHost chests;
        DoorQuestions doors;
        AreaBinding binding;
        PaperHost papers;
        TalkHost talk;
    };

    SpellBookPlace _book_place;  // from area to area
    std::optional<ClientMain> _client;
    Handle<Hud> _hud;
    std::optional<OverArea> _over;
    Hold _arriving;                // until the player stands in the area
    Hold _flying, _flies_quietly;  // from one area to the next
    Hold _covered;                 // by a panel
    Lifetime _life;
    TaskOwner _farewells;
};
