#include "core/hud/popups/LevelCompletePopup.h"

#include "core/hud/scores/LeaguesScoringAnimator.h"
#include "core/hud/scores/RewardLevelCoinConversion.h"
#include "core/hud/widgets/EventCollectableInfo.h"
#include "core/level/facade/CoreManager.h"
#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "foundation/records/Tokens.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/ILevelEndPopup.h"
#include "shared/contracts/ILossAversion.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/LevelDifficultySkin.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::hud {

using namespace contracts;

constexpr float PANEL_HEIGHT_WITH_TOKENS = 120, PANEL_HEIGHT_WITHOUT_TOKENS = 80;

void LevelCompletePopup::Describe(Fields& f) {
    SortedPopup::Describe(f);
    f("Overlay", m_overlay)("PopupOffset", m_popupOffset)("background", m_background);
    f("LevelEndBeginAnimation", m_levelEndBeginAnimation)("LevelEndCenter", m_levelEndCenter);
    f("LevelEndText", m_levelEndText)("LevelEndBottom", m_levelEndBottom);
    f("TitleNumberText", m_titleNumberText)("TitlePeakText", m_titlePeakText);
    f("FirstTryAnimationObject", m_firstTryAnimationObject);
    STORED(m_particleFireBurst, m_particleLevelEndConfettiBurst, m_particleLevelEndConfetti, m_tapToContinue);
    STORED(m_eventInfo, m_tokensScrollRect, m_coinConversion, m_rewardLevelSkin, m_leaguesScoreAnimator,
           m_leaguesTokenInfoContainer);
}

void LevelCompletePopup::OnEnabled() {
    Signals::Connect<EventBannerRewardSequence>(this, &LevelCompletePopup::OnEventBannerRewardSequence);
}

void LevelCompletePopup::OnDisabled() {
    Signals::Disconnect<EventBannerRewardSequence>(this, &LevelCompletePopup::OnEventBannerRewardSequence);
}

// Behind the transition nobody sees an animation, and the next level must not find the popup still open.
void LevelCompletePopup::Close() {
    ui::PopupHost::IsPopupOpen<ILevelTransitionPopup>() ? CloseImmediate() : SortedPopup::Close();
}

// --- What it shows

void LevelCompletePopup::SetLevelNumber(int levelNumber) {
    bool isPeak = m_nimbraPeakManager->IsCurrentEventActive(levelNumber);
    if (!isPeak) m_titleNumberText->SetArgument("LevelNumber", levelNumber);
    m_titleNumberText->Owner()->SetActive(!isPeak);
    m_titlePeakText->Owner()->SetActive(isPeak);
}

void LevelCompletePopup::SetLevelText(const std::string& text) {
    m_titleNumberText->SetArgument("LevelNumber", text);
    m_titleNumberText->Owner()->SetActive(true);
    m_titlePeakText->Owner()->SetActive(false);
}

void LevelCompletePopup::SetEventTokenBonus(const std::vector<Ref<records::TokenInfo>>& response, bool firstTry) {
    int difficulty = m_coreManager->IsTevikLevelLoaded() ? Bits(m_coreManager->CurrentDifficultyLabel()) : 0;
    m_eventInfo->Init(response, firstTry, difficulty, this);
    if (m_tokensScrollRect) m_tokensScrollRect->SetDirections(m_eventInfo->NeedsToEnableScroll(), /*vertical=*/false);
    m_tokensToCollect = !response.empty();

    auto league = m_leaguesDataProvider->PlimvaleEvent();
    auto leagueName = league ? league->Configuration() : "";
    auto found = std::ranges::find_if(response, [&](auto& token) { return token->RawEventName == leagueName; });
    m_leaguesTokenInfo = found == response.end() ? nullptr : *found;
    if (!m_leaguesTokenInfo)
        m_background->SetLocalPosition({0, m_tokensToCollect ? PANEL_HEIGHT_WITH_TOKENS : PANEL_HEIGHT_WITHOUT_TOKENS});
    if (m_tokensToCollect) m_wagerEventManager->SetWagerEventLevelScore(response);
}

