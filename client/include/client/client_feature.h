// A feature of the client: one class with its own tables. It registers the messages that it handles, its turn in the
// frame stands in the client's list, and what it must hear of the rest comes through these hooks.
#pragma once

struct Passage;

class ClientFeature {
public:
    ClientFeature() = default;
    ClientFeature(const ClientFeature&) = delete;
    ClientFeature& operator=(const ClientFeature&) = delete;
    virtual ~ClientFeature() = default;

    // The area is left or lost: all that was kept of it goes.
    virtual void area_forgotten() {}
    // What was predicted counts no more: `me` tells where the body is.
    virtual void predictions_dropped() {}

    // The player goes over to another area. The old one still stands.
    virtual void passage_begun(const Passage& /*passage*/) {}
    // The area has sent the player back from its door.
    virtual void passage_refused() {}
    // The way was lost, or the player leaves: nobody arrives.
    virtual void passage_abandoned() {}

    // The world isn't shown yet, or no more: a word about the way can wait longer.
    virtual bool hides_world() const { return false; }
};
