// Many files in one, to be laid over the game's own.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

class Pack {
public:
    // Nothing unless every file that its index names lies within it.
    static std::shared_ptr<const Pack> open(const std::string& path);

    ~Pack();
    Pack(const Pack&) = delete;
    Pack& operator=(const Pack&) = delete;

    bool has(std::string_view path) const { return _places.find(path) != _places.end(); }
    std::optional<std::string> read(std::string_view path) const;
    bool lies_below(std::string_view folder) const;  // every file

private:
    explicit Pack(int file) : _file(file) {}
    bool _read_index();
    std::optional<std::string> _part(std::int64_t at, std::int64_t size) const;

    int _file;  // stays open: the pack may be deleted while it is in use
    std::map<std::string, std::pair<std::int64_t, std::int64_t>, std::less<>> _places;
};
