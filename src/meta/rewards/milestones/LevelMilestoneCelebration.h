// The celebration of a milestone level: its configuration, and the step of the landing screen that shows it.
#pragma once
#include "engine/scene/Component.h"
#include "foundation/records/Milestones.h"
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::rewards {

class RewardManager;

class MilestoneCelebrationConfig : public runtime::ConfigContainerBase<records::MilestoneCelebrationConfigData> {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }
};

// Replaces the shipped configuration with the remote one when the game starts.
class LevelMilestoneCelebrationManager : public Object, public runtime::IInitializableWithInit {
public:
    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

private:
    void Setup();

    bool m_isInit = false;
    Inject<MilestoneCelebrationConfig> m_milestoneCelebrationConfig;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

class LevelMilestoneCelebrationVisualisation : public Component, public contracts::ILandingScreenEventSource {
public:
    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;
    Task<> ShowReward(Action<bool> callback);  // The callback learns whether the popup was shown.

private:
    int LevelNumberOf(const std::string& bundleId);

    Inject<RewardManager> m_rewardManager;
    Inject<MilestoneCelebrationConfig> m_config;
    Inject<contracts::ICoreProgress> m_progress;
};

}  // namespace game::rewards
