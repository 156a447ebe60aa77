// Four-legged animals: they walk or run as fast as they get along, stand, and graze now and then.
#pragma once

#include "animal.h"
#include "client/models/lies_down.h"

class FarmAnimal : public Animal, public ModelParts::Acts, public LiesDown {
public:
    struct Settings {
        float height = 0.6f;
        std::string_view walk = "Walk", run = "Run", idle = "Idle", idle_eating = "Idle_Eating";
        std::string_view attack = "Headbutt", death = "Death";
        float run_above = 2.6f;  // world units a second
        float walk_rate = 1;
        // At which its feet keep to the ground as the clips stand; else they go slower or quicker.
        float walk_pace = 1.5f, run_pace = 3.3f;
    };

    FarmAnimal(ModelFile file, const Colour& coat, const Settings& settings);

    float height() const override { return _settings.height; }
    void play_attack() override;
    void play_death() override { lie_down(false); }
    bool lie_down(bool at_once) override;
    void get_up(double seconds) override;

protected:
    void on_enter() override;
    void on_step(double seconds) override;

private:
    float _in_step(float own_pace) const;

    const Settings _settings;
    bool _is_busy = false;  // it strikes, or dies
    float _pace = 0, _rests = 0, _grazes_in;
};

class Cat final : public FarmAnimal {
public:
    static constexpr const char* FILE = "models/cat.glb";
    Cat(ModelFile file, const Colour& coat)
        : FarmAnimal(std::move(file), coat, {.height = 0.63f, .walk_pace = 3.09f}) {}
};

class Ram final : public FarmAnimal {
public:
    static constexpr const char* FILE = "models/ram.glb";
    Ram(ModelFile file, const Colour& coat) : FarmAnimal(std::move(file), coat, {.height = 0.84f}) {}
};
