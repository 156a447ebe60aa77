// What the director is asked, until he has answered: which answer belongs to which question.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/ordered_map.h"
#include "core/value.h"

struct Question {
    std::string id;  // of its envelope, which the answer repeats
    std::string type;
    Value payload;
    bool repeats = true;  // with every new registration
    int link = 0;         // the one on which it last went out; 0: none yet
    std::int64_t sent_ms = 0;
};

class Questions {
public:
    using Open = OrderedMap<std::string, Question>;  // by id, oldest first

    Question& add(Question question) {
        const std::string id = question.id;
        return _open.set(id, std::move(question));
    }
    Question* find(const std::string& id) { return _open.find(id); }
    void close(const std::string& id) { _open.erase(id); }
    Open& open() { return _open; }
    const Open& open() const { return _open; }

    // What a director means who names no question: the oldest of that type and body that went out on his link.
    const Question* oldest(std::string_view type, const Value& answer, int link) const;

private:
    Open _open;
};
