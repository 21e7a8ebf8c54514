// The popups of the flash race: the invitation to a round, the track with its end, and the podium.
#include "audio/Core.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "events/kinds/flashrace/FlashRaceEvent.h"
#include "events/ui/EventInfoPopup.h"
#include "events/ui/EventPopup.h"
#include "events/ui/RaceTrack.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/parameters/StoredFields.h"
#include "shared/ui/timers/EventTimer.h"

namespace game::events::flashrace {
namespace {

using records::ChestType;
using runtime::Show;

// The invitation to a round. Setup gives the ok button StartRace as its handler, and StartRace
// marks the event as started by the player.
class FlashRaceEventInfoPopup : public EventInfoPopup {
public:
    void Describe(Fields& f) override {
        EventInfoPopup::Describe(f);
        STORED(m_okButton, m_okText, m_rerunDescription, m_rerunYesButton);
    }

    void Setup(const Ref<Event>& ev) override {
        EventInfoPopup::Setup(ev);
        auto race = ev.As<FlashRaceEvent>();
        if (!race) return CloseImmediate();
        // Handlers from the base setup or an earlier Setup go first, so that a press runs
        // StartRace once.
        m_okButton->OnClick().Clear();
        m_okButton->OnClick().Add(this, &FlashRaceEventInfoPopup::StartRace);
        m_descriptionText->SetArgument("n", race->targetScore);
        if (!m_manager->CanEventBeRestarted(*race)) return;
        m_descriptionText->SetKey(m_rerunDescription.Value);
        m_okText->SetKey(m_rerunYesButton.Value);
    }

    void SetCloseButton() override {}  // The template's own button closes it.

private:
    void StartRace() {
        // The event is looked up anew, since it may have changed or gone while the popup was open.
        // Without a flash race under that id nothing starts, but the popup still closes.
        auto race = m_eventManager->GetEventById(m_eventRef->Id()).As<FlashRaceEvent>();
        if (race && race->IsPlayerEligible() && m_manager->IsAllowedToStartOrContinue(*race)) {
            m_manager->SetEventStartedByPlayer(*race);
            m_eventManager->SendEventProgressAnalytics(race);
        }
        Close();
    }

    Ref<Button> m_okButton;
    Ref<ui::LocalizedRichText> m_okText;
    records::LocalizationKey m_rerunDescription, m_rerunYesButton;
    Inject<FlashRaceEventManager> m_manager;
};

// Hangs the chests above the racers in front and runs the climb. PlaceChests and RunRacers both
// walk m_setup.racers and ask SlotOf for the slot that shows each id.
class PlayerRacerController : public RacerController {
public:
    void Describe(Fields& f) override {
        RacerController::Describe(f);
        STORED(m_chests);
    }

    // Set it before InitRace, which hands it to SetLeaderItems.
    int TargetScore = 0;

    // One racer after the other begins to climb, the leader first. The scores start from those of the leaderboard.
    void InitRace(RaceSetup setup, Action<> onComplete) {
        // Null and empty both mean that nobody races yet. onComplete then runs before InitRace
        // returns, so the caller must be ready for it.
        bool isWaiting = !setup.racers || setup.racers->empty();
        SetWaiting(isWaiting);
        if (isWaiting) return onComplete();
        m_setup = std::move(setup);
        SetLeaderItems(*m_setup.racers, TargetScore);
        m_racerCollection = ReorderRacers(*m_setup.racers);
        SetRacers(m_racerCollection, m_setup, /*showTargetScore=*/true);
        // SlotOf searches the slots by their data, so the chests come after SetRacers.
        PlaceChests();
        if (!m_setup.sound.empty()) audio::Core::PostEvent(m_setup.sound);
        StartRoutine(RunRacers(std::move(onComplete)));
    }

