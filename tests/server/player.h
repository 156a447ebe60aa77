// One player on ground of the test's own, who acts and hears.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "rules/grids.h"
#include "server/test_area.h"

struct Meadow : TestArea {
    explicit Meadow(std::initializer_list<std::string_view> rows, const Cell& at,
                    std::vector<std::string> arguments = {})
        : TestArea(Value::object(), std::move(arguments)) {
        area.grid = grid_of(rows);
        area.authored_ground = area.grid.ground;
        area.config.jump = true;
        ada = join_at("ada", at);
        forget();
    }
    PeerId join_at(std::string_view account, const Cell& at) {
        const PeerId peer = join(account);
        body(account).grid_position = at;
        return peer;
    }

    void queue(std::string_view type, std::string_view direction, bool running = false) {
        say_raw(ada, Protocol::encode(
                         type, "q",
                         Value::object(
                             {{"entityId", "p-ada"}, {"direction", direction}, {"seq", ++seq}, {"running", running}})));
    }
    // Why it was refused; empty when it was not.
    std::string ask(std::string_view type, std::string_view direction, bool running = false) {
        queue(type, direction, running);
        tick();
        const Value& refusal = heard(ada).last("intent_rejected");
        return int_of(refusal, "seq") == seq ? text_of(refusal, "reason") : "";
    }
    std::string step(std::string_view direction, bool running = false) {
        return ask("move_intent", direction, running);
    }
    std::string jump(std::string_view direction, bool running = false) {
        return ask("jump_intent", direction, running);
    }

    // What a player is told of something done with a thing: the reason of a refusal, or else the action.
    std::string handle(PeerId peer, std::string_view type, std::string_view thing = {}) {
        heard(peer).clear();
        say(peer, type, Value::object({{"entityId", thing}}));
        return result(peer);
    }
    std::string result(PeerId peer) {
        const Value& told = heard(peer).last("carry_result");
        return text_of(told, flag_of(told, "ok") ? "action" : "reason");
    }
    // The director answers the last question of that type, after all.
    void answer(std::string_view question, Value more = Value::object({{"ok", true}})) {
        Value payload = asked().last(question);
        for (auto& [key, value] : more.entries()) payload.set(key, std::move(value));
        tell(std::string(question) + "_result", payload);
    }
    std::size_t times_asked(std::string_view question) { return asked().of(question).size(); }

    Cell cell() { return body("ada").grid_position; }
    // As everybody sees it.
    Value row_of(std::string_view id) {
        run_ms(100);
        for (const Value& row : heard(ada).last("area_update")["entities"].items())
            if (text_of(row, "entityId") == id) return row;
        return {};
    }

    PeerId ada;
    int seq = 0;
};
