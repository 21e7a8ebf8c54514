// The popup that invites the player to a round of the flash race, and to another one after a video.
#include "audio/radio/RadioChannel.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/scene/Entity.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/kinds/flashrace/FlashRaceEvent.h"
#include "events/ui/EventInfoPopup.h"
#include "foundation/records/RewardItem.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ItemViews.h"
#include "meta/landing/LandingScreenManager.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IRewardPopups.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/sound/sessions/VideoAdRadioSession.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::events::flashrace {
namespace {

using contracts::AdFinishedEvent;
using runtime::Show;
using sound::VideoAdRadioSession;
using ui::LocalizationKey;

// Both outcomes of a video come through here, so whoever heard OnVideoAdStarted also hears the end
// when the video fails.
void ReportVideoEnded(bool completed) {
    audio::RadioChannel<VideoAdRadioSession::OnVideoAdEnded>::Send();
    Signals::Send(AdFinishedEvent{AdFinishedEvent::AdTypes::FlashRaceEventLives, completed});
}

// Offers either the first round or a further one, as Setup decides in m_canRestart. The plain
// buttons go through StartRace, which checks the time again and records the start. The video
// button goes through VideoRewardAsync, which creates the reward bundle, records the start and
// shows the reward before the popup closes. Both paths record the start in Start.
class FlashRaceEventInfoPopup : public EventInfoPopup {
public:
    void Describe(Fields& f) override {
        EventInfoPopup::Describe(f);
        STORED(m_closeButton, m_okButton, m_okText, m_rerunButton, m_rerunWithAdButton, m_rerunWithAdButtonArea,
               m_adRewardView, m_rerunDescription, m_rerunYesButton, m_postponeOutOfTimeTitle,
               m_postponeOutOfTimeContent);
    }

    void Setup(const Ref<Event>& ev) override {
        EventInfoPopup::Setup(ev);
        auto race = ev.As<FlashRaceEvent>();
        if (!race) return CloseImmediate();
        // CanEventBeRestarted stays true until the first win of the next round, so a round that
        // was already started has to be excluded here.
        m_canRestart = m_manager->CanEventBeRestarted(*race) && !m_manager->IsNextRoundEventStartedByPlayer(*race);
        // The player may decline a round that has not been started.
        Show(m_closeButton, race->ableToPostpone && m_manager->ShouldSkipLevelRewards(*race));
        m_descriptionText->SetArgument("n", race->targetScore);
        bool canUseAd = m_canRestart && CanUseAd(*race);
        // The video offer takes the place of the plain button. CanUseAd has checked that adReward
        // is not empty, so its front can be read below.
        Show(m_okButton, !canUseAd);
        Show(m_rerunWithAdButtonArea, canUseAd);
        if (canUseAd) {
            m_adRewardView->Setup(race->adReward.front());
            m_osprinServices->OsprinAds()->AdsPlacementShown(Placement());
        }
        if (!m_canRestart) return;
        m_descriptionText->SetKey(m_rerunDescription.Value);
        m_okText->SetKey(m_rerunYesButton.Value);
    }

    void SetCloseButton() override {
        // The handlers are removed first, so that a second call does not make one tap act twice.
        for (auto& button : {m_okButton, m_rerunButton, m_rerunWithAdButton, m_closeButton}) button->OnClick().Clear();
        for (auto& button : {m_okButton, m_rerunButton})
            button->OnClick().Add(this, &FlashRaceEventInfoPopup::StartRace);
        m_rerunWithAdButton->OnClick().Add(this, &FlashRaceEventInfoPopup::RerunWithAd);
        m_closeButton->OnClick().Add(this, &FlashRaceEventInfoPopup::Close);
    }

private:
    std::string Placement() const { return m_gameParameters->Data()->FlashRaceRerunVideoRewardPlacement; }

    bool CanUseAd(const FlashRaceEvent& race) const {
        // The placement is checked for being empty before the ads are asked about it.
        return m_manager->IsVideoAdEnabled(race) && !race.adReward.empty() && !Placement().empty() &&
               m_osprinServices->OsprinAds()->IsAdsReady(Placement());
    }

    // The event is looked up by its id, because the record may have changed while the popup was
    // open. The result may be null.
    Ref<FlashRaceEvent> Race() const { return m_manager->FindEvent(m_eventRef->Id()); }

    void StartRace() {
        auto race = Race();
        if (!race || !race->ableToPostpone || !race->IsPlayerEligible()) return Close();
        // Time may have run out since Setup. A further round must still be open for a restart, and
        // a first round must still be allowed to start. A race with completed rounds that is not a
        // restart is already under way and passes.
        bool isTooLate = m_canRestart ? !m_manager->CanEventBeRestarted(*race)
                                      : race->roundsComplete == 0 && !m_manager->IsAllowedToStartOrContinue(*race);
        if (isTooLate)
            ShowCantBeStartedPopup();
        else
            SetEventStartedAndOpenPlay(*race);
    }

    void ShowCantBeStartedPopup() {
        ui::PopupHost::Show<ui::MessagePopup>(m_postponeOutOfTimeTitle.Value, m_postponeOutOfTimeContent.Value);
        Close();
    }

    void Start(const FlashRaceEvent& race) {
        // The start is stored before the analytics are sent, because
        // GetProgressAnalyticsParameters reports nothing without a start time.
        m_manager->SetEventStartedByPlayer(race);
        m_clientOperationManager->SaveToDisk();  // Otherwise the next levels might not count.
        m_eventManager->SendEventProgressAnalytics(Race(), {.claimedRewardIndex = 1});
    }

