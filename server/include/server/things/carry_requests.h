// What the director is asked about carried things: one question for each account, until it is answered or given up.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/value.h"
#include "rules/world/cell.h"
#include "server/names.h"

class AreaServer;
struct ComplexItem;
struct Question;

class CarryRequests {
public:
    static constexpr std::int64_t TIMEOUT_MS = 8000;
    static constexpr int MAX_TRIES = 3;

    explicit CarryRequests(AreaServer& area) : _area(area) {}

    // On behalf of that body.
    void pick_up(const ComplexItem& body, const std::string& carryable);
    void put_down(const ComplexItem& body, const std::string& carryable, const Cell& cell, Way facing,
                  bool afloat = false);
    void burn(const ComplexItem& body, const std::string& carryable);

    bool is_waiting(const AccountId& account) const { return _waiting.contains(account); }
    bool concerns(const std::string& carryable) const;
    bool puts_away(const std::string& carryable) const;  // somebody has put it down, or it is lost
    // Whether somebody still waits for that answer: a question that was given up may be answered later.
    bool settle(const Question* answered);
    void sweep();

private:
    struct Request {
        std::string type, carryable, question;
        PeerId peer = 0;  // 0: nobody drove the body
        std::int64_t sent_ms = 0;
        int tries = 1;
    };
    void _ask(std::string_view type, const ComplexItem& body, const std::string& carryable,
              Value more = Value::object());
    void _give_up(const AccountId& account);

    AreaServer& _area;
    std::unordered_map<AccountId, Request> _waiting;
};
