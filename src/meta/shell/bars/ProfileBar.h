// ProfileBar: the player's avatar, level and XP ring. As a step of the landing screen it animates the XP that was
// gained since it last showed, and the level-up with its reward.
#pragma once
#include "engine/core/Curve.h"
#include "foundation/records/Players.h"
#include "framework/signals/Disposables.h"
#include "framework/ui/popups/Banner.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::events {
class MedalSpriteMapping;
}

namespace game::rewards {
class RewardManager;
}

namespace game::shell {

class FrameBadge;

class XpProgressPredicate {
public:
    static bool WouldShowXpChange(int currentXp, int currentLevel, int lastShownXp, int lastShownLevel,
                                  bool unclaimedLevelUpBundleAvailable) {
        return currentXp != lastShownXp || currentLevel != lastShownLevel || unclaimedLevelUpBundleAvailable;
    }
};

class IProfileEmblem {  // The album binds this to put an emblem beside the avatar.
public:
    virtual ~IProfileEmblem() = default;
    virtual Ref<Sprite> EquippedEmblem() = 0;  // Returns null if the album is off, or none is equipped or loaded.
    virtual Actions<>& OnEmblemChanged() = 0;
};

class ProfileBar : public ui::Banner, public contracts::ILandingScreenEventSource {
public:
    struct MedalsUpdated {
        records::MedalTypes MedalType = records::MedalTypes::gold;
        int Amount = 1;
    };

    struct FlierPlan {
        int count = 0, xpPerFlier = 0;
    };

    // Doubles what a flier carries until fewer than maxFliers are needed.
    static FlierPlan PlanFliers(int xp, int xpPerFlier, int maxFliers);
    static void SaveShownValues(int xp, int level);  // A level of 0 makes the bar start from the player's values.

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return WouldShowXpChange(); }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;
    bool WouldShowXpChange();
    // The callback gets true if a popup was shown or cut the animation short.
    void ShowXpChange(Action<bool> callback);
    void FinishAnimations(bool popups);
    void SpawnXPFlyer(Action<> callback);

    void UpdateProfile();
    void RefreshEmblem();
    void EditPlayerInfo();
    Ref<Entity> EmblemFlyTarget() const;

    const Ref<game::CanvasGroup>& CanvasGroup() const { return m_canvasGroup; }

    Ref<Entity> FlyingXPContainer, FlyingXPStart;

private:
    void InitShownValues();
    void SetupInitialValues();
    void SaveCurrentValues();
    int ShownThreshold() const;
    float GetFill(int xp, int limit) const;
    bool UseXPFlyers() const;

    Routine AnimateXp(int toXp, int toLevel, int threshold);
    Routine FlyXp(int xp, int threshold);
    Routine CheckForRewardAvailability(Action<bool> callback);
    void OnXpArrived(int xp, int threshold);
    void Complete(bool popupOpened);
    void SpawnEffect(const Ref<ParticleSystem>& effect, Vec2 position);
    void SweepEffects();
    void RaiseFills();
    void OnMedalsUpdated(MedalsUpdated& e);

    void OnPopupOpened(const Ref<ui::Popup>& popup);

    void OnScreenChanged() { FinishAnimations(/*popups=*/false); }

    Ref<FrameBadge> m_badge;
    Ref<Entity> m_emblemContainer, m_flyingXPTarget, m_particleRoot, m_xpBarParticlesParent;
    Ref<Image> m_emblemImage, m_xpFill, m_xpBackgroundFill;
    Ref<RichText> m_levelText;
    Ref<ui::RewardObjectFloater> m_medalFlyer, m_rewardObjectFloaterTemplate;
    Ref<events::MedalSpriteMapping> m_medalSpriteMapping;
    Ref<ParticleSystem> m_flyingXPEndParticle, m_xpIncreaseParticle;
    Ref<game::CanvasGroup> m_canvasGroup;
    Curve m_xpFillCurve = Curve::Linear(0, 0, 1, 1);
    float m_xpFillDuration = 1, m_flyingXpSpawnInterval = 0.01f, m_particleCheckFrequency = 0.5f;
    int m_xpIconSpawnedPerXpAmount = 1, m_maxXpTokens = 2;

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<rewards::RewardManager> m_rewardManager;
    Inject<bases::PlayerProfileBase> m_playerProfile;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<IProfileEmblem> m_emblem{Optional};

    float m_targetFill = -1, m_targetBackgroundFill = -1;  // A value of -1 means no target.
    std::vector<Ref<ParticleSystem>> m_liveParticles;
    float m_particleCheckTimer = 0;
    RoutineHandle m_progressBarRoutine;
    bool m_progressRoutineRunning = false;  // The animation can be cut short only while this is true.
    Action<bool> m_progressCompleteCallback;
    Ref<ui::Popup> m_interruptingPopup;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::shell
