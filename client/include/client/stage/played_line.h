// A line whose other end is played: each message is answered as soon as it is sent, and news can be put into its post.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "client/line.h"
#include "client/session/director_answer.h"
#include "core/value.h"

class PlayedLine final : public RealmLine {
public:
    using Post = std::shared_ptr<std::deque<std::string>>;  // what is still to be heard
    using Answer = std::function<DirectorAnswer(const std::string& type, const Value& asked)>;  // without a type: none

    explicit PlayedLine(Answer answer, Post post = std::make_shared<std::deque<std::string>>())
        : _answer(std::move(answer)), _post(std::move(post)) {}

    void poll() override {}
    SocketClient::State state() const override { return _state; }
    std::optional<std::string> next() override;
    Net::Error send(std::string frame) override;
    void close() override { _state = SocketClient::CLOSED; }
    Net::Error error() const override { return Net::Error::NONE; }

private:
    const Answer _answer;
    const Post _post;
    SocketClient::State _state = SocketClient::OPEN;
};
