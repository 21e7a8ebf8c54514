// LevelObjectOnCameraTracker: where things are to the view: in it, above, below, or so far out that they come back.
#pragma once
#include "engine/scene/Entity.h"
#include "shared/Forward.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class LevelCamera;
}

namespace game::rules {

class LevelObjectOnCameraTracker : public Object {
public:
    static constexpr float LEVEL_CAMERA_OFFSET = 5;  // Half the height of what counts as the screen.
    void Init(const Ref<level::TevikLevel>& level);
    bool IsSceneObjectBelowScreen(const Ref<Entity>& object);
    bool IsSceneObjectAboveScreen(const Ref<Entity>& object);
    bool IsSceneObjectWithinScreen(const Ref<Entity>& object);
    bool IsSceneObjectOutOfBounds(const Ref<Entity>& object, bool allowBelow);
    bool ShouldUseDynamicCameraCheck(const Ref<Entity>& object);
    std::pair<float, float> GetWaypointCameraDepthRange();
    std::pair<float, float> GetSpawnHeightMinMax();

private:
    struct LevelCameraFrameData {
        int64_t currentFrame = -1;
        float spawnerTop = 0, spawnerBottom = 0, waypointBottomDepth = 0, cameraTopDepth = 0, cameraBottomDepth = 0;
    };

    void Refresh();  // It is called once in each frame.
    bool ApplyCriticalObjectOffset(const Ref<Entity>& object, float& bottom, float& top);
    float OutOfScreenDynamicCameraModifier() const;
    float CriticalObjectsDynamicCameraModifier() const;

    Inject<parameters::GameParametersBase> m_gameParameters;
    Ref<objects::LevelCamera> m_levelCamera;
    Ref<level::TevikLevel> m_tevikLevel;
    LevelCameraFrameData m_frameData;
};

}  // namespace game::rules