void LevelCompletePopup::ApplyBonusLevelSkin() {
    m_rewardLevelSkin->LevelCompletePopup.Apply(Owner(), /*checkChildrenOfImages=*/false);
}

void LevelCompletePopup::SetDifficultySkin(records::DifficultyLabelType difficulty, bool isRewardLevel) {
    isRewardLevel ? ApplyBonusLevelSkin() : m_difficultySkinHandler->ApplyDifficultySkin(this, Bits(difficulty));
}

void LevelCompletePopup::SetPopupOffset(Vec2 newOffset) { m_popupOffset->SetLocalPosition(newOffset); }

void LevelCompletePopup::SetupLeaguesScorePanel() {
    bool hasScores = m_leaguesTokenInfo && !m_leaguesTokenInfo->LeaguesScores.empty();
    m_leaguesTokenInfoContainer->SetActive(hasScores);
    if (!hasScores) return;
    OrderedMap<records::ScoreSource, int> scores;
    for (auto& [source, score] : m_leaguesTokenInfo->LeaguesScores) scores[source] = score;
    m_leaguesScoreAnimator->AnimateScore(scores, 0).Forget();
}

// --- The way on

void LevelCompletePopup::ButtonClicked() {
    // The back key and the end of the show both lead here, and the level must be left only once.
    if (m_hasContinued || m_isEventPopupOpen || ShouldShowEventScorePopup()) return;
    m_hasContinued = true;
    bool showsSurvey = m_surveyController->TryToShowSurveyForPlacement(records::SurveyPlacement::TransitionScreen);
    if (showsSurvey || m_coreProgress->CurrentLevelNumber() <= m_gameParameters->Data()->showInterstitialAfterLevel)
        return OnButtonClicked();
    m_osprinServices->OsprinAds()->ShowInterstitial("LevelStartInterstitial.default",
                                                    Action<>(this, &LevelCompletePopup::OnButtonClicked));
}

void LevelCompletePopup::OnButtonClicked() {
    SetButtonsInteractable(false);
    m_closeCallback.Empty() ? Close() : m_closeCallback();
}

// Events that end within the limit get a negative rank, so they come first. The others follow by priority.
double LevelCompletePopup::RankOf(const EventPopup& popup) {
    auto event = popup->LevelEndEvent();
    if (!event) return 0;
    double limit = m_gameParameters->Data()->levelEndEventPopupPriorityTimeLeftMinutes;
    double minutesLeft = m_eventQuery->GetTimeLeft(event) / 60;
    return minutesLeft >= limit ? m_priorityConfig->GetPriorityForEvent(event->EventType()) : minutesLeft - limit;
}

bool LevelCompletePopup::ShouldShowEventScorePopup() {
    auto pending = m_diContainer->ResolveAll<ILevelEndPopup>();
    std::erase_if(pending, [&](auto& popup) {
        return !popup->NeedsLevelCompleteInteraction() || std::ranges::count(m_eventPopupsShown, popup) > 0;
    });
    if (pending.empty()) return false;
    m_continuesAfterBanners = m_eventBannersBlockInput;
    if (m_continuesAfterBanners) return true;

    auto first = *std::ranges::min_element(pending, {}, [&](auto& popup) { return RankOf(popup); });
    m_eventPopupsShown.push_back(first);
    m_isEventPopupOpen = true;
    SetButtonsInteractable(false);
    first->ShowEventPopup([self = Ref(this)](bool) {
        if (!self) return;
        self->m_isEventPopupOpen = false;
        self->ButtonClicked();
    });
    return true;
}

void LevelCompletePopup::OnEventBannerRewardSequence(EventBannerRewardSequence& e) {
    m_eventBannersBlockInput = e.EventRewardSequenceOngoing;
    if (!m_eventBannersBlockInput && std::exchange(m_continuesAfterBanners, false)) ButtonClicked();
}

COMPONENT(LevelCompletePopup);

}  // namespace game::hud
