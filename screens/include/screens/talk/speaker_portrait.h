// Head and shoulders of whoever speaks, alive, in a small world of their own.
#pragma once

#include <memory>
#include <string>

#include "client/bodies/entity_node.h"
#include "client/stage/stage.h"
#include "screens/talk/dialogue_layout.h"
#include "ui/images.h"

class SpeakerPortrait final : public LiveView {
public:
    SpeakerPortrait();

    void show(const EntityLook& who);  // one without a kind changes nothing, and neither does the same again
    bool shows_anybody() const { return _body.get() != nullptr; }
    float face_fraction() const { return _face_fraction; }

    static const std::shared_ptr<ShaderMaterial>& soft_edges();  // paints it without a frame

private:
    Stage _stage;
    Handle<EntityNode> _body;
    std::string _kind;
    EntityId _id;
    Appearance _appearance;
    float _face_fraction = DialogueLayout::HEAD_FACE_FRACTION;
};
