// The control link to the director: registers the area, tries again when it is lost, and keeps asking what must
// not be missed.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "core/ordered_map.h"
#include "core/value.h"
#include "server/cadence.h"
#include "server/lines.h"

class AreaServer;

class ControlLink {
public:
    static constexpr std::int64_t RETRY_US = 1'000'000;
    static constexpr int MAX_RETRIES = 20;

    // Requests that outlive a lost link, in the order in which they are sent again.
    enum class Asked { CARRY_DESTROY, FORM_SET, TRANSFER, CARRY, CARRY_NEW, SPILL };

    explicit ControlLink(AreaServer& area);

    void open();
    void poll(std::int64_t elapsed_us);
    bool is_open() const { return _open; }
    bool is_registered() const { return _registered; }
    bool send(std::string frame);

    // Sent as soon as the area is registered, and again unchanged with every new registration, until it is answered.
    // A later request of the same key takes its place.
    void ask(Asked what, const std::string& key, std::string_view type, Value payload);
    void ask_again(Asked what, const std::string& key);
    void answered(Asked what, const std::string& key);
    const Value* asked(Asked what, const std::string& key) const;  // the payload, while it waits

    // For the pool, which lets the line send what it still holds.
    std::unique_ptr<DirectorLine> detach();

private:
    struct Request {
        std::string type;
        Value payload;
    };

    void _hear(const std::string& frame);
    void _welcome(const Value& payload);
    void _hear_error(const Value& payload);
    void _try_again(std::int64_t elapsed_us);
    void _send(const Request& request);
    OrderedMap<std::string, Request>& _of(Asked what) { return _requests[static_cast<std::size_t>(what)]; }

    AreaServer& _area;
    std::unique_ptr<DirectorLine> _line;
    bool _open = false;
    bool _registered = false;
    Cadence _retry{RETRY_US};
    int _retries = 0;
    std::array<OrderedMap<std::string, Request>, static_cast<std::size_t>(Asked::SPILL) + 1> _requests;
};
