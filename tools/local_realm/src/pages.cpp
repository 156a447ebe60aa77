#include "local_realm/pages.h"

#include <algorithm>
#include <filesystem>

#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "core/text.h"
#include "local_realm/accounts.h"
#include "local_realm/areas.h"
#include "local_realm/atlas.h"
#include "local_realm/gate.h"
#include "local_realm/invites.h"
#include "local_realm/local_realm.h"
#include "local_realm/secrets.h"

namespace {

HttpAnswer json(const Value& document) {
    HttpAnswer answer;
    answer.type = "application/json";
    answer.body = Json::write(document);
    return answer;
}

}  // namespace

Pages::Pages(LocalRealm& realm) : _realm(realm) {
    for (Key& key : _keys) key.word = Secrets::new_token();
    realm.gate.answer_http([this](const HttpQuestion& question) {
        HttpAnswer answer = _answer(question);
        if (answer.headers.empty()) answer.headers.emplace_back("Cache-Control", "no-cache");
        // A page of another realm here may ask, too.
        const auto origin = question.headers.find("origin");
        if (origin != question.headers.end() && SocketServer::is_from_here(origin->second))
            answer.headers.emplace_back("Access-Control-Allow-Origin", origin->second);
        return answer;
    });
}

std::string Pages::address_to_play(std::size_t player) const {
    return Text::format("http://127.0.0.1:%d/?play=%s%d&%s", _realm.gate.port(), _keys[player].word, player,
                        _director());
}

std::string Pages::_director() const {
    return "director=" + Text::percent_encode(Text::format("ws://127.0.0.1:%d", _realm.gate.port()));
}

void Pages::somebody_came_in() {
    for (Key& key : _keys)
        if (key.was_used) key = {Secrets::new_token()};
}

// By the session that comes along.
const Account* Pages::_asked_by(const HttpQuestion& question) const {
    constexpr std::string_view BEARER = "Bearer ";
    const auto told = question.headers.find("authorization");
    if (told == question.headers.end() || !told->second.starts_with(BEARER)) return nullptr;
    return _realm.accounts->of_session(told->second.substr(BEARER.size()));
}

HttpAnswer Pages::_answer(const HttpQuestion& question) {
    if (question.path == "/info") return json(_info());
    if (question.path == "/world-map.json") return json(_realm.atlas->world_map(_asked_by(question)));
    if (question.path == "/builder/realms/resolve") return _invited(question);
    if (question.path.starts_with("/download/")) return HttpAnswer::from_folder(_realm.settings.site, question);
    if (_realm.settings.web_page.empty()) return HttpAnswer::not_found();
    if (question.path == "/") return _game(question);
    const std::filesystem::path page(_realm.settings.web_page);
    return HttpAnswer::from_folder(page.parent_path(), question);
}

HttpAnswer Pages::_invited(const HttpQuestion& question) {
    constexpr std::string_view CODE = "code=";
    const std::string code = question.query.starts_with(CODE) ? question.query.substr(CODE.size()) : "";
    const std::optional<int> port = Invites::port_of(Text::percent_decode(code));
    if (port)
        return json(Value::object({{"slug", Text::format("port-%d", *port)},
                                   {"name", Text::format("%s, port %d", LocalRealm::NAME, *port)},
                                   {"url", Text::format("ws://127.0.0.1:%d", *port)}}));
    HttpAnswer answer = json(Value::object({{"message", "No realm on this machine opens with that code."}}));
    answer.status = 404;
    return answer;
}

// The session goes into the page itself: an address would stay in the browser's history.
HttpAnswer Pages::_game(const HttpQuestion& question) {
    HttpAnswer answer;
    if (question.query.empty()) {  // the page would look for its realm where most are
        answer.status = 302;
        answer.headers.emplace_back("Location", "/?" + _director());
        return answer;
    }
    const PlayerFiles::Found page = NativeFiles::read(_realm.settings.web_page);
    if (!page) return HttpAnswer::not_found();
    answer.type = "text/html; charset=utf-8";
    answer.body = page.content;
    // Whoever comes back from another realm has no invitation any more, and is still the same player.
    std::string arguments = R"(sessionStorage.player ?? "--player=1")";
    constexpr std::string_view INVITATION = "play=";
    const std::string invited =
        question.query.starts_with(INVITATION)
            ? question.query.substr(INVITATION.size(), question.query.find('&') - INVITATION.size())
            : "";
    const auto player = static_cast<std::size_t>(invited.empty() ? -1 : invited.back() - '0');
    if (player < LocalRealm::MOST_RESIDENTS) {
        arguments = Text::format("sessionStorage.player = \"--player=%d\"", player + 1);
        if (invited == Text::format("%s%d", _keys[player].word, player)) {
            _keys[player].was_used = true;
            arguments += Text::format(", \"--session-token=%s\"", _realm.accounts->resident_session(player));
            answer.headers.emplace_back("Cache-Control", "no-store");  // else the session would stay on the disk
        } else {
            Log::line("[realm] A browser that hasn't kept this player opens the game at %s", address_to_play(player));
        }
    }
    answer.body.insert(std::min(answer.body.find("<script"), answer.body.size()),
                       Text::format("<script>var Module = {arguments: [%s]};</script>\n", arguments));
    return answer;
}

Value Pages::_info() const {
    return Value::object({{"online", !_realm.settings.is_closed},
                          {"players", _realm.areas->players()},
                          {"maxPlayers", _realm.settings.most_players},
                          {"name", LocalRealm::NAME}});
}
