// A line over which everything takes its time, and nothing overtakes anything.
#pragma once

#include <algorithm>
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "client/line.h"
#include "core/clock.h"
#include "core/random.h"

class SlowLine final : public RealmLine {
public:
    struct Delay {
        std::int64_t least_ms, most_ms;
    };
    SlowLine(std::unique_ptr<RealmLine> line, Delay delay) : _line(std::move(line)), _delay(delay) {}

    void poll() override {
        _line->poll();
        while (auto frame = _line->next()) _hold(_coming, std::move(*frame));
        while (const auto frame = _due(_going)) _line->send(*frame);
    }
    SocketClient::State state() const override { return _line->state(); }
    std::optional<std::string> next() override { return _due(_coming); }
    Net::Error send(std::string frame) override {
        _hold(_going, std::move(frame));
        return Net::Error::NONE;
    }
    void close() override { _line->close(); }
    Net::Error error() const override { return _line->error(); }

private:
    struct Later {
        std::int64_t due_ms;
        std::string frame;
    };
    void _hold(std::deque<Later>& frames, std::string frame) {
        const std::int64_t due_ms = Clock::now_ms() + _chance.whole(_delay.least_ms, _delay.most_ms);
        frames.push_back({frames.empty() ? due_ms : std::max(due_ms, frames.back().due_ms), std::move(frame)});
    }
    static std::optional<std::string> _due(std::deque<Later>& frames) {
        if (frames.empty() || frames.front().due_ms > Clock::now_ms()) return std::nullopt;
        std::string frame = std::move(frames.front().frame);
        frames.pop_front();
        return frame;
    }

    std::unique_ptr<RealmLine> _line;
    Delay _delay;
    Random _chance{5};
    std::deque<Later> _going, _coming;
};
