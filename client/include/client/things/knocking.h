// Doors of other people's houses, and of one's own: the way there, the knock, and who waits outside.
#pragma once

#include <optional>
#include <string>

#include <glm/vec2.hpp>

#include "client/client_feature.h"
#include "core/signal.h"
#include "core/value.h"
#include "rules/world/cell.h"

class ClientMain;
struct House;

class Knocking final : public ClientFeature {
public:
    explicit Knocking(ClientMain& client);

    void knock_at(int x, int y);  // a house's anchor, as everywhere here
    void knock_declined();
    void answer_knock(const std::string& knock_id, bool let_in);

    bool is_entering() const { return !_entering.empty(); }  // a house, whose door hasn't opened yet
    std::string take_entered_name();  // of the house that the player is about to go into; empty: of none

    Signal<const std::string&, int, int> house_knock_offer;              // whose house was tapped, and which
    Signal<const std::string&, const std::string&> house_knock_request;  // a knock, and who it is
    Signal<const std::string&> house_knock_gone;                         // the same knock
    Signal<const std::string&> house_notice;

    void frame();
    void passage_refused() override { _entering.clear(); }  // by another door, onto which the last step led
    void area_forgotten() override;

private:
    const House* _house_at(const glm::vec2& at) const;
    bool _take_tap(const glm::vec2& at);
    void _walk_to(const Cell& house, bool to_enter);
    void _knock(const Cell& house);
    void _enter(const Cell& house);
    void _outline(const std::optional<Cell>& house) const;
    void _hear_result(const Value& told);

    ClientMain& _client;
    bool _walks = false;  // to a door
    std::optional<Cell> _knocked_at;
    std::string _entering;
};
