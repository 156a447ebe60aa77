// The player's character in a gold frame, with a button on the frame for each part of the look. A press only asks for
// the next choice: whoever shows the box keeps the look, and tells the box what to show.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "rules/things/complex_item.h"
#include "screens/account/character_preview.h"
#include "ui/label.h"

// What is worn now, as small as a button.
class AppearanceIcon final : public Control {
public:
    explicit AppearanceIcon(std::string_view key) : _key(key) {}
    void show(const std::string& id);

protected:
    void paint(Pen& pen) override;

private:
    const std::string_view _key;
    std::string _id;
};

class AppearanceBox final : public Column {
public:
    static constexpr glm::vec2 PREVIEW_SIZE = CharacterPreview3D::SIZE;
    static constexpr Colour NOTE_PINK{1, 0x8a / 255.0f, 0xc4 / 255.0f};

    AppearanceBox();

    Signal<std::string_view, const Appearance&> step_requested;  // the part, and the whole look that is wished for

    void set_seed(const std::string& seed, const Appearance& appearance = {});
    void show_appearance(const Appearance& appearance);
    const std::string& seed_value() const { return _seed; }
    const Appearance& shown() const { return _shown; }  // always whole
    std::vector<std::string> extra_ids;                 // can be worn beside what everybody is offered

    void show_error(const std::string& words);  // under the frame
    void show_note(const std::string& words);   // over the picture, where there is no room below

    // Only what shows on the body can be chosen, and how bodies are drawn may have changed.
    void fit_to_tier();
    void rebuild_body();

    Button* button(std::string_view key) const;
    const CharacterPreview3D* preview() const { return _preview.get(); }
    static Appearance stepped(const Appearance& from, std::string_view key, const std::vector<std::string>& extra = {});

private:
    struct Step {
        Button* button = nullptr;
        AppearanceIcon* icon = nullptr;
    };
    void _build_steps(Panel& slot);

    Panel* _holder = nullptr;
    Label* _caption = nullptr;
    Panel* _note = nullptr;
    Label* _note_words = nullptr;
    Label* _error = nullptr;
    std::array<Step, Appearance::FIELDS.size()> _steps;
    Handle<CharacterPreview3D> _preview;
    std::string _seed;
    Appearance _shown;
};
