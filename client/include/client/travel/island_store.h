// The grounds of neighbouring areas, and the islands that were made of them: for as long as the game runs, and on the
// device.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/travel/island_build.h"
#include "core/value.h"

class IslandStore {
public:
    static constexpr std::size_t KEEP = 24;  // grounds

    void use_realm(const std::string& director_url);  // and what is kept of it here

    // By the name that the realm has for a ground: the newest of each area. One that doesn't fit its size is passed
    // over.
    void remember(const std::string& digest, const std::string& area_id, GroundPlan ground);
    std::shared_ptr<const GroundPlan> ground(const std::string& digest);
    Value claims() const;  // the digest of what is held of each area: the realm needn't send that again

    std::shared_ptr<const BuiltIsland> built(const std::string& digest) const;
    void keep(const std::string& digest, std::shared_ptr<const BuiltIsland> island);
    std::string file_of(const std::string& digest) const;  // "" where none are kept

    // Writes what has come since the last time, in steps for any thread.
    class Saving {
    public:
        bool step();  // whether there is more to do
        bool failed() const { return _failed; }

    private:
        friend class IslandStore;
        struct Row {
            std::string digest;
            Value told;  // all but the ground
            std::shared_ptr<const GroundPlan> ground;
        };
        std::string _realm, _path, _text;
        std::vector<Row> _rows;
        std::size_t _written = 0;
        std::vector<std::string> _islands;  // files that stay
        bool _failed = false;
    };
    bool is_saved() const { return !_unsaved; }
    Saving save();
    void note_failed() { _unsaved = true; }

private:
    struct Entry {
        std::string area;
        std::int64_t seen = 0;  // the last that was asked for has the highest
        std::shared_ptr<const GroundPlan> ground;
        std::shared_ptr<const BuiltIsland> built = nullptr;
    };
    void _read();
    void _drop_oldest();
    std::string _path() const;

    std::string _realm;                     // a key of its own; "" while there is none
    std::map<std::string, Entry> _entries;  // by digest
    std::int64_t _seen = 0;
    bool _unsaved = false;
};
