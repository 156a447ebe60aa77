// A board on a post, with a title and a small line that are never wider than it.
#pragma once

#include "client/models/model_parts.h"
#include "scene/visual.h"

class WorldText;

class Signpost final : public Node3D, public ModelParts::Worded {
public:
    Signpost();

    void set_words(const std::string& title, const std::string& small) override;

    static float fitted_pixel(float width, float full);  // of a line so many pixels wide

private:
    WorldText& _title;
    WorldText& _small;
};
