// SceneObjectPool: reusable instances of templates, with those that a scene wants ready in advance.
#pragma once
#include "engine/scene/Pool.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::runtime {

class SceneObjectPool : public SceneBehaviour {
public:
    struct PreloadConfig {
        Ref<Entity> sceneTemplate;
        int instances = 0;

        void Describe(Fields& f) { f("template", sceneTemplate)("instances", instances); }
    };

    void Describe(Fields& f) override { f("m_preloadConfigs", m_preloadConfigs); }

    void OnAwake() override;

    static Ref<Entity> New(const Ref<Entity>& sceneTemplate);  // The object is active.
    static Ref<Entity> NewWithPhysicalPositionUpdate(const Ref<Entity>& sceneTemplate, Vec2 position);
    static void Dispose(const Ref<Entity>& instance);  // If no pool knows it, it is destroyed.

private:
    std::vector<PreloadConfig> m_preloadConfigs;
};

}  // namespace game::runtime
