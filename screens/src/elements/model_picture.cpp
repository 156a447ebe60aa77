#include "screens/elements/model_picture.h"

#include <cmath>

#include "client/models/models.h"
#include "client/stage/model_still.h"

ModelPicture::ModelPicture(std::string model, const Colour& colour, int px)
    : _model(std::move(model)), _colour(colour), _px(px) {}

void ModelPicture::on_enter() { set_texture(ModelStill::request(*this, _model, _colour, _px)); }

ItemPreview3D::ItemPreview3D(std::string_view model, const Colour& colour) : _stage(view()) {
    _stage.show(Models::make(model, colour));
    set_stepping(true);
}

void ItemPreview3D::on_step(double seconds) {
    const float step = glm::radians(ROTATE_DEG_PER_SEC) * static_cast<float>(seconds);
    _stage.turntable.set_yaw(std::remainder(_stage.turntable.turn().y + step, 2 * PI));
}

void ItemPreview3D::on_resize() {
    LiveView::on_resize();
    _stage.frame();
}
