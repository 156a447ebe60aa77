// The title: the village, the way in, and what keeps the player from it. It decides nothing: every press leaves as a
// signal, but for the game's link and the update of an old build.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "client/link/join_rules.h"
#include "scene/tween.h"
#include "ui/control.h"

class AccountSession;
class Button;
class Label;
class PlayerState;
class ProgressRule;
class RealmNoticeBox;
class ShareButton;

class TitleScreen final : public Control {
public:
    // Without a session it looks as it does to somebody who is signed in.
    explicit TitleScreen(const PlayerState* state = nullptr, AccountSession* session = nullptr);

    void set_realm_name(const std::string& name);

    // A realm that is full or closed stands in the way. At that time the next try is asked for, but not while another
    // screen lies over this one. -1: it isn't tried by itself.
    void show_realm_notice(const JoinRefusal& refusal, std::int64_t retry_at_ms = -1);
    void clear_realm_notice();
    bool has_realm_notice() const;

    // What the player has to wait for; empty: nothing any more.
    void set_preparing(const std::string& words);
    bool is_preparing() const { return !_preparing.empty(); }
    void set_progress(float share);  // from 0 to 1; below it: there is none to show

    // Until the player has been away and is back.
    void show_notice(const std::string& words);
    const std::string& notice() const { return _notice; }
    void clear_notice();

    std::shared_ptr<Tween> dissolve(double seconds);  // and goes

    Signal<> start_pressed;
    Signal<> signup_pressed;
    Signal<> account_pressed;
    Signal<> signin_pressed;
    Signal<> realm_pressed;  // by developers, and by whoever has left the build's own realm
    Signal<> realm_retry;    // by the player, or by itself
    Signal<> realm_choose;
    Signal<> realm_offline;  // the run meanwhile

protected:
    void on_enter() override;
    void on_resize() override { _arrange(); }
    void on_shown(bool shown) override;

private:
    struct Face;  // what the two buttons at the top say

    Face _face() const;
    void _show_face();
    bool _lets_choose_realm() const;
    void _show_realm();
    void _say(const std::string& words);
    void _press_primary();
    void _press_ghost();
    void _watch_device();
    void _arrange();

    const PlayerState* _state;
    AccountSession* _session;

    Control& _room;  // within notches; upright all in it is larger
    Button& _primary;
    Button& _ghost;
    Control& _wordmark;
    Label& _footer;
    Button& _realm;
    ShareButton& _share;
    RealmNoticeBox& _realm_notice;
    ProgressRule& _progress;

    std::string _preparing;
    std::string _notice;
    std::string _notice_when_left;
};
