/*
 * Answers frames locally: send() decodes one, asks the callback and queues the answer under the
 * same id, and next() hands the answers out oldest first. An empty answer type queues nothing.
 */
#include "client/stage/played_line.h"

#include "rules/wire/protocol.h"

std::optional<std::string> PlayedLine::next() {
    if (_post->empty()) return std::nullopt;
    std::string frame = std::move(_post->front());
    _post->pop_front();
    return frame;
}

Net::Error PlayedLine::send(std::string frame) {
    const Protocol::Message asked = Protocol::decode(frame);
    const DirectorAnswer answer = _answer(asked.type, asked.payload);
    if (!answer.type.empty()) _post->push_back(Protocol::encode(answer.type, asked.id, answer.payload));
    return Net::Error::NONE;
}