    Actions<int, const Ref<Entity>&> OnChestPressed;  // The place counts from 0.

protected:
    bool OwnRacerPredicate(const RacerData& racer) const override { return racer.id == m_profile->GetPlayerTag(); }

private:
    // Gives null if no active slot shows the racer. An inactive slot is passed over even if its
    // data carries the id.
    Ref<Racer> SlotOf(const std::string& id) const {
        auto found = std::ranges::find_if(
            m_racers, [&](auto& slot) { return slot->Owner()->IsActiveSelf() && slot->Data().id == id; });
        return found == m_racers.end() ? nullptr : *found;
    }

    void PlaceChests() {  // Each hangs above the lane of the racer who holds its place.
        for (std::size_t place = 0; place < m_chests.size(); ++place) {
            // With two racers and three chests, place 2 has no slot and its chest is hidden.
            auto slot = place < m_setup.racers->size() ? SlotOf((*m_setup.racers)[place].id) : nullptr;
            Show(m_chests[place], static_cast<bool>(slot));
            if (!slot) continue;
            auto chest = m_chests[place]->Owner();
            auto lane = slot->Owner()->Rect().World();
            // The chest keeps its height and takes the middle of the lane: x from 100 to 180 gives
            // 140.
            chest->SetPosition({(lane.min.x + lane.max.x) / 2, chest->Position().y});
            // InitRace can run again, and without this one press would then report twice.
            m_chests[place]->OnClick().Clear();
            m_chests[place]->OnClick().Add([self = Weak<PlayerRacerController>(Ref(this)), place, chest] {
                if (auto track = self.Lock()) track->OnChestPressed(static_cast<int>(place), chest);
            });
        }
    }

    Routine RunRacers(Action<> onComplete) {
        // This needs at least one racer, which InitRace has made sure of.
        auto [lowest, highest] = std::ranges::minmax_element(*m_setup.racers, {}, &RacerData::score);
        int low = lowest->score, high = highest->score;
        auto running = std::make_shared<int>(0);
        // The loop pauses between racers, and another InitRace may replace m_setup meanwhile, so
        // it walks a copy.
        for (auto racers = *m_setup.racers; auto& racer : racers) {
            auto slot = SlotOf(racer.id);
            if (!slot) continue;
            // Counted before the climb starts, so that one which ends at once cannot bring the
            // number below zero.
            ++*running;
            slot->InitMovement({.lowScore = low,
                                .topScore = high,
                                .seconds = m_setup.seconds,
                                .curve = m_setup.curve,
                                .onComplete = [running](const RacerData&) { --*running; }});
            // If MaxRacers() is 5, the starts are 0.2 seconds apart.
            co_await Seconds(1 / static_cast<float>(MaxRacers()));
        }
        co_await Until([running] { return *running == 0; });
        onComplete();
    }

    std::vector<Ref<Button>> m_chests;  // The first place comes first.
    Inject<IEventPlayerProfile> m_profile;
};

class FlashRacePodiumPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_message, m_chest, m_chestSprites, m_medals, m_particles);
    }

    // The rank counts from 0, while the text counts from 1.
    void Setup(int rank) {
        m_message->SetArgument("rank", rank + 1);
        m_message->Localize();
        auto last = static_cast<int>(m_chestSprites.size()) - 1;
        // A rank past the last sprite takes the last: with four sprites, rank 6 gives index 3. The
        // list must hold at least one.
        m_chest->SetSprite(m_chestSprites[static_cast<std::size_t>(std::clamp(rank, 0, last))]);
        // Only the medal of this rank shows. Rank 5 with three medals hides them all, and so does
        // -1, as std::cmp_equal compares by value across signedness.
        for (std::size_t place = 0; place < m_medals.size(); ++place)
            Show(m_medals[place], std::cmp_equal(place, rank));
        Show(m_particles, rank < 3);
    }

private:
    Ref<ui::LocalizedRichText> m_message;
    Ref<Image> m_chest;
    std::vector<Ref<Sprite>> m_chestSprites;
    std::vector<Ref<Entity>> m_medals;
    Ref<Entity> m_particles;
};

