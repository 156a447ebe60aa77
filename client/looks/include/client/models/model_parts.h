// What the model of a thing may offer beyond being there: small interfaces, found by a cast.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/colour.h"
#include "core/signal.h"
#include "scene/space.h"

namespace ModelParts {

class Tall {
public:
    virtual float height() const = 0;  // told, not measured

protected:
    ~Tall() = default;
};

// Creatures.
class Acts {
public:
    virtual void play_attack() = 0;
    virtual void play_death() = 0;

protected:
    ~Acts() = default;
};

class Hovers {
public:
    virtual void set_aloft(float height) = 0;  // from then on it keeps to that height

protected:
    ~Hovers() = default;
};

class Carried {
public:
    virtual void lie_in_arms() = 0;  // for good

protected:
    ~Carried() = default;
};

class Varies {
public:
    virtual void vary(std::string_view like) = 0;  // the same for the same id

protected:
    ~Varies() = default;
};

class Opens {
public:
    virtual void set_open(bool on) = 0;

protected:
    ~Opens() = default;
};

class Rolls {
public:
    virtual void unroll() = 0;
    virtual void roll_up() = 0;
    Signal<> rolled_up;

protected:
    ~Rolls() = default;
};

class Lasts {
public:
    virtual double seconds_left() const = 0;  // below 0: for ever

protected:
    ~Lasts() = default;
};

class Sheds {
public:
    virtual void set_sheds(int kw) = 0;  // before it enters the scene

protected:
    ~Sheds() = default;
};

// What throws light on the ground around it.
class Shines {
public:
    virtual float light_reach() const = 0;  // 0: it doesn't
    virtual Colour light_colour() const { return {1, 0.68f, 0.3f}; }

protected:
    ~Shines() = default;
};

// Boards with a title, and a small line under it.
class Worded {
public:
    virtual void set_words(const std::string& title, const std::string& small) = 0;

protected:
    ~Worded() = default;
};

// Where birds land, in the world. Each keeps to the place that its salt gives it.
class Perches {
public:
    virtual glm::vec3 perch_for(const glm::vec3& from, std::int64_t salt) const = 0;
    virtual float outward_yaw(const glm::vec3& perch) const = 0;

protected:
    ~Perches() = default;
};

// Of somebody's own door.
class OwnDoor {
public:
    virtual void set_dest_name(const std::string& name) = 0;
    virtual void set_owner_colour(const Colour& colour) = 0;
    virtual void set_carried() = 0;  // it lies in somebody's arms, for good

protected:
    ~OwnDoor() = default;
};

}  // namespace ModelParts
