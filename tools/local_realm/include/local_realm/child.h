// A program that the realm has started, and that never outlives it.
#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <utility>
#include <vector>

class Child {
public:
    using Environment = std::vector<std::pair<std::string, std::string>>;  // added to the realm's own

    explicit Child(std::vector<std::string> command, const Environment& more = {});
    ~Child();  // ends it at once
    Child(const Child&) = delete;
    Child& operator=(const Child&) = delete;

    // Its exit code once it is over, 128 and the signal's number when one ended it.
    std::optional<int> ended();

private:
    pid_t _id = -1;
    std::optional<int> _code;
};
