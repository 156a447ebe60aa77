// Bodies with bones: clips that fade into each other, a modifier that bends them, and things that are held and worn.
#include <cmath>

#include "manual/page.h"
#include "scene/model.h"
#include "scene/shapes.h"
#include "scene/skeleton.h"

namespace {

// Bows the whole back, whatever the clip does with it.
class Bow final : public BoneModifier {
public:
    // The time adds up in the modifier itself, so a Bow shared by several skeletons would run too
    // fast.
    void change(Skeleton& skeleton, double seconds) override {
        _time += seconds;
        // Swings between 0.04 and 0.28, so the back is always bent the same way, once to and fro
        // in about 3.1 seconds.
        const float angle = 0.16f + 0.12f * static_cast<float>(std::sin(_time * 2));
        for (const char* name : {"Spine", "Chest", "Head"}) {
            const int bone = skeleton.bone(name);
            const glm::mat4 was = skeleton.place(bone);
            glm::mat4 bent = placement({}, {angle, 0, 0}, glm::vec3(1)) * was;
            // Turning from the left also swings the bone's place around the origin. Putting the
            // old place back leaves a bone that turns on the spot.
            bent[3] = was[3];
            skeleton.set_place(bone, bent);
        }
    }

private:
    double _time = 0;
};

// Five copies of one model, alike but for what their index adds: another clip, a fade, a modifier
// or a staff.
class SkeletonPage final : public GalleryPage {
public:
    SkeletonPage() : GalleryPage("skeleton") {}

protected:
    void on_build() override {
        set_stage({0, 0.95f, 0}, 6.2f, 0.2f);
        const char* const words[] = {"a clip", "another", "each fades\ninto the other", "a modifier\nbows it",
                                     "a hand holds\na staff"};
        for (int i = 0; i < 5; ++i) {
            std::unique_ptr<Node3D> made = ModelShelf::make("models/apprentice.glb");
            // Without the model the page ends here, with its stage but no bodies.
            if (!made) return;
            Node3D& body = add(std::move(made));
            body.set_position({static_cast<float>(i) * 1.25f - 2.5f, 0, 0});
            body.set_yaw(0.5f - static_cast<float>(i) * 0.25f);
            // Taken for granted below: the model holds a skeleton with the clips "Idle" and
            // "Walk", and with the bones that Bow and equip() ask for by name.
            Skeleton& skeleton = *body.first<Skeleton>();
            skeleton.clips.play(i == 0 ? "Idle" : "Walk", {.loops = true});
            if (i == 2) fade_to_and_fro(skeleton);
            if (i == 3) skeleton.add_modifier(std::make_shared<Bow>());
            if (i == 4) equip(skeleton);
            shade(body.position(), 1.1f);
            explain(words[i], body.position() + glm::vec3(0, 0, 0.7f));
        }
    }

private:
    static void fade_to_and_fro(Skeleton& skeleton) {
        // The fade takes 0.4 of each 0.8, so each clip is seen alone for the other half. This body
        // starts with "Walk", so the first change goes to "Idle". The timer sits on the same
        // skeleton that it captures.
        skeleton.every(0.8, [&skeleton] {
            const bool walks = skeleton.clips.current() == "Walk";
            skeleton.clips.play(walks ? "Idle" : "Walk", {.blend = 0.4f, .loops = true});
        });
    }

    static void equip(Skeleton& skeleton) {
        BoneNode& hand = *skeleton.hold("RightHand");
        // The staff is 1.5 long with its centre at 0.1, so it ends at 0.85 above the hand. The
        // stone is 0.2 tall and centred at 0.95, so its lower tip meets that end.
        hand.make<MeshNode>(Shapes::cylinder(0.022f, 0.03f, 1.5f, 8), PlainMaterial::lit(hex("6d4c2c")))
            .set_position({0, 0.1f, 0.03f});
        const auto glow = PlainMaterial::lit(hex("40c8ff"));
        glow->emission = hex("2080c0");
        hand.make<MeshNode>(Shapes::sphere(0.07f, 0.2f, 4, 1), glow).set_position({0, 0.95f, 0.03f});
    }
};

}  // namespace

std::unique_ptr<GalleryPage> skeleton_page() { return std::make_unique<SkeletonPage>(); }