    void SetEventStartedAndOpenPlay(const FlashRaceEvent& race) {
        Start(race);
        // The play popup opens by itself for a first round only. The action keeps its own
        // reference and name, so it does not need this popup when it runs.
        if (!m_canRestart)
            OnCloseActions().push_back(
                [landing = Ref<landing::LandingScreenManager>(m_landingScreenManagement), name = race.configuration] {
                    if (landing) landing->AutoOpenPlayPopup(/*fromLandingScreen=*/false, name);
                });
        Close();
    }

    // --- another round after a video
    void RerunWithAd() {
        // This check spares the consent flow while a video is under way. The flag itself is set
        // later, after the consent.
        if (!m_isVideoRequested) VideoRewardAsync().Forget();
    }

    Task<> VideoRewardAsync() {
        co_await m_osprinServices->GdprConsentFlowAsync(contracts::GdprConsentPlacement::BeforeRewardVideoAd,
                                                        DestroyToken());
        // Two taps can both wait for the consent, as the flag is not yet set then. The first to
        // come back sets it, and the other one stops here.
        if (std::exchange(m_isVideoRequested, true)) co_return;  // The button was tapped twice.
        audio::RadioChannel<VideoAdRadioSession::OnVideoAdStarted>::Send();
        // The callbacks can run after the popup has gone, so they hold it weakly. The manager is
        // held strongly, since the reward depends on it.
        m_osprinServices->OsprinAds()->ShowVideoForReward(
            Placement(),
            [self = Weak<FlashRaceEventInfoPopup>(Ref(this)), manager = Ref<FlashRaceEventManager>(m_manager),
             id = m_eventRef->Id()] {
                ReportVideoEnded(/*completed=*/true);
                // The reward is created even if the popup is gone. The home screen then shows it.
                auto race = manager->FindEvent(id);
                // The video takes time, so the round is checked once more. Too late means no
                // reward bundle and the message that the race can't be started.
                bool isInTime = race && manager->CanEventBeRestarted(*race);
                // This has to come before ShowRewardAndStart, which looks for the bundle right
                // away.
                if (isInTime) manager->CreateAdRewardBundle(id).Forget();
                if (auto popup = self.Lock()) isInTime ? popup->ShowRewardAndStart() : popup->ShowCantBeStartedPopup();
            },
            [self = Weak<FlashRaceEventInfoPopup>(Ref(this))] {
                ReportVideoEnded(/*completed=*/false);
                // After a failed video the button works again. After a completed one the flag
                // stays set, so no second reward can be requested here.
                if (auto popup = self.Lock()) popup->m_isVideoRequested = false;
            });
    }

    void ShowRewardAndStart() {
        // The caller has just found the event, so it is not checked again. The round starts before
        // the reward is shown, and therefore also counts if the bundle is missing or its popup
        // can't open.
        Start(*Race());
        auto bundle =
            m_rewardManager->GetExistingRewardBundle(m_eventRef->Id() + FlashRaceEventManager::AD_REWARD_SUFFIX);
        if (!bundle || bundle->Items.empty()) return Close();
        auto popup = ui::PopupHost::Show<contracts::IVideoAdRewardPopup>(
            {}, analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Ads", "", /*autoTriggered=*/true,
                                                                  "flash_race_ad_watched"));
        if (!popup) return Close();
        // The popup displays the first item, but the claim goes by the bundle id. The action keeps
        // the reward manager itself, so the claim works even if the invitation has gone.
        popup->Setup(New<records::Reward>(/*chest=*/"", New<records::RewardItem>(bundle->Items[0])),
                     [self = Weak<FlashRaceEventInfoPopup>(Ref(this)),
                      rewards = Ref<contracts::IRewardManager>(m_rewardManager), id = bundle->Id] {
                         // This is the gift for the video and not the prize of the race, so the
                         // event must not be marked as claimed.
                         rewards->ClaimReward(id, /*flagEventClaimed=*/false);
                         if (auto invitation = self.Lock()) invitation->Close();
                     });
    }

    Ref<Button> m_closeButton, m_okButton, m_rerunButton, m_rerunWithAdButton;
    Ref<Entity> m_rerunWithAdButtonArea;
    Ref<economy::InventoryItemView> m_adRewardView;
    Ref<ui::LocalizedRichText> m_okText;
    LocalizationKey m_rerunDescription, m_rerunYesButton, m_postponeOutOfTimeTitle, m_postponeOutOfTimeContent;
    bool m_canRestart = false;  // The popup offers a further round.
    bool m_isVideoRequested = false;
    Inject<FlashRaceEventManager> m_manager;
    Inject<landing::LandingScreenManager> m_landingScreenManagement;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

// Plays a row of animations on the puppet of its object, and repeats the last one.
class InfoAnimationControl : public Component {
public:
    void Describe(Fields& f) override { STORED(m_defaultAnimation, m_animationOrder); }

    void OnStart() override {
        auto puppet = Find<Puppet>();
        if (m_animationOrder.empty() || !puppet) return;
        puppet->Set(m_defaultAnimation);
        // The addresses are compared and not the names. In a row of "a", "b", "a" only the final
        // "a" repeats, and the queue does not get stuck at the first.
        for (auto& name : m_animationOrder) puppet->Queue(name, /*loop=*/&name == &m_animationOrder.back());
    }

private:
    std::string m_defaultAnimation;
    std::vector<std::string> m_animationOrder;
};

COMPONENT(FlashRaceEventInfoPopup);
COMPONENT(InfoAnimationControl);

}  // namespace
}  // namespace game::events::flashrace
