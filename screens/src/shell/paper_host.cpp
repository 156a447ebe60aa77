#include "screens/shell/paper_host.h"

#include "client/area/arrival.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/session/account_data.h"
#include "client/session/account_session.h"
#include "client/spells/spell_placing.h"

PaperHost::PaperHost(ClientMain& client, PlayerState& state, Control& over)
    : _client(client), _state(state), _over(over) {}

// The world hears nothing while one is open.
void PaperHost::_hold_back() { _client.controls->hold_back(Controls::PAPER, _quests || _map); }

void PaperHost::open_quests(const std::string& only) {
    if (_quests) return;
    _client.placing->cancel_placing();
    QuestsPanel& panel = _over.make<QuestsPanel>(_state, only);
    _quests = panel;
    panel.closed.connect(_life, [this] {
        if (_quests) _quests->free_later();
        _quests = nullptr;
        _hold_back();
    });
    _hold_back();
    _questions.start(_client.session.data->get_quests());  // it follows the answer
}

void PaperHost::open_map() {
    _client.session.data->send_seen("world-map");
    if (_map) return;
    _client.placing->cancel_placing();
    WorldMapScreen& map = _over.make<WorldMapScreen>(_client.arrival->current_area_info());
    _map = map;
    map.closed.connect(_life, [this] {
        if (_map) _map->free_later();
        _map = nullptr;
        _hold_back();
    });
    _hold_back();
    map.load(_client.session.director.url, _client.session.account().session_token);
}

void PaperHost::close() {
    if (_quests) _quests->free_later();
    if (_map) _map->free_later();
    _quests = nullptr;
    _map = nullptr;
    _hold_back();
}
