// Lines to standard output; warnings and errors to their own channel.
#pragma once

#include <functional>
#include <string_view>

#include "core/text.h"

namespace Log {

enum class Level { LINE, WARNING, ERROR };

void write(Level level, std::string_view text);
void tell_time();  // before each line, from now on: for logs that are read later

template <class... Args>
void line(std::string_view pattern, const Args&... args) {
    write(Level::LINE, Text::format(pattern, args...));
}
template <class... Args>
void warning(std::string_view pattern, const Args&... args) {
    write(Level::WARNING, Text::format(pattern, args...));
}
template <class... Args>
void error(std::string_view pattern, const Args&... args) {
    write(Level::ERROR, Text::format(pattern, args...));
}

using Sink = std::function<void(Level, std::string_view)>;

// While it lives, what is logged goes to the sink as well, and to the console only when `quiet` is false.
class Catch {
public:
    explicit Catch(Sink sink, bool quiet = true);
    ~Catch();
    Catch(const Catch&) = delete;
    Catch& operator=(const Catch&) = delete;

private:
    Sink _sink;
    bool _quiet;
    Catch* _outer;
    friend void write(Level, std::string_view);
};

}  // namespace Log
