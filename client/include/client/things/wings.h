// The shape that the player wears, and its wings. Taking off and landing are seen at once; the area may take them back.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/signal.h"
#include "core/value.h"

class ClientMain;

enum class JumpDoes : unsigned char { JUMP, FLY, LAND };

class Wings {
public:
    explicit Wings(ClientMain& client);

    const std::string& form() const { return _form; }  // a kind; empty: the person
    bool on_wing() const { return _on; }
    std::optional<int> flight_level() const { return _on ? std::optional(_level) : std::nullopt; }

    // What the jump button does; nothing where there is none.
    static std::optional<JumpDoes> jump_button(std::string_view form, bool may_jump, bool on_wing);
    std::optional<JumpDoes> jump_button_here() const;

    void request_fly();
    void request_land();

    Signal<const std::string&> local_form_changed;
    Signal<bool> local_wing_changed;
    Signal<const std::string&> wing_notice;  // why the player doesn't fly, land or jump

    void take_own(const Value& row);
    bool awaits_answer() const { return _asked.has_value(); }  // until then, rows tell of what was before

private:
    void _ask(std::string_view type, bool on, int level);
    void _hear_answer(std::int64_t seq, bool taken, const Value& answer);
    void _show() const;
    void _wear(const std::string& form);
    void _spread(bool on, int level);

    ClientMain& _client;
    std::string _form;
    bool _on = false;
    int _level = 0;
    std::optional<std::int64_t> _asked;  // the number of the take-off or landing that isn't answered yet
};
