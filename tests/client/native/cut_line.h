// A line that is lost as a certain message comes or goes: hung up, or silent from then on. Of the silent one, the other
// end notices nothing.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "client/line.h"
#include "rules/wire/protocol.h"

class CutLine final : public RealmLine {
public:
    struct Cut {
        std::string at = {};  // the message's type; empty: the line holds
        bool hangs_up = false;
        std::vector<std::unique_ptr<RealmLine>> silent = {};  // that were cut so
    };
    CutLine(std::unique_ptr<RealmLine> line, Cut& cut) : _line(std::move(line)), _cut(cut) {}

    void poll() override {
        if (_line) _line->poll();
    }
    SocketClient::State state() const override { return _line ? _line->state() : _silent; }
    std::optional<std::string> next() override {
        while (auto frame = _line ? _line->next() : std::nullopt)
            if (_gets_through(*frame)) return frame;
        return std::nullopt;
    }
    Net::Error send(std::string frame) override {
        return _gets_through(frame) ? _line->send(std::move(frame)) : Net::Error::NONE;
    }
    void close() override { _line ? _line->close() : void(_silent = SocketClient::CLOSED); }
    Net::Error error() const override { return _line ? _line->error() : Net::Error::NONE; }

private:
    bool _gets_through(const std::string& frame) {
        if (!_line) return false;
        if (_cut.at.empty() || Protocol::decode(frame).type != _cut.at) return true;
        _cut.at.clear();
        if (_cut.hangs_up)
            _line->close();
        else
            _cut.silent.push_back(std::move(_line));
        return false;
    }

    std::unique_ptr<RealmLine> _line;  // nothing once it is silent
    Cut& _cut;
    SocketClient::State _silent = SocketClient::OPEN;
};
