// Two assets that describe the mixer for authoring tools. The game can load them, but it does not read them.
#include "engine/core/Game.h"
#include "engine/sound/MixerSetup.h"

namespace game::sound {
namespace {

struct AudioSnapshotAction {
    void Describe(Fields& f) {
        f("TargetSnapshot", TargetSnapshot)("TransitionTime", TransitionTime)("Delay", Delay)("Priority", Priority);
    }

    std::string TargetSnapshot;
    float TransitionTime = 0, Delay = 0;
    int Priority = 0;
};

class AudioSnapshotActionAsset : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("Data", Data); }

    AudioSnapshotAction Data;
};

struct AudioMixerDefiniton {
    void Describe(Fields& f) { f("Mixer", Mixer)("Snapshots", Snapshots); }

    Ref<MixerSetup> Mixer;
    std::vector<std::string> Snapshots;
};

class AudioMixerSystemConfig : public ConfigAsset {
public:
    void Describe(Fields& f) override {
        f("MixerDefinition", MixerDefinition)("DefaultSnapshotActionAsset", DefaultSnapshotActionAsset);
    }

    AudioMixerDefiniton MixerDefinition;
    Ref<AudioSnapshotActionAsset> DefaultSnapshotActionAsset;
};

CONFIG_ASSET(AudioSnapshotActionAsset);
CONFIG_ASSET(AudioMixerSystemConfig);

}  // namespace
}  // namespace game::sound
