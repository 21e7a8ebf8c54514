// Components that set the drawing order of the renderer on their object.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Layers.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

struct SortingSettings {
    std::string layer = "Default";
    int order = 0;

    void Describe(Fields& f) { f("layer", layer)("order", order); }
};

class Sorting : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnStart() override;

private:
    Layers::Sorting m_layer;
    int m_order = 0;
};

class SortingOrderOffset : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    Ref<Renderer> OffsetFromTarget;  // Without a target, the offset is added to the renderer's own order.
    int Offset = 0;
};

}  // namespace game::ui
