// What a program was started with: arguments of the form --key=value or --key, and the environment.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

class Arguments {
public:
    Arguments() = default;
    Arguments(int count, const char* const* texts);  // of `main`
    explicit Arguments(const std::vector<std::string>& texts);

    // The last one given, "true" for a key alone; nothing when there is none. What has another form is passed over.
    const std::string* find(std::string_view key) const;
    std::string get(std::string_view key, std::string_view otherwise = "") const;
    void set(std::string_view key, std::string_view value);
    const auto& all() const { return _values; }

private:
    void _read(std::string_view text);
    std::map<std::string, std::string, std::less<>> _values;
};

std::string environment(const char* name);  // "" when it is not set
