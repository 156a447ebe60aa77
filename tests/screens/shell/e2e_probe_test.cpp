// What tests from outside read of the screen.
#include "screens/shell/e2e_probe.h"

#include <gtest/gtest.h>

#include "core/json.h"
#include "ui/button.h"
#include "ui/field.h"
#include "ui/label.h"
#include "ui/layouts.h"
#include "ui/screen.h"

namespace {

class Probe : public testing::Test {
protected:
    Probe() : _catch([this](Log::Level, std::string_view line) { lines.emplace_back(line); }) {}

    void run(double seconds) {
        for (double time = 0; time < seconds; time += 0.1) scene.frame(0.1);
    }

    Value told() const {
        std::string text;
        for (const std::string& line : lines)
            if (line.starts_with("[tev-e2e-ui] ")) text += line.substr(line.find(' ', line.find('/')) + 1);
        return Json::read(text).value_or(nullptr);
    }

    std::vector<std::string> lines;
    Scene scene;
    Screen screen{scene};
    Layer& layer = scene.root().make<Layer>(1);

private:
    Log::Catch _catch;
};

TEST_F(Probe, NamesWhatIsSeenAndKeepsSecrets) {
    layer.make<Button>("Start").set_rect({{10, 20}, {100, 44}});
    Button& erase = layer.make<Button>("⌫");
    erase.marks.set("census", "age-delete");
    Field& password = layer.make<Field>("Password");
    password.set_text("hunter2");
    password.set_secret(true);
    Field& email = layer.make<Field>("E-mail");
    email.set_text("quill@haven.example");
    Panel& hidden = layer.make<Panel>();
    hidden.make<Label>("Nobody sees this");
    hidden.set_visible(false);
    layer.make<Label>(" ");
    E2eProbe& probe = scene.root().make<E2eProbe>(nullptr);
    probe.landmarks = [] { return std::vector<Landmark>{{"me@3,4", {{50, 60}, {24, 24}}}}; };
    run(3);

    const Value census = told();
    EXPECT_EQ(census["session"].as_int(), -1);
    const struct {
        const char *sort, *name, *text;
    } expected[] = {{"b", "Start", ""},
                    {"n", "age-delete", ""},
                    {"f", "Password", ""},
                    {"f", "E-mail", "quill@haven.example"},
                    {"e", "me@3,4", ""}};
    ASSERT_EQ(census["w"].size(), std::size(expected));
    for (std::size_t i = 0; i < std::size(expected); ++i) {
        const Value& widget = census["w"].items()[i];
        EXPECT_EQ(widget["k"].as_text(), expected[i].sort);
        EXPECT_EQ(widget["t"].as_text(), expected[i].name);
        EXPECT_EQ(widget["v"].as_text(), expected[i].text);
    }
    EXPECT_EQ(census["w"].items()[0]["r"], Json::read("[10, 20, 100, 44]"));
}

TEST_F(Probe, WritesLongScreensInPiecesAndOnlyOnce) {
    for (int i = 0; i < 40; ++i) layer.make<Button>("Zauberer Nº " + std::to_string(i) + "…");
    scene.root().make<E2eProbe>(nullptr);
    run(3);
    EXPECT_EQ(told()["w"].size(), 40);
    EXPECT_GT(lines.size(), 3);
    for (const std::string& line : lines) {
        EXPECT_LT(Text::length(line), E2eProbe::LONGEST_LINE + 40);
        EXPECT_EQ(Text::from_code_points(Text::to_code_points(line)), line) << "half a letter";
    }
}

TEST_F(Probe, TellsWhereThingsStandAndNotWhereTheyWereMade) {
    scene.root().make<E2eProbe>(nullptr);
    run(0.4);
    lines.clear();
    Column& column = layer.make<Column>(0);  // in the very frame of the census
    column.make<Control>().set_least_size({0, 70});
    column.make<Button>("Below");
    run(0.1);
    EXPECT_EQ(told()["w"].items()[0]["r"].items()[1], Value(70));
}

}  // namespace
