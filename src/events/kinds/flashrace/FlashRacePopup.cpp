// The main popup of the flash race. It shows the track, leads a winner to the podium and the chest, and then offers
// another round.
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventPopupService.h"
#include "events/kinds/flashrace/FlashRaceEndPopups.h"
#include "events/kinds/flashrace/FlashRaceEvent.h"
#include "events/kinds/flashrace/FlashRaceTrack.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::events::flashrace {
namespace {

using records::ChestType;
using runtime::Show;

class RacerToolTip : public ui::ToolTip {  // Says who a racer is.
public:
    void Describe(Fields& f) override {
        ToolTip::Describe(f);
        STORED(m_tooltipName, m_xpTxt, m_levelTxt, m_nimbraPeakTxt);
    }

    void SetTooltip(const records::Player& player) {
        m_tooltipName->SetText(player.name);
        m_xpTxt->SetText(std::to_string(player.playerLevel));
        m_levelTxt->SetArgument("LevelNumber", player.sagaLevel);
        // Someone beyond the highest known level is shown on the peak instead of with a level. If
        // that level is 500, a player at 500 still shows it, and one at 501 does not.
        bool isOnPeak = m_nimbraPeakManager->CachedMaxSagaLevel() < player.sagaLevel;
        Show(m_levelTxt, !isOnPeak);
        Show(m_nimbraPeakTxt, isOnPeak);
    }

private:
    Ref<RichText> m_tooltipName, m_xpTxt;
    Ref<ui::LocalizedRichText> m_levelTxt, m_nimbraPeakTxt;
    Inject<contracts::INimbraPeakManager> m_nimbraPeakManager;
};

// Setup begins the race at once if the data at hand suffice, otherwise after a refresh. BeginRace
// hands the racers to the track, and when the track has shown them, Conclude sends a winner to
// ShowPodium or closes a race that ended without a prize. From the podium the button leads through
// OpenChest to Claim, and the back key leads to Claim directly. What follows this popup waits in
// m_next until OnDisappearing passes it on.
class FlashRacePopup : public EventPopup {
public:
    void Describe(Fields& f) override {
        EventPopup::Describe(f);
        STORED(m_flashRacePodiumPopup, m_flashRaceEndPopup, m_messageText, m_waitingToStartText, m_rerunRoundTag,
               m_rerunRoundText, m_track, m_movementPeriod, m_itemCurve, m_audioItemMovement);
        STORED(m_postponableTooltipContent);
    }

    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override {
        EventPopup::Setup(ev, std::move(onCloseCallback));
        auto race = Race();
        if (!race) return Close();
        UpdateTimer(/*animateClock=*/true);
        RegisterUpdate();
        int round = m_manager->RoundNumber(*race);
        // RoundNumber counts from 1, so the tag is hidden in the first round.
        Show(m_rerunRoundTag, round > 1);
        m_rerunRoundText->SetArgument("RoundNumber", round);
        m_messageText->SetArgument("n", race->targetScore);
        m_track->TargetScore = race->targetScore;
        m_track->SetWaiting(true);
        m_chestPressed = m_track->Podium()->OnChestPressed.Add(this, &FlashRacePopup::ShowChestContents);
        // A leaderboard is enough to show a race that is still open. A winner also needs the
        // bundle with the prize, since ShowPodium can't go on without it.
        if (race->leaderboard && (!race->HasPrize() || FindBundle())) return BeginRace();
        m_eventManager->RefreshData({this, &FlashRacePopup::OnRefreshed});
    }

