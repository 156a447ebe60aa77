// A small dragon that is always in the air, and glows like an ember.
#pragma once

#include "animal.h"
#include "client/models/lies_down.h"

class LittleDragon final : public Animal, public ModelParts::Acts, public LiesDown {
public:
    static constexpr const char* FILE = "models/little_dragon.glb";

    LittleDragon(ModelFile file, const Colour& coat);

    float height() const override { return _height; }
    void play_attack() override;
    void play_death() override { lie_down(false); }
    bool lie_down(bool at_once) override;
    void get_up(double seconds) override;

protected:
    void on_enter() override;

private:
    static constexpr float SCALE = 0.18f, ALOFT_Y = 0.55f;
    static constexpr std::string_view FLY = "DragonArmature|Dragon_Flying", ATTACK = "DragonArmature|Dragon_Attack",
                                      DEATH = "DragonArmature|Dragon_Death";

    float _height;
};
