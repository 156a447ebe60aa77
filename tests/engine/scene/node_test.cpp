// The life of nodes: entering, leaving, ends, handles, order.
#include <gmock/gmock.h>

#include "core/task.h"
#include "scene/node_3d.h"
#include "scene/scene.h"

using testing::ElementsAre;

namespace {

using Diary = std::vector<std::string>;

// A node that writes each of its hooks, with its name, into a diary that several nodes share, so
// that one list shows the order across the whole tree. The diary is held by reference. The tests
// declare it before the scene, so it is destroyed after the scene and outlives the nodes in it.
class Witness : public Node {
public:
    Witness(std::string name, Diary& diary) : Node(std::move(name)), _diary(diary) {}
    std::function<void()> at_build, at_step;

protected:
    void on_enter() override { _diary.push_back("enter " + name()); }
    void on_build() override {
        // Written before the callback runs, so whatever the callback causes comes after "build" in
        // the diary.
        _diary.push_back("build " + name());
        if (at_build) at_build();
    }
    void on_leave() override { _diary.push_back("leave " + name()); }
    void on_step(double) override {
        _diary.push_back("step " + name());
        if (at_step) at_step();
    }
    void on_shown(bool shown) override { _diary.push_back((shown ? "show " : "hide ") + name()); }

private:
    Diary& _diary;
};

}  // namespace

TEST(Node, EntersWithWhatItBrings) {
    Diary diary;
    Scene scene;
    auto body = std::make_unique<Witness>("body", diary);
    body->make<Witness>("hat", diary);
    // The pointer is copied because the unique_ptr is moved away below and is null by the time
    // this runs. The node itself stays where it is in memory.
    body->at_build = [&, at = body.get()] {
        at->make<Witness>("arm", diary);
        diary.push_back("measured");
    };
    Witness& standing = scene.root().add(std::move(body));
    // Entering goes from parent to child, building from child to parent. The arm is made while the
    // body is being built, so it enters and is built within make(), and "measured" can already
    // count on it.
    EXPECT_THAT(
        diary, ElementsAre("enter body", "enter hat", "build hat", "build body", "enter arm", "build arm", "measured"));

    // Taken out and put back, it is not built anew.
    diary.clear();
    auto held = take_out(standing);
    EXPECT_EQ(scene.root().child("body"), nullptr);
    scene.root().add(std::move(held));
    EXPECT_THAT(diary, ElementsAre("leave body", "leave hat", "leave arm", "enter body", "enter hat", "enter arm"));
}

TEST(Node, EndsInThreeWays) {
    Scene scene;
    int heard = 0;
    Signal<> bell;
    Node& now = scene.root().make<Node>("now");
    Node& soon = scene.root().make<Node>("soon");
    Node& child = soon.make<Node>("child");
    Node& kept = soon.make<Node>("kept");
    // Handles are taken before anything ends, to see when each of them lets go.
    const Handle<Node> to_now(now), to_soon(soon), to_child(child);
    for (Node* node : {&now, &soon, &kept}) bell.connect(*node, [&] { ++heard; });

    now.free_now();
    EXPECT_FALSE(to_now);
    // The node is only marked, but handles to it and to all below it are empty at once, even one
    // made afterwards. The object lives on until the frame is over.
    soon.free_later();
    EXPECT_FALSE(to_soon);
    EXPECT_FALSE(to_child);
    EXPECT_FALSE(Handle<Node>(soon));
    EXPECT_EQ(soon.name(), "soon");  // still whole
    // None of the three hears it: one is gone, one is marked, and one stands below a marked node.
    bell();
    EXPECT_EQ(heard, 0);

    // Taken out before the frame clears its parent away, this node belongs to the caller. It
    // survives, and a handle to it holds again.
    const std::unique_ptr<Node> saved = take_out(kept);
    scene.frame(0.1);
    EXPECT_TRUE(scene.root().children().empty());
    EXPECT_EQ(saved->name(), "kept");
    EXPECT_TRUE(Handle<Node>(*saved));
}

TEST(Node, StepsParentsFirstAndSurvivesChanges) {
    Diary diary;
    Scene scene;
    Witness& a = scene.root().make<Witness>("a", diary);
    Witness& b = a.make<Witness>("b", diary);
    Witness& c = scene.root().make<Witness>("c", diary);
    Witness& d = scene.root().make<Witness>("d", diary);
    Witness& gone = scene.root().make<Witness>("gone", diary);
    // Switched on in the reverse order, so that the steps can only follow the tree and not the
    // order of these calls.
    for (Witness* node : {&gone, &d, &c, &b, &a}) node->set_stepping(true);
    // Changes the tree in the middle of the walk. "c" leaves at once and gets no step. "gone" gets
    // none either, though it leaves only at the end of the frame. "e" enters and is built, but is
    // not stepped in this frame.
    b.at_step = [&] {
        c.free_now();
        gone.free_later();
        a.make<Witness>("e", diary).set_stepping(true);
    };
    diary.clear();
    scene.frame(0.1);
    EXPECT_THAT(diary, ElementsAre("step a", "step b", "leave c", "enter e", "build e", "step d", "leave gone"));

    diary.clear();
    // The callback refers to nodes that no longer exist, so it must not run again.
    b.at_step = {};
    // Freezing holds for the whole branch, so "b" and "e" rest along with "a". "d" is hidden but
    // not frozen, and still steps.
    a.set_frozen(true);
    a.set_visible(false);  // freezes nothing
    d.set_visible(false);
    // Hiding has written into the diary too, and only steps are wanted below.
    diary.clear();
    scene.frame(0.1);
    EXPECT_THAT(diary, ElementsAre("step d"));
}

