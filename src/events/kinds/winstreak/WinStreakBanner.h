// The win streak's banner: its emblem, its counter and its bar. The popups around a level show it through their banner
// handler, and the loss-aversion screen through IWinStreakBannerForCore.
#pragma once
#include "events/kinds/winstreak/WinStreakBar.h"
#include "events/ui/EventBanner.h"
#include "shared/Forward.h"
#include "shared/contracts/IWinStreak.h"

namespace game::records {
struct SkeletalData;
}

namespace game::events::winstreak {

// The emblem. It sleeps without a streak, and grows with each of the first three wins.
class WinStreakAnimatedIcon : public Component {
public:
    void Describe(Fields& f) override;

    Task<> Setup(int streak);  // It waits until the animator has started.
    void SetIconAnimation(int streak);
    void SetIconSkin(const std::string& skinName);
    void LightUpAnimation();
    void SetupAnimator(const Ref<records::SkeletalData>& skin);

private:
    Ref<Puppet> m_iconAnimation;
    Ref<ui::SkeletalGraphicAnimator> m_iconAnimator;
    bool m_controlImageScale = true;
    std::vector<float> m_streakStateIconScaleMultiplier{1, 1, 0.7f, 0.5f};
    int m_requestedStreak = 0;
};

// Pops the number of wins, and then changes it.
class WinStreakCounter : public ui::BaseAnimator {
public:
    void Describe(Fields& f) override;
    void PlayStreakTextAnimation(int streak, Action<int, bool> callback);

private:
    Ref<RichText> m_numberOfWinsText;
    float m_timeBeforeTextAnim = 0.5f, m_winStreakTextAnimTime = 0.2f, m_winStreakTextAnimMaxSize = 1.35f;
};

class WinStreakBannerBase : public EventBanner {
public:
    struct WinStreakBannerData {  // The look from a given streak on.
        int m_startAtWinStreak = 0;
        Ref<Material> m_bannerMaterial;

        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;

    int BannerPadding() const override { return 65; }

    void OnInfoButtonClicked() override;

protected:
    const WinStreakBannerData* GetBannerData(int currentStreak) const;  // Returns null below the first look.
    void HandleBannerParticles(int currentStreak, bool playAnims, const WinStreakBannerData& data);

    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;

private:
    float m_extraParticleDelay = 0;
    Ref<Entity> m_winStreakParticles;
    std::vector<WinStreakBannerData> m_winStreakBannerData;
};

class WinStreakRefreshedBanner : public WinStreakBannerBase, public contracts::IWinStreakBannerForCore {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDestroyed() override;

    Ref<events::Event> Event() override { return m_ev; }

    Ref<Entity> SceneObject() const override { return Owner(); }

    bool CanShow(const Ref<events::Event>& ev, EventManager&, Location bannerLocation) override;
    void Setup(const Ref<events::Event>& ev, Location bannerLocation) override;
    void SetupCore(const Ref<contracts::IEvent>& ev, Location location) override;
    Routine ShowEventInfo() override;
    Routine Advance(int tier) override;

    std::optional<int> TierToAdvanceTo() override;
    bool NeedsTutorial() override;
    void SetTutorialShown() override;
    void OnPopupGone() override;

private:
    int ProgressFrom() const { return static_cast<int>(m_milestoneProgressionData.InitialProgress); }

    int ProgressTo() const { return static_cast<int>(m_milestoneProgressionData.ProgressTo); }

    void OpenInfoPopup();
    void SetupSuperBomb();
    void SetupTimer();
    void SetupVisuals(int finalProgress);
    void UpdateStreakCounterOnBar(int streakValue);
    void ShowProgress(bool animated, float delaySeconds, double scrollingDelayMs);
    Ref<MilestoneProgressionBarModel> MakeFillModel(const ProgressionBarAnimatorData& data, bool animated, float delay);
    void SetWinStreakBarModel(const Ref<MilestoneProgressionBarModel>& fill, double scrollingDelayMs);
    void OnFillStarted();
    void OnFillFinished();
    void SetupParticles(bool animate);
    void SetBannerData(int current, int previous);
    void HandleBannerVisuals(int currentStreak, bool playAnims);
    Routine ScrollToReachedStep();

    Ref<WinStreakRefreshedBarControl> m_winStreakBarControl;
    Ref<WinStreakAnimatedIcon> m_winStreakIcon;
    Ref<ui::TimerAsync> m_timerAsync;
    Ref<ui::CompositeStateSwitcher> m_consecutiveWinsStateSwitcher;
    Ref<ui::CompositeStateSwitcher> m_winStreakBannerStateSwitcher, m_winStreakStatusStateSwitcher;
    Ref<RichText> m_numberOfWinsText, m_currentStreakNumberOnBar;
    Ref<WinStreakCounter> m_winStreakCounter;
    Ref<Image> m_winStreakBannerImage, m_backgroundFillImage;
    float m_backGroundFillAdditionalGap = 0;  // The least fill of the background once there is a streak.
    Ref<Entity> m_fillParticlesIncrease, m_fillParticlesDecrease, m_title;
    Ref<Button> m_infoButton, m_openPopupButton;

    Ref<WinStreakEventRefreshed> m_ev;
    ProgressionBarAnimatorData m_milestoneProgressionData;
    std::optional<int> m_shownStreak;
    signals::CompositeDisposable m_fillSubscriptions, m_timerSubscription;
};

}  // namespace game::events::winstreak
