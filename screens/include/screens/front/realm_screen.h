// The realms that the player can go to, how they do, and the place for an invite. It takes nobody anywhere: that is for
// whoever hears its signals.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "client/site/realm_directory.h"
#include "screens/framed_screen.h"
#include "screens/front/realm_rows.h"

class InviteBlock;
class Label;
class Scroller;
class Column;

class RealmScreen final : public FramedScreen {
public:
    static constexpr float ROW_HEIGHT = 56;

    struct Options {
        std::string current;          // where the player is
        Value::Array alternatives{};  // that a refusal has named
        bool dev = false;             // the player is a developer
        bool under_13 = false;
        std::string build_default{};  // "": as this build has it
        std::string own{};            // of this run; "": the build's default
    };
    RealmScreen(RealmDirectory& directory, Options options);

    Signal<const std::string&> chosen;                              // its director
    Signal<const std::string&, const std::string&> invite_entered;  // where it leads, and the code

    // For development: as if the player had opened it, and typed so far.
    void debug_open_invite(const std::string& code = {}, const std::string& address = {});

protected:
    void on_resize() override;

private:
    struct Told {
        Label* word = nullptr;
        Label* name = nullptr;  // of a realm that names itself
    };

    void _add_row(Column& list, const RealmChoice& row);
    void _show_info(const std::string& director, const std::optional<RealmInfo>& info);

    const Options _options;
    std::map<std::string, Told> _told;
    Scroller& _window;
    Column& _column;
    InviteBlock* _invites = nullptr;
};
