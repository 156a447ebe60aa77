#include "server/bodies/forms.h"

#include "core/lists.h"
#include "core/log.h"
#include "rules/spells/spells.h"
#include "rules/wire/row_writer.h"
#include "server/area_server.h"
#include "server/bodies/flight.h"
#include "server/bodies/resting.h"
#include "server/door/join_desk.h"
#include "server/realm/control_link.h"

Forms::Forms(AreaServer& area) : _area(area) {
    area.director->on_answer("form_set_result", "form_set", [](const Question*, const Value&) {});
}

// Whoever finds no ground to come down to goes home: in the new shape, of which the director has heard by then.
void Forms::change(ComplexItem& body, const std::string& form) {
    _area.resting->get_up(body);
    body.set_form(form);
    Log::line("[world %s] %s is %s now", _area.settings.area_id, body.id, form.empty() ? "themselves" : form);
    if (!_area.settings.standalone()) {
        std::string& asked = _asked[body.account_id];
        _area.director->give_up(asked);
        asked = _area.director->ask("form_set", Value::object({{"accountId", body.account_id}, {"form", body.form}}));
    }
    _area.flight->end(body);
}

// Only a shape that some spell gives: any other word is one's own.
void Forms::came_in(const Peer& /*peer*/, ComplexItem& body, const JoinGrant* grant) {
    if (!grant) return;
    const std::string form = holds(Spells::transform_kinds(), grant->form) ? grant->form : "";
    if (form == body.form) return;
    _area.resting->get_up_quietly(body);
    body.set_form(form);
    _area.flight->lose_wings(body.id);
}

void Forms::add_to_welcome(const ComplexItem& body, RowWriter& welcome) const {
    if (!body.form.empty()) welcome.add("form", body.form);
}
