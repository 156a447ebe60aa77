#include "client/scenery/models.h"

#include <algorithm>

#include "bodies/person_things.h"

namespace {

struct Model {
    std::string_view name;
    std::unique_ptr<Node3D> (*make)(const Colour& colour);
};

constexpr Model MODELS[] = {
    {"people/witch-hat", PersonThings::witch_hat}, {"people/wizard-hat", PersonThings::wizard_hat},
    {"people/sun-hat", PersonThings::sun_hat},     {"people/staff", PersonThings::staff},
    {"people/broom", PersonThings::broom},
};

const Model* find(std::string_view name) {
    const auto* const found =
        std::find_if(std::begin(MODELS), std::end(MODELS), [&](const Model& model) { return model.name == name; });
    return found == std::end(MODELS) ? nullptr : found;
}

}  // namespace

bool Models::has(std::string_view name) { return find(name) != nullptr; }

std::unique_ptr<Node3D> Models::make(std::string_view name, const Colour& colour) {
    const Model* const model = find(name);
    return model ? model->make(colour) : nullptr;
}