    void ShowInfoTooltip() override {
        auto race = Race();
        if (!race || !race->ableToPostpone) return EventPopup::ShowInfoTooltip();
        // An empty key gives no tooltip, and the method then ends like one whose tooltip could not
        // be shown.
        auto tip = m_postponableTooltipContent.Value.empty()
                       ? nullptr
                       : ui::PopupHost::ShowToolTip<ui::EventInfoTooltip>("eventInfo");
        if (!tip) return;
        tip->SetLocalizationKey(m_postponableTooltipContent.Value);
        if (InfoTooltipTransform) tip->Owner()->SetPosition(InfoTooltipTransform->Position());
    }

protected:
    // A race that is over ends with a popup of its own, whenever the player leaves this one.
    void OnDisappearing() override {
        auto race = Race();
        // If Claim has already set m_next, the end is taken care of. Otherwise a race that was
        // over before this session is ended quietly, and one that ended during it gets the end
        // popup, which claims it. An unclaimed prize is left alone, so that it can be shown
        // another time.
        if (race && !m_next && m_eventManager->HasEventEnded(race)) {
            if (m_manager->WasOverBeforeThisSession(*race))
                m_eventManager->ClaimAndEndEvent(race, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
            else if (!race->HasPrize())
                m_next = [popups = Ref(m_popupService), race, original = m_flashRaceEndPopup](auto& goOn) {
                    auto end = popups->ShowFromBundle<EventPopup>(original);
                    if (!end) return goOn(false);
                    end->Setup(race, [goOn] { goOn(true); });
                };
        }
        EventPopup::OnDisappearing();
        // The member is emptied as it is handed over, so the same follow-up can't run twice.
        if (m_next) LeadOn(*this, std::exchange(m_next, {}));
    }

private:
    Ref<FlashRaceEvent> Race() const { return m_eventReference.As<FlashRaceEvent>(); }

    Ref<records::InventoryItemBundle> FindBundle() {
        return m_rewardManager->GetExistingRewardBundle(m_eventManager->GetEventExtraBundleId(*m_eventReference));
    }

    void OnRefreshed() {
        // The answer may arrive while the popup is already closing, and then no race may begin.
        if (IsDissappearing()) return;
        RefreshEventData();
        // The event may be missing after the refresh.
        if (Race())
            BeginRace();
        else
            Close();
    }

    void BeginRace() {
        auto race = Race();
        if (m_manager->WasOverBeforeThisSession(*race)) return Close();
        RaceSetup setup{.sound = m_audioItemMovement,
                        .seconds = m_movementPeriod,
                        .curve = m_itemCurve,
                        .badgeCallback = {this, &FlashRacePopup::OnRacerBadgePress},
                        .scoreMargin = race->targetScore};
        // After the start of a further round the leaderboard still belongs to the last one,
        // because ApplyScore drops it with the first win. The racers are then left unset, which
        // also brings up the waiting text.
        if (race->leaderboard && !m_manager->IsNextRoundEventStartedByPlayer(*race)) {
            setup.racers.emplace();
            for (auto& player : race->leaderboard->players)
                setup.racers->push_back({.id = player.playerTag,
                                         .name = player.name,
                                         .emblem = player.avatar,
                                         .score = player.score,
                                         .previousScore = player.previousScore,
                                         .nimbraPeakData = player.nimbraPeakData,
                                         .avatarFrameType = player.avatarFrameType,
                                         .rankId = player.rankId});
        }
        Show(m_waitingToStartText, !setup.racers);
        // A winner can't leave before the prize has been dealt with. ShowPodium and Claim lift
        // this again before they close the popup.
        m_preventClose = race->HasPrize();
        if (m_preventClose) SetButtonsInteractable(false);
        m_track->InitRace(std::move(setup), {this, &FlashRacePopup::OnRaceShown});
    }

    void OnRaceShown() { StartRoutine(Conclude()); }

    // Runs after the track has shown the race. A race that is still open and has no prize leaves
    // the popup as it is. An ended one without a prize closes it, and OnDisappearing then chooses
    // what follows.
    Routine Conclude() {
        constexpr float PAUSE = 0.5f;
        if (!Race()->HasPrize() && !m_eventManager->HasEventEnded(m_eventReference)) co_return;
        co_await Seconds(PAUSE);
        if (Race()->HasPrize())
            ShowPodium();
        else
            Close();
    }

    void OnRacerBadgePress(const std::string& id, const Ref<Racer>& racer) {
        auto& board = Race()->leaderboard;
        // The racer may be missing from the leaderboard, or the leaderboard itself may be missing.
        // Both lead to no tooltip.
        auto player = board ? board->GetPlayer(id) : nullptr;
        auto tip = player ? ui::PopupHost::ShowToolTip<RacerToolTip>(id) : nullptr;
        if (!tip) return;
        tip->SetTooltip(*player);
        tip->Owner()->SetPosition(racer->Owner()->FindInChildren<Button>()->Owner()->Position());
    }

    void ShowChestContents(int rank, const Ref<Entity>& chest) {
        auto tip = ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(chest->Name());
        if (!tip) return;
        auto& rewards = m_manager->GetRewards(*Race());
        // Places beyond the list get the rewards of the last one. With three entries, rank 4 reads
        // index 2.
        tip->Setup(RewardsOfPlace(rewards, std::min(rank, static_cast<int>(rewards.size()) - 1)));
        tip->Owner()->SetPosition(chest->Position());
    }

    // --- the prize
    void ShowPodium() {
        auto prize = FindBundle();
        if (!prize) {  // The server has not answered yet, so the prize waits.
            // Without this the popup would still refuse to close, and the player would be stuck
            // with a prize that can't be shown yet.
            m_preventClose = false;
            return Close();
        }
        auto podium = prize->Items.empty()
                          ? nullptr
                          : m_popupService->ShowFromBundle<FlashRacePodiumPopup>(m_flashRacePodiumPopup);
        // An empty bundle or a podium that can't be shown must not hold up the claim, so it
        // happens without the display.
        if (!podium) return Claim();
        // The position counts from 1 and the rank from 0, so the winner passes 0.
        podium->Setup(Race()->position - 1, prize->Items, {this, &FlashRacePopup::OpenChest},
                      {this, &FlashRacePopup::Claim});
    }

    void OpenChest() {
        // The bundle is looked up again, as time has passed on the podium. If it has gone, there
        // is no chest to open and the event is claimed directly.
        auto prize = FindBundle();
        if (!prize) return Claim();
        constexpr ChestType BY_RANK[] = {ChestType::BigChest, ChestType::MediumChest, ChestType::SmallChest};
        int rank = Race()->position - 1;
        auto chest = ui::PopupHost::Show<popups::ChestReceivedPopup>();
        // Position 2 gives rank 1 and the medium chest. Position 5, or a position of 0 with its
        // rank of -1, lies outside the table and gets the saga chest.
        chest->Setup(rank >= 0 && rank < std::ssize(BY_RANK) ? BY_RANK[rank] : ChestType::Saga,
                     m_rewardManager->CreateRewardFromBundle(*prize), chest->GetLocalizedEventName(m_eventReference));
        // The claim waits until the player has closed the chest.
        chest->OnCloseActions().push_back({this, &FlashRacePopup::Claim});
    }

    void Claim() {
        auto id = m_eventReference->Id();
        auto current = m_eventManager->GetEventById(id);
        // The event known to the manager is preferred to the reference held here, which serves if
        // the id is no longer found.
        m_eventManager->ClaimAndEndEvent(current ? current : m_eventReference, {}, /*forceRefresh=*/true,
                                         /*sendAnalytics=*/true);
        // This has to be set before Close, because OnDisappearing reads it. The race is looked up
        // by id when the action runs, so it reflects the claim. If no further round is possible,
        // goOn(false) ends the chain, and otherwise the event popup offers one.
        m_next = [rounds = Ref(m_manager), popups = Ref(m_eventPopupService), id](auto& goOn) {
            auto race = rounds->FindEvent(id);
            if (!race || !rounds->CanEventBeRestarted(*race)) return goOn(false);
            popups->ShowEventPopup(race, goOn,
                                   analytics::AnalyticsUtils::GeneratePopupAnalytics(
                                       "main_screen", "Event", "", /*autoTriggered=*/true, "round_completed"));
        };
        m_preventClose = false;
        Close();
    }

    Ref<Entity> m_flashRacePodiumPopup, m_flashRaceEndPopup, m_waitingToStartText, m_rerunRoundTag;
    Ref<ui::LocalizedRichText> m_messageText, m_rerunRoundText;
    Ref<PlayerRacerController> m_track;
    ui::LocalizationKey m_postponableTooltipContent;
    float m_movementPeriod = 1;  // In seconds.
    Curve m_itemCurve;
    std::string m_audioItemMovement;
    Action<const Action<bool>&> m_next;  // Shows what follows this popup.
    Token m_chestPressed;
    Inject<FlashRaceEventManager> m_manager;
    Inject<contracts::IEventPopupService> m_eventPopupService;
};

COMPONENT(RacerToolTip);
COMPONENT(FlashRacePopup);

}  // namespace
}  // namespace game::events::flashrace
