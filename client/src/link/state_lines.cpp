#include "client/link/state_lines.h"

#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "core/page.h"

void StateLines::frame(double seconds) {
    constexpr int EVERY_MS = 250;
    _passed_ms += static_cast<int>(seconds * 1000);
    if (_passed_ms < EVERY_MS) return;
    _passed_ms = 0;
    const OwnBody& me = _client.me;
    if (me.id.empty()) return;
    const LocalBody& body = *_client.body;
    const Cell& cell = body.record.grid_position;
    const std::string& label = _client.settings.label;
    std::vector<std::string> lines = {
        Text::format("CLIENT_STATE label=%s area=%s entity=%s x=%d y=%d layer=%d seq=%d pending=%d", label,
                     _client.area.id, me.id, cell.x, cell.y, me.cell.layer, body.last_seq, body.pending.size())};
    for (const auto& [id, entity] : _client.entities->all)
        lines.push_back(Text::format("CLIENT_REMOTE label=%s entity=%s x=%d y=%d layer=%d", label, id, entity.cell.x,
                                     entity.cell.y, entity.cell.layer));
    // A browser's console takes so long for each message that a hundred of them would be felt.
    if (Page::exists()) return void(Page::call("console", "log", {Text::join(lines, "\n")}));
    for (const std::string& line : lines) Log::line("%s", line);
}