TEST(Node, IsHiddenWhileThereIsAReason) {
    Diary diary;
    Scene scene;
    Witness& body = scene.root().make<Witness>("body", diary);
    Witness& hat = body.make<Witness>("hat", diary);
    diary.clear();
    // Each number is a reason of its own. Withdrawing 2 leaves 4 in force, so the body is hidden
    // once and shown once, however many reasons come and go between.
    body.set_hidden(2, true);
    body.set_hidden(4, true);
    body.set_hidden(2, false);
    // shown() takes the ancestors into account, visible() tells only the node's own setting.
    EXPECT_FALSE(hat.shown());
    EXPECT_TRUE(hat.visible());
    // The hat is already out of sight, so this writes nothing. It does keep the hat hidden when
    // the body comes back, which is why "show hat" is missing.
    hat.set_visible(false);
    body.set_hidden(4, false);
    EXPECT_THAT(diary, ElementsAre("hide body", "hide hat", "show body"));
}

TEST(Node, MayGrowWhileItIsShown) {
    Scene scene;
    Node& street = scene.root().make<Node>("street");
    street.set_visible(false);
    std::vector<Handle<Node>> glows;
    for (int i = 0; i < 4; ++i) {
        Node& lamp = street.make<Node>("lamp");
        // Runs while the street is passing the change on to its children. Adding at place 0 shifts
        // all those children along, and hiding removes some of them, yet each lamp must be told
        // exactly once: four lamps and four glows make 8, and then 4 again.
        lamp.shown_changed().connect([&](bool shown) {
            if (shown)
                glows.emplace_back(street.add_at(0, std::make_unique<Node>("glow")));
            else
                glows.back()->free_now(), glows.pop_back();
        });
    }
    street.set_visible(true);
    EXPECT_EQ(glows.size(), 4u);
    EXPECT_EQ(street.children().size(), 8u);
    EXPECT_TRUE(street.children().front()->shown());
    street.set_visible(false);
    EXPECT_EQ(street.children().size(), 4u);

    Node& notice = street.make<Node>("notice");
    notice.make<Node>("words");
    // The node ends itself from within its own signal, with a child that has not been told yet.
    notice.shown_changed().connect([&](bool) { notice.free_now(); });
    street.set_visible(true);
    EXPECT_EQ(street.find("notice"), nullptr);

    // A button that closes its panel as soon as both are seen.
    for (const bool now : {true, false}) {
        // Hidden first, so that the panel is made unseen and the change comes only when the street
        // is shown.
        street.set_visible(false);
        Node& panel = street.make<Node>("panel");
        // The button comes before the words. With free_now() the words are gone before their turn,
        // with free_later() they are still told and shown, as no frame has run yet.
        panel.make<Node>("button").shown_changed().connect([&](bool) { now ? panel.free_now() : panel.free_later(); });
        panel.make<Node>("words");
        street.set_visible(true);
        const Node* const words = street.find("words");
        EXPECT_EQ(words != nullptr, !now);
        EXPECT_TRUE(now || words->shown()) << "it stays until the frame is over";
    }
}

TEST(Node, FindsItsFamily) {
    Scene scene;
    Node& wall = scene.root().make<Node>("wall");
    Node3D& lamp = wall.make<Node>("shelf").make<Node3D>("lamp");
    // Joins the group first but stands last in the tree, so the two orders can be told apart.
    scene.root().make<Node3D>("lamp").join("lights");
    lamp.join("lights");
    wall.join("lights");
    // The search goes down each branch before the next one: the lamp two levels below the wall is
    // found before the root's own child of that name.
    EXPECT_EQ(scene.root().find("lamp"), &lamp);
    EXPECT_EQ(scene.root().first<Node3D>(), &lamp);
    // A group is listed in the order of the tree, not of joining, so moving the wall to another
    // place reorders it below.
    EXPECT_THAT(scene.group("lights"), ElementsAre(&wall, &lamp, scene.root().child("lamp")));
    wall.move_to_place(1);
    EXPECT_THAT(scene.group("lights"), ElementsAre(scene.root().child("lamp"), &wall, &lamp));
    // The lamp below the wall leaves the group with it, and one member remains.
    wall.free_now();
    EXPECT_EQ(scene.group("lights").size(), 1u);
}

TEST(Node, FrameHasItsOrder) {
    Diary diary;
    Scene scene;
    Witness& node = scene.root().make<Witness>("node", diary);
    node.set_stepping(true);
    scene.input_due.connect([&] { diary.push_back("input"); });
    scene.sockets_due.connect([&] { diary.push_back("sockets"); });
    // The diary is a parameter and not a capture: a coroutine keeps its parameters in its own
    // frame, while captures stay in the lambda object.
    const auto wait = [](Diary& to) -> Task<> {
        co_await Wait::next_frame();
        to.push_back("task");
    };
    const Task<> waiting = wait(diary);
    scene.camera_due.connect([&](double) { diary.push_back("camera"); });
    scene.layout_due.connect([&] { diary.push_back("layout"); });
    scene.drawn.connect([&] { diary.push_back("drawn"); });
    // Due after 0.05 s, so within the one frame of 0.1 s. What it puts off with later() still runs
    // in that frame, after the layout.
    node.after(0.05, [&] {
        diary.push_back("timer");
        node.later([&] {
            diary.push_back("later");
            // Put off from within later(), it does not get its turn in this frame, and the node
            // leaves at the frame's end. So "last" is not in the list.
            node.later([&] { diary.push_back("last"); });
            node.free_later();
        });
    });
    diary.clear();
    scene.frame(0.1);
    EXPECT_THAT(diary, ElementsAre("input", "sockets", "step node", "task", "timer", "camera", "layout", "later",
                                   "leave node", "drawn"));
}