// Shows the race and leads to its end. Setup calls BeginRace, at once or after a refresh, and the
// track calls OnRaceShown when the climb is over. With a prize, the way goes through ShowPodium,
// OpenChest and Claim, each step waiting for the popup before it to close. Without one, an ended
// race shows its end here and is claimed in OnDisappearing.
class FlashRacePopup : public EventPopup {
public:
    void Describe(Fields& f) override {
        EventPopup::Describe(f);
        STORED(m_flashRacePodiumPopup, m_messageText, m_waitingToStartText, m_endText, m_endButton, m_rerunRoundTag,
               m_rerunRoundText, m_track, m_movementPeriod, m_itemCurve, m_audioItemMovement);
    }

    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override {
        EventPopup::Setup(ev, std::move(onCloseCallback));
        auto race = Race();
        if (!race) return Close();
        UpdateTimer(/*animateClock=*/true);
        RegisterUpdate();
        int round = m_manager->RoundNumber(*race);
        Show(m_rerunRoundTag, round > 1);
        m_rerunRoundText->SetArgument("RoundNumber", round);
        m_messageText->SetArgument("n", race->targetScore);
        for (auto& text : {m_rerunRoundText, m_messageText}) text->Localize();
        Show(m_endText, false);
        Show(m_endButton, false);
        m_track->TargetScore = race->targetScore;
        m_track->SetWaiting(true);
        m_chestPressed = m_track->OnChestPressed.Add(this, &FlashRacePopup::ShowChestContents);
        // The race begins at once if the leaderboard is there and a prize, if one is due, has its
        // bundle. Otherwise the data is refreshed first.
        if (race->leaderboard && !(race->HasPrize() && !FindPrize())) return BeginRace();
        // The answer may come after the popup has gone, so the callback holds it weakly and checks
        // it.
        m_eventManager->RefreshData([self = Weak<FlashRacePopup>(Ref(this))] {
            auto popup = self.Lock();
            if (!popup || !popup->Owner()) return;
            popup->RefreshEventData();
            if (popup->Race())
                popup->BeginRace();
            else
                popup->Close();
        });
    }

protected:
    // The end is claimed when the player leaves the popup that has shown it.
    void OnDisappearing() override {
        // The exchange clears the flag, so the event is claimed once even if this runs again. The
        // way through Claim leaves the flag unset and is not claimed twice.
        if (std::exchange(m_showsEnd, false))
            m_eventManager->ClaimAndEndEvent(m_eventReference, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
        EventPopup::OnDisappearing();
    }

private:
    Ref<FlashRaceEvent> Race() const { return m_eventReference.As<FlashRaceEvent>(); }

    // Null means that the bundle is missing or empty. The callers ask again at each step, since
    // the bundle may arrive or go in between.
    Ref<records::Reward> FindPrize() {
        auto bundle =
            m_rewardManager->GetExistingRewardBundle(m_eventManager->GetEventExtraBundleId(*m_eventReference));
        return bundle && !bundle->Items.empty() ? m_rewardManager->CreateRewardFromBundle(*bundle) : nullptr;
    }

    void BeginRace() {
        auto race = Race();
        RaceSetup setup{.sound = m_audioItemMovement,
                        .seconds = m_movementPeriod,
                        .curve = m_itemCurve,
                        .scoreMargin = race->targetScore};
        // Once the player has started the next round, this leaderboard is not shown. The racers
        // stay unset, and the track waits.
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
        // This reads setup before it is moved into InitRace below.
        Show(m_waitingToStartText, !setup.racers);
        // With a prize, the player is held here until Claim, or until ShowPodium finds nothing to
        // show. It is set before InitRace, which may call OnRaceShown at once.
        m_preventClose = race->HasPrize();
        if (m_preventClose) SetButtonsInteractable(false);
        m_track->InitRace(std::move(setup), {this, &FlashRacePopup::OnRaceShown});
    }

    // A race without a prize that has not ended just leaves the track on view.
    void OnRaceShown() {
        if (Race()->HasPrize()) return ShowPodium();
        if (!m_eventManager->HasEventEnded(m_eventReference)) return;
        m_showsEnd = true;
        Show(m_messageText, false);
        m_showTimer = false;
        Show(m_timer, false);
        Show(m_endText, true);
        Show(m_endButton, true);
    }

    void ShowPodium() {
        auto podium =
            FindPrize() ? m_popupService->ShowFromBundle<FlashRacePodiumPopup>(m_flashRacePodiumPopup) : nullptr;
        if (!podium) {  // The server has not answered yet, so the prize waits.
            // The lock must go before Close. Nothing is claimed on this way, so the prize can
            // still be shown later.
            m_preventClose = false;
            return Close();
        }
        // The position counts from 1 and the rank from 0, so position 1 becomes rank 0.
        podium->Setup(Race()->position - 1);
        podium->OnCloseActions().push_back({this, &FlashRacePopup::OpenChest});
    }

    void OpenChest() {
        auto prize = FindPrize();
        // Without a prize there is no chest to open, but the event is still claimed.
        if (!prize) return Claim();
        constexpr ChestType BY_RANK[] = {ChestType::BigChest, ChestType::MediumChest, ChestType::SmallChest};
        int rank = Race()->position - 1;
        auto chest = ui::PopupHost::Show<popups::ChestReceivedPopup>();
        // Position 2 gives rank 1 and the medium chest. Position 4 gives rank 3, outside the
        // table, and so the Saga chest.
        chest->Setup(rank >= 0 && rank < std::ssize(BY_RANK) ? BY_RANK[rank] : ChestType::Saga, prize,
                     chest->GetLocalizedEventName(m_eventReference));
        chest->OnCloseActions().push_back({this, &FlashRacePopup::Claim});
    }

    // Claims the event, then puts a new close callback around the old one. If the event under the
    // same id can be restarted, its popup opens next and the old callback waits for that one to
    // close.
    void Claim() {
        auto id = m_eventReference->Id();
        auto current = m_eventManager->GetEventById(id);
        m_eventManager->ClaimAndEndEvent(current ? current : m_eventReference, {}, /*forceRefresh=*/true,
                                         /*sendAnalytics=*/true);
        // The callback holds what it needs by itself and not through the popup, which is closing
        // when it runs. The old callback is copied into it before the member is overwritten.
        m_onCloseCallback = [hub = Ref<EventManager>(m_eventManager), rounds = Ref<FlashRaceEventManager>(m_manager),
                             popups = Ref<contracts::IEventPopupService>(m_eventPopupService), id,
                             onClose = m_onCloseCallback] {
            // Looked up only now, because claiming may have put another round under this id.
            auto next = hub->GetEventById(id).As<FlashRaceEvent>();
            if (next && rounds->CanEventBeRestarted(*next))
                popups->ShowEventPopup(next,
                                       [onClose](bool) {
                                           if (onClose) onClose();
                                       },
                                       {});
            else if (onClose)
                onClose();
        };
        m_preventClose = false;
        Close();
    }

    // The place counts from 0, as OnChestPressed reports it.
    void ShowChestContents(int place, const Ref<Entity>& chest) {
        auto tip = ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(chest->Name());
        if (!tip) return;
        tip->Setup(RewardsOfPlace(Race()->rewards, place));
        tip->Owner()->SetPosition(chest->Position());
    }

    Ref<Entity> m_flashRacePodiumPopup, m_waitingToStartText, m_endText, m_endButton, m_rerunRoundTag;
    Ref<ui::LocalizedRichText> m_messageText, m_rerunRoundText;
    Ref<PlayerRacerController> m_track;
    float m_movementPeriod = 1;  // In seconds.
    Curve m_itemCurve;
    std::string m_audioItemMovement;
    // Set when OnRaceShown shows the end, and cleared by OnDisappearing as it claims.
    bool m_showsEnd = false;
    Token m_chestPressed;
    Inject<FlashRaceEventManager> m_manager;
    Inject<contracts::IEventPopupService> m_eventPopupService;
};

COMPONENT(FlashRaceEventInfoPopup);
COMPONENT(PlayerRacerController);
COMPONENT(FlashRacePodiumPopup);
COMPONENT(FlashRacePopup);

}  // namespace
}  // namespace game::events::flashrace
