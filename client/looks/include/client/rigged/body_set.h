// What bodies with bones are drawn from: a folder with a model, its pictures, and a few words about both. It is read
// once, beside the frames, and then shared by all bodies that wear it.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/rigged/body_clips.h"
#include "client/rigged/body_parts.h"
#include "client/rigged/pose_modifiers.h"
#include "scene/material.h"
#include "scene/model.h"

// Lengths are those of the model, unless they are said to be of a person's size.
struct BodyMeasures {
    static BodyMeasures read(const Value& rig);

    float height = 1.8f;
    float hips = 95;     // of its mesh, which may count in hundredths; mud reaches no higher
    float wade = 0.35f;  // share of its height that is under water
    float bar = 1;       // how large its health bar is
    float head = 1.55f;  // where that begins, in a person's size
    float top = 0.99f, bottom = 0.54f, face = 0.83f;  // of who talks: shares of the height
    struct Shadow {
        float across = 0, along = 0, ahead = 0;  // half of it each way
    };
    std::optional<Shadow> shadow;  // none: a round one
    std::vector<std::string> wings;
    std::string head_bone = "Head", hand_bone = "RightHand", mouth_bone;
};

struct BodySet {
    struct Dyes {
        Colour coat, markings;
    };

    std::string name;
    bool is_four_legged = false;  // it stays in one piece, in its own colours
    std::optional<Dyes> dyes;     // those of them that a player's own may take the place of
    BodyMeasures measures;
    BodyClips clips;
    Posture::Bends bends;
    float attack_seconds = 0.45f;
    float lies_for = 0;  // seconds, after its fall

    std::shared_ptr<const Model> model;
    ClipLibrary shared_clips;
    BodyParts::Pieces pieces;
    std::shared_ptr<ShaderMaterial> paint;  // of the pieces, which bring the colours of their clothes
    HeldBones lying_legs, sleeping_arms, carrying_arms;

    std::shared_ptr<Mesh> fire_skin;  // of who burns for good
    std::shared_ptr<ShaderMaterial> fire;
};

namespace BodySets {

std::string folder_of(std::string_view set);
bool available(std::string_view set);  // its model is here, and nobody found it broken

// Nothing when it can't be read. Whoever can't wait for `prepare` has it read now.
std::shared_ptr<const BodySet> get(std::string_view set);

// Begins to read it, for as long as the node is in the scene, and gives what tells whether that is done. Nothing when
// there is nothing to wait for.
std::function<bool()> prepare(std::string_view set, Node& owner, std::function<void()> done = {});

void read_again();  // as if the program had just begun

}  // namespace BodySets
