// LevelCompletePopup: the celebration of a won level. It leads on by itself, and a touch shortens it.
// The show is in LevelCompleteShow.cpp.
#pragma once
#include "foundation/records/Events.h"
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::contracts {
class ILevelEndPopup;
class ILossAversionPriority;
class ISeamlessSurveyController;
class IWagerCoreEvent;
struct EventBannerRewardSequence;
}  // namespace game::contracts

namespace game::level {
class CoreManager;
class TevikLevel;
}  // namespace game::level

namespace game::hud {

class EventCollectableInfo;
class LeaguesScoringAnimator;
class RewardLevelCoinConversion;

class LevelCompletePopup : public ui::SortedPopup, public contracts::ILevelCompletePopup {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnStart() override;
    void Close() override;

    void BackButtonPress() override { ButtonClicked(); }

    // The level session calls these in the frame in which it opens the popup.
    void SetLevelNumber(int levelNumber) override;
    void SetLevelText(const std::string& text) override;
    void SetEventTokenBonus(const std::vector<Ref<records::TokenInfo>>& response, bool firstTry) override;
    void ApplyBonusLevelSkin() override;
    void SetDifficultySkin(records::DifficultyLabelType difficulty, bool isRewardLevel) override;
    void SetPopupOffset(Vec2 newOffset) override;

    Actions<>& CloseCallback() override { return m_closeCallback; }

    Actions<>& RaiseEndOfSequence() override { return m_raiseEndOfSequence; }

    void ButtonClicked();  // Leads on to the popups of events, an advertisement, and then out of the level.
    void FadeInOverlay();

    bool Skip() const { return m_skip; }

    const Ref<hud::EventCollectableInfo>& EventCollectableInfo() const { return m_eventInfo; }

protected:
    virtual void OnPopupAppear();
    void OnDisappearing() override;

private:
    using Level = Ref<level::TevikLevel>;

    using EventPopup = Ref<contracts::ILevelEndPopup>;

    void OnEventBannerRewardSequence(contracts::EventBannerRewardSequence& e);
    bool ShouldShowEventScorePopup();
    double RankOf(const EventPopup& popup);  // The lowest one is shown first.
    void OnButtonClicked();
    void SetupLeaguesScorePanel();
    bool ShowFirstTryBadgeOnCompleteAnimation() const;

    Routine LevelCompleteAnimationRoutine(Level level);
    Routine PlayOpeningBurst(Level level);
    Routine RaiseLowerPanel(Level level);
    Routine ClearBoard(Level level);
    Routine PlayEnding();
    Ref<bool> RemoveCoin();
    Routine ShowEventResults(bool isCardNew);
    Routine WaitOrSkip(Func<bool> isDone, Level level);
    Routine OverlayFadeRoutine(float from, float to, float duration);
    void FadeOverlay(float from, float to);

    Ref<Image> m_overlay;
    Ref<ui::SkeletalGraphicAnimator> m_levelEndBeginAnimation, m_levelEndCenter, m_levelEndText, m_levelEndBottom;
    Ref<Entity> m_particleFireBurst, m_particleLevelEndConfettiBurst, m_particleLevelEndConfetti, m_tapToContinue;
    Ref<Entity> m_popupOffset, m_firstTryAnimationObject, m_background, m_leaguesTokenInfoContainer;
    Ref<ui::LocalizedRichText> m_titleNumberText, m_titlePeakText;
    Ref<hud::EventCollectableInfo> m_eventInfo;
    Ref<ScrollView> m_tokensScrollRect;
    Ref<RewardLevelCoinConversion> m_coinConversion;
    Ref<skins::RewardLevelSkin> m_rewardLevelSkin;
    Ref<LeaguesScoringAnimator> m_leaguesScoreAnimator;

    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::INimbraPeakManager> m_nimbraPeakManager;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<level::CoreManager> m_coreManager;
    Inject<contracts::IWagerCoreEvent> m_wagerEventManager;
    Inject<contracts::ILevelDifficultySkinHandlerBase> m_difficultySkinHandler;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::ILeaguesDataProvider> m_leaguesDataProvider;
    Inject<contracts::ILossAversionPriority> m_priorityConfig;
    Inject<contracts::ISeamlessSurveyController> m_surveyController;

    Actions<> m_closeCallback, m_raiseEndOfSequence;
    Ref<records::TokenInfo> m_leaguesTokenInfo;
    std::vector<EventPopup> m_eventPopupsShown;
    RoutineHandle m_overlayFade;
    float m_overlayAlpha = 0;
    bool m_skip = false, m_allowSkip = false, m_isRewardLevel = false, m_tokensToCollect = false;
    bool m_eventBannersBlockInput = false, m_continuesAfterBanners = false;
    bool m_isEventPopupOpen = false, m_hasContinued = false;
};

}  // namespace game::hud
