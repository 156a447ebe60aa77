/*
 * Shows how the connection stands, as a small pill in the corner and as a panel with the details.
 * Both are fed whole status values through show. The pill redraws only when its words or colour
 * change, and can be pressed only while something is wrong. The panel keeps the last status even
 * when closed, writes it out on opening, and leaves the sending of diagnostics to its owner.
 */
#include "screens/hud/connection_pill.h"

#include "client/theme/tev_ui.h"
#include "core/text.h"

using namespace TevUI;

// --- The pill ---

ConnectionPill::ConnectionPill()
    : _line(make<Row>(6)),
      _dot(_line.make<Control>()),
      _state(_line.make<Label>("…", label_settings(pixel_font(), 13, LEAF_BRIGHT))),
      _colour(LEAF_BRIGHT) {
    set_name("ConnectionPill");
    pin({1, 1}, {-12, -10});
    _dot.set_least_size(glm::vec2(11));
    _dot.set_align(Align::BEGIN, Align::CENTRE);
    _dot.set_drawing([this](Pen& pen) {
        pen.disc(pen.size() / 2.0f, 5, _colour);
        pen.circle(pen.size() / 2.0f, 5, GOLD_OUTLINE, 1.5f);
    });
    ConnectionStatus unknown;
    unknown.state = "…";
    // This first call isn't dropped as unchanged, though the words are already there: the unknown
    // state is GOLD while _colour begins as LEAF_BRIGHT. So the box, the opacity and the pointer
    // get set from the start.
    show(unknown);
}

Colour ConnectionPill::connection_colour(std::string_view state) {
    if (state == "LIVE") return LEAF_BRIGHT;
    // Any state not named here, also one still unknown, is GOLD.
    return state == "DEAD" || state == "LOST" ? CINNABAR : GOLD;
}

std::string ConnectionPill::connection_text(const ConnectionStatus& status) {
    // The seconds are added only when not live and above zero: "LOST" with 7 becomes "LOST 7s",
    // with 0 it stays "LOST".
    if (status.state == "LIVE" || status.stall_seconds <= 0) return status.state;
    return Text::format("%s %ds", status.state, status.stall_seconds);
}

void ConnectionPill::show(const ConnectionStatus& status) {
    const std::string words = connection_text(status);
    const Colour colour = connection_colour(status.state);
    if (words == _state.text() && colour == _colour) return;
    const bool quiet = status.state == "LIVE";
    _colour = colour;
    _dot.redraw();
    _state.set_text(words);
    _state.set_colour(colour);
    // The quiet box is clear but keeps the same border width and padding, so the words don't move
    // when the frame appears.
    set_box(quiet ? TevUI::box({0, 0, 0, 0}, {0, 0, 0, 0}, 2, 999, {11, 5, 13, 5})
                  : TevUI::box(PLUM.with_alpha(0.88f), GOLD, 2, 999, {11, 5, 13, 5}));
    set_opacity(quiet ? 0.6f : 1);
    set_disabled(quiet);
    set_pointer(quiet ? Pointer::IGNORES : Pointer::STOPS);
}

// --- The details ---

ConnectionPanel::ConnectionPanel() : Panel(TevUI::box(PLUM, GOLD, 3, 12, 19)) {
    set_name("ConnectionPanel");
    pin({0.5f, 0.5f});
    set_pointer(Pointer::STOPS);
    set_visible(false);

    Column& rows = make<Column>(10);
    rows.make<Label>("Connection", label_settings(pixel_font(), 18, GOLD_LABEL));
    Row& columns = rows.make<Row>(16);
    // These eight lines stand beside the eight that details joins, matched by order alone: a line
    // added, moved or wrapped in one must be so in the other, or the values stand beside the wrong
    // names.
    columns.make<Label>("Game channel\nDirector\nLast frame\nUnanswered\nRound trip\nArea\nBuild\nDevice",
                        label_settings(nullptr, 13, TAB_INACTIVE));
    _details = &columns.make<Label>("", label_settings(nullptr, 13, PANEL_TEXT));

    Row& buttons = rows.make<Row>(10);
    Button& send = buttons.make<Button>("Send diagnostics");
    style_button(send, TevUI::box(GOLD, GOLD_OUTLINE, 2, 8, {14, 8}), pixel_font(), 14, INK);
    send.pressed.connect([this] { send_requested(); });
    Button& close = buttons.make<Button>("Close");
    style_button(close, TevUI::box(PANEL_RULE, GOLD, 2, 8, {14, 8}), pixel_font(), 14, PANEL_TEXT);
    close.pressed.connect([this] { set_open(false); });
    _result = &rows.make<Label>("", label_settings(nullptr, 12, GOLD));
}

void ConnectionPanel::set_open(bool open) {
    set_visible(open);
    if (!open) return;
    // The result of an earlier sending is wiped, and the details are written here because show
    // skips them while the panel is closed.
    _result->set_text("");
    _details->set_text(details(_last));
}

void ConnectionPanel::show(const ConnectionStatus& status) {
    _last = status;
    if (visible()) _details->set_text(details(_last));
}

void ConnectionPanel::show_diagnostics_result(bool sent) {
    _result->set_colour(sent ? LEAF_BRIGHT : GOLD);
    _result->set_text(sent ? "Sent." : "Couldn't send — no connection to the realm.");
}

std::string ConnectionPanel::details(const ConnectionStatus& status) {
    const auto ms = [](std::int64_t time, const char* pattern) {
        // A time below zero means there is none yet: -1 gives a dash, while 0 is a real value and
        // gives "0 ms ago".
        return time < 0 ? std::string("—") : Text::format(pattern, time);
    };
    const auto known = [](const std::string& text) { return text.empty() ? "—" : text; };
    return Text::join(
        {ConnectionPill::connection_text(status), status.director, ms(status.last_frame_age_ms, "%d ms ago"),
         Text::format("%d (oldest %d ms)", status.unacked, status.unacked_age_ms), ms(status.rtt_ms, "%d ms"),
         known(status.area), known(status.build), known(status.platform)},
        "\n");
}
