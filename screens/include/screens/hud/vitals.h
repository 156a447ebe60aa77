// How the player is, at the top left: a heart with what is left of it, and below it the breath, while some is spent.
#pragma once

#include "ui/label.h"
#include "ui/layouts.h"

class PlayerState;

class Vitals final : public Column {
public:
    static constexpr glm::vec2 TOP_LEFT_AT{14, 12};

    explicit Vitals(PlayerState* state);  // which it follows

    void set_health(int current, int most);
    void set_stamina(double fraction);
    // The health that was just lost is red for a moment. Blows that come fast don't shake the heart each time.
    void pulse_health(bool again = false);

    static Colour stamina_colour(double fraction);  // from green to amber

private:
    void _paint_health(Pen& pen) const;
    void _paint_stamina(Pen& pen) const;
    void _show_stamina();

    Panel& _pill;
    Row& _health_line;
    Control& _heart;
    Control& _health_bar;
    Label& _number;
    Row& _breath;
    Control& _breath_bar;

    float _health = 0, _was = 0;  // before the last change
    float _lost = 0;              // how far the red reaches
    double _stamina = 1;
    bool _breath_wanted = false;
};
