/*
 * Opens the quests panel and the world map over the screen, one of each at most, if Covers allows
 * it. Covers and the paper's own closed signal get the same put_away, so both ways of closing free
 * the paper and report it to Covers.
 */
#include "screens/shell/paper_host.h"

#include "client/area/arrival.h"
#include "client/client_main.h"
#include "client/session/account_data.h"
#include "client/session/account_session.h"

PaperHost::PaperHost(ClientMain& client, PlayerState& state, Control& over)
    : _client(client), _state(state), _over(over) {}

PaperHost::~PaperHost() {
    _close(_quests, Covers::QUESTS);
    _close(_map, Covers::MAP);
}

void PaperHost::open_quests(const std::string& only) {
    const auto put_away = [this] { _close(_quests, Covers::QUESTS); };
    if (_quests || !_client.covers->open(Covers::QUESTS, put_away)) return;
    QuestsPanel& panel = _over.make<QuestsPanel>(_state, only);
    _quests = panel;
    panel.closed.connect(_life, put_away);
    _questions.start(_client.session.data->get_quests());  // it follows the answer
}

void PaperHost::open_map() {
    // Sent even when the map is already open or Covers refuses it.
    _client.session.data->send_seen("world-map");
    const auto put_away = [this] { _close(_map, Covers::MAP); };
    if (_map || !_client.covers->open(Covers::MAP, put_away)) return;
    WorldMapScreen& map = _over.make<WorldMapScreen>(_client.arrival->current_area_info());
    _map = map;
    map.closed.connect(_life, put_away);
    map.load(_client.session.director.url, _client.session.account().session_token);
}

template <class Paper>
void PaperHost::_close(Handle<Paper>& paper, Covers::Who which) {
    // Nothing need be open: the destructor closes both papers regardless, and Covers is told
    // either way.
    if (paper) paper->free_later();
    paper = nullptr;
    _client.covers->closed(which);
}
