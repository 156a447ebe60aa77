// The world map over all else. It asks the realm for it each time that it opens.
#pragma once

#include <string>

#include "core/task.h"
#include "screens/full_panel.h"
#include "screens/map/map_canvas.h"
#include "ui/button.h"
#include "ui/label.h"

class WorldMapScreen final : public FullPanel {
public:
    // Where the player is, as the area's client tells; an empty object: nowhere.
    explicit WorldMapScreen(Value you_are_here);

    Signal<> closed;

    void load(const std::string& director_url, const std::string& session_token);
    void show(const Value& document);  // at hand already

    static std::string map_url(const std::string& director_url);
    // Nobody else may read a session on its way.
    static bool may_carry_token(const std::string& url);

protected:
    void go_back() override { closed(); }
    void lay_out(const Rect& clear, float scale) override;

private:
    void _say(const std::string& words);
    Task<> _load(std::string url, std::string session_token);

    const Value _you_are_here;
    Control& _board;
    MapCanvas& _canvas;
    Panel& _notice;  // over the map
    Label& _status;
    Label* _server;
    TaskOwner _tasks;
};
