// The moving picture of the run: the player's own character on a strip of grass, seen from the side.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "client/bodies/person_node.h"
#include "client/stage/stage.h"
#include "screens/runner/runner_sim.h"
#include "ui/images.h"

class RunnerStage final : public LiveView {
public:
    RunnerStage(RunnerSim& sim, const std::string& seed, const Appearance& appearance);

    void scroll(double way);   // of the road, under the runner
    void mirror();             // what the run is by now
    void show_boxes(bool on);  // in which things hit

    float body_height() const;  // 1 is a grown person's

private:
    void _build_road();
    void _build_body(const std::string& seed, const Appearance& appearance);
    void _build_obstacles();
    void _bind(int slot);
    void _release(int slot);
    void _mirror_boxes();

    RunnerSim& _sim;
    Stage _stage;
    Node3D& _rider;
    PersonNode* _body = nullptr;
    Node3D* _shadow = nullptr;
    float _shadow_y = 0;
    std::shared_ptr<PlainMaterial> _grass;
    std::shared_ptr<ShaderMaterial> _earth;
    double _passed = 0;                                            // of the road
    std::array<std::vector<Node3D*>, RunnerRules::KINDS> _models;  // as many as there can be at once
    std::array<Node3D*, RunnerSim::MAX_SLOTS> _shown{};
    std::vector<MeshNode*> _boxes;
};
