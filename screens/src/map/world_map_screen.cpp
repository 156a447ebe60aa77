#include "screens/map/world_map_screen.h"

#include <algorithm>

#include "client/session/device_choices.h"
#include "client/site/file_fetch.h"
#include "client/theme/icons.h"
#include "client/theme/tev_ui.h"
#include "core/json.h"
#include "core/text.h"
#include "screens/map/sky_ground.h"

using namespace TevUI;

namespace {

constexpr float FROM_EDGE = 10, FINGER = 44;
constexpr std::int64_t PATIENCE_MS = 15'000;
constexpr const char *READING = "Reading the world…",
                     *OUT_OF_REACH = "The map lives on the game server, and we couldn't reach it.",
                     *SILENT =
                         "The world map isn't answering right now.\nNothing is wrong with the world — try again "
                         "in a minute.",
                     *STRANGE = "The world map came back in a shape we didn't recognise.";

BoxStyle pill_look() { return TevUI::box(PLUM, GOLD, 2, 999, {14, 4}); }

}  // namespace

WorldMapScreen::WorldMapScreen(Value you_are_here)
    : FullPanel("WorldMapScreen"),
      _you_are_here(std::move(you_are_here)),
      _board(make<Control>()),
      _canvas(_board.make<MapCanvas>()),
      _notice(_board.make<Panel>(TevUI::box(PLUM, GOLD, 2, 18, {18, 10}))),
      _status(_notice.make<Label>(READING, label_settings(pixel_font(), 18, PANEL_TEXT))) {
    add_at(0, std::make_unique<SkyGround>(SkyPref::look()));
    _canvas.fill();
    _notice.pin({0.5f, 0.5f});
    _status.set_text_align(TextAlign::CENTRE);

    Panel& pill = _board.make<Panel>(pill_look());
    pill.pin({0, 0}, glm::vec2(FROM_EDGE));
    Row& server = pill.make<Row>(6);
    server.make<Label>("Server", label_settings(nullptr, 12, GOLD_LABEL)).set_align(Align::FILL, Align::CENTRE);
    _server = &server.make<Label>("…", label_settings(pixel_font(), 15, GOLD_LABEL));

    // They are drawn smaller than a finger needs them.
    Button& close = _board.make<Button>();
    close.set_least_size(glm::vec2(FINGER));
    close.set_margins(2);
    close.pin({1, 0}, {-FROM_EDGE + 2, FROM_EDGE - 2});
    close.make<Panel>(TevUI::box(PLUM, GOLD, 2, 11)).add(x_icon(GOLD));
    close.marks.set("census", "map_close");
    close.pressed.connect([this] { closed(); });
    Button& recentre = _board.make<Button>();
    recentre.set_least_size({0, FINGER});
    recentre.set_margins({0, 7});
    recentre.pin({0, 1}, {FROM_EDGE, -FROM_EDGE + 7});
    Label& words = recentre.make<Panel>(pill_look()).make<Label>("Re-centre", label_settings(pixel_font(), 15, GOLD));
    words.set_text_align(TextAlign::CENTRE, Align::CENTRE);
    recentre.pressed.connect([this] { _canvas.recentre(); });
    for (Button* const button : {&close, &recentre}) button->set_focusable(false);
}

void WorldMapScreen::lay_out(const Rect& clear, float scale) {
    put(_board, clear, scale);
    _say(_status.text());
}

void WorldMapScreen::_say(const std::string& words) {
    constexpr float AROUND = 48;  // on each side
    _status.set_text(words);
    _status.set_wraps(false);
    _status.set_least_size({0, 0});
    const float room = _board.size().x - 2 * AROUND;
    if (_status.least_size().x <= room) return;
    _status.set_wraps();
    _status.set_least_size({room, 0});
}

// --- The realm's map ---

std::string WorldMapScreen::map_url(const std::string& director_url) {
    std::string url = Text::trim(director_url);
    if (url.ends_with('/')) url.pop_back();
    if (url.starts_with("wss://") || url.starts_with("ws://")) url.replace(0, 2, "http");
    return url + "/world-map.json";
}

bool WorldMapScreen::may_carry_token(const std::string& url) {
    if (url.starts_with("https://")) return true;
    for (const std::string_view here : {"http://127.0.0.1", "http://localhost"}) {
        if (!url.starts_with(here)) continue;
        std::string_view rest = std::string_view(url).substr(here.size());
        if (rest.starts_with(':')) rest.remove_prefix(std::min(rest.find_first_not_of("0123456789", 1), rest.size()));
        return rest.starts_with('/');
    }
    return false;
}

void WorldMapScreen::load(const std::string& director_url, const std::string& session_token) {
    _tasks.start(_load(map_url(director_url), session_token));
}

Task<> WorldMapScreen::_load(std::string url, std::string session_token) {
    FileFetch::Headers headers;
    if (!session_token.empty() && may_carry_token(url))
        headers.emplace_back("Authorization", "Bearer " + session_token);
    const FileFetch::Document answer = co_await FileFetch::document(url, PATIENCE_MS, std::move(headers));
    if (answer.error == Net::Error::BAD_ADDRESS) co_return _say(OUT_OF_REACH);
    if (!answer.ok()) co_return _say(SILENT);
    show(Json::read(answer.body).value_or(nullptr));
}

void WorldMapScreen::show(const Value& document) {
    if (!document.is_object()) return _say(STRANGE);
    WorldMap map = WorldMap::read(document);
    _server->set_text(map.server);
    _notice.set_visible(false);
    _canvas.show(std::move(map), _you_are_here);
}
