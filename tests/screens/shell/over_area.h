// A player in an area with the HUD, and whatever the test puts over it.
#pragma once

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "engine/ui/screen_fixture.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"
#include "screens/shell/hud_gate.h"
#include "screens/shell/reveals.h"
#include "screens/spells/spell_book_place.h"

struct OverArea : ScreenTest {
    OverArea() {
        visitor.come();
        visitor.client().scene->show_in(scene.root());
        scene.draws = false;
        state.set_inventory({{2, 5}, {21, 3}});
    }
    ~OverArea() override { layer.free_now(); }  // it reads what ends here

    void pass(std::int64_t ms) {
        visitor.realm.run_ms(ms);
        frame(static_cast<double>(ms) / 1000);
    }
    std::string said() const { return hud.toast.visible() ? hud.toast.first<Label>()->text() : ""; }
    bool sent(const char* type) {
        const bool found = holds(visitor.realm.heard, type);
        visitor.realm.heard.clear();
        return found;
    }
    bool is_held_back() { return visitor.client().controls->is_held_back(); }

    Visitor visitor;
    PlayerState state;
    SpellBookPlace place;
    Hud& hud = layer.make<Hud>(&state);
    HudGate gate;
    NewsGate news;
    Reveals reveals{layer, hud, state, news};
};
