// Why the realm lets nobody in, when it is tried again, and what else there is to do.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "client/link/join_rules.h"
#include "ui/button.h"
#include "ui/label.h"

class RealmNoticeBox final : public Panel {
public:
    static constexpr float LEAST_WIDTH = 470;

    RealmNoticeBox();

    void tell(const JoinRefusal& refusal, std::int64_t retry_at_ms);
    void clear();
    void stop_counting();
    const std::string& kind() const { return _kind; }  // "full", "closed", or "" when there is nothing to tell
    void set_columns(int count);                       // of the ways on

    Signal<> retry;  // asked for by the player, or once when it is time
    Signal<> choose;
    Signal<> run;  // meanwhile

private:
    void _tick();
    void _try_in_time();

    Column& _rows;
    Label& _words;
    Label& _countdown;
    Grid& _ways;
    Button& _again;
    Button& _other;
    Button& _offline;
    std::string _kind;
    std::int64_t _retry_at_ms = -1;
    std::shared_ptr<Timer> _seconds;
};
