// DynamicPlatform is solid ground that travels through waypoints: without pause, with each match, or by a switch.
#pragma once
#include "core/level/format/PlacementRecords.h"
#include "core/mechanics/obstacles/BlastSwitch.h"
#include "core/objects/LevelElement.h"
#include "core/objects/SingleUse.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::audio {
class PostResult;
}

namespace game::contracts {
class IAudioGameplaySystem;
}

namespace game::mechanics {

class DynamicPlatform : public runtime::SceneBehaviour,
                        public objects::IData<level::DynamicPlatformData>,
                        public objects::ISingleUse,
                        public IActivable {
public:
    enum class Triggers { Automatic, AfterMove, Switch };
    // A waypoint holds offsets from the platform's place at the start.
    using Waypoint = level::DynamicPlatformData::Waypoint;

    void Describe(Fields& f) override;
    void OnStart() override;
    void OnPhysicsStep() override;
    void OnDestroyed() override;
    void OnActivate(bool active) override;

    // Starts one segment. During a segment it queues another.
    void Activate();

    Triggers AdvanceTrigger() const { return static_cast<Triggers>(Data().AdvanceTrigger); }

protected:
    void Apply(const level::DynamicPlatformData& data) override;

private:
    void UpdatePlatform();
    void Place(const Waypoint& from, const Waypoint& to, float progress);
    void FinishSegment();
    void UpdateAudio();
    void StopAudio();

    Inject<contracts::IAudioGameplaySystem> m_audioGameplaySystem;
    std::string m_audioEvent = "gp_rotatingplatform_engine_loop";
    Ref<audio::PostResult> m_audioPlayback;

    Waypoint m_startPoint;
    bool m_updating = false, m_isSwitchedOn = false;
    int m_targetIndex = 0;  // It is -1 on the way back to the start.
    float m_timer = 0;
    int m_queuedActivationCount = 0;
};

}  // namespace game::mechanics
