// The popup of the music boxes. For each tier that the score has reached, the player chooses a closed box. It opens
// with a tune and pays the next tier's prize, whichever box it is.
#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/musicboxes/GusksBalletChestPopup.h"
#include "events/kinds/musicboxes/GusksBalletEvent.h"
#include "events/kinds/musicboxes/MusicBoxesAnimationControl.h"
#include "events/kinds/musicboxes/MusicBoxesAudioHandler.h"
#include "events/kinds/musicboxes/MusicalTier.h"
#include "events/ui/BirdFeedback.h"
#include "events/ui/SinglePlayerTierEventPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/landing/LandingScreenManager.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"
#include "shared/ui/effects/TimedEffects.h"

namespace game::events::musicboxes {
namespace {

using runtime::Show;

// Stands for no box, no tier and no sticker, as 0 is a valid index for all three.
constexpr int NONE = -1;

// A tier passes through two steps. Advance offers the closed boxes and leaves the chosen one in
// m_selectedIndex, and ClaimReward then starts PayTier, which shows the prize and claims it for
// that box. The box is stored as open only with the claim, so until then it has to be counted
// separately.
class MusicBoxesEventPopup : public SinglePlayerTierEventPopup {
public:
    void Describe(Fields& f) override {
        SinglePlayerTierEventPopup::Describe(f);
        STORED(m_tierActiveOverlay, m_stickers, m_buttonContinue, m_musicBoxesGuskFeedback, m_advice,
               m_animationControl, m_chest);
        f.Operation("OnContinueClick", this, &MusicBoxesEventPopup::OnContinueClick);
        f.Operation("OnChestClicked", this, &MusicBoxesEventPopup::OnChestClicked);
    }

    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;

    void SetCompletedState() override {
        SinglePlayerTierEventPopup::SetCompletedState();
        Advise("EventCompletedStateMessage");
    }

protected:
    std::string ProgressKey() const override { return "MusicBoxesEventProgressShown"; }

    Ref<Entity> MainRewardChestRectTransform() override { return m_chest; }

    int LastShownScore() override { return State().LastShownScore(); }

    void SetLastShownScore(int score) override { State().SetLastShownScore(score); }

    // The progress passed in is not used, since the shelf is drawn from the stored boxes and the
    // score.
    void SetTierProgress(int) override { SetTiersDefault(); }

    bool EventHasEnded() override;
    Routine Advance(int index) override;
    void ClaimReward(int rewardIndex, Action<> callback) override;

    bool CoversHomeScreen() const override { return true; }

    void OnDisappearing() override;

private:
    GusksBalletStateDataContainer& State() { return m_guskEventDataProvider->StateDataContainer(); }

    void OpenPaidBoxes();
    void SetTiersDefault();
    void SetupStickers();
    Ref<Sprite> StickerSprite(int sticker, bool isRevealed);
    void Advise(const std::string& message);

    void AnimateBoxesSelection();
    void OpenBox(int box);
    Routine PayTier(int index, Action<> callback);
    void PerformClaim();
    Routine RevealSticker(int sticker);
    Routine RunFinalAnimation();

    void OnContinueClick();
    void OnChestClicked();

    Ref<Entity> m_tierActiveOverlay, m_chest;
    std::vector<Ref<Image>> m_stickers;
    Ref<Button> m_buttonContinue;
    Ref<BirdFeedback> m_musicBoxesGuskFeedback;
    Ref<ui::LocalizedRichText> m_advice;
    Ref<MusicBoxesAnimationControl> m_animationControl;
    int m_selectedIndex = NONE;  // The box that the player has chosen.
    int m_rewardIndex = NONE;    // The tier whose prize is on the screen, and not claimed yet.
    // The result of the latest claim. It is empty if the service returned none, and PayTier then
    // has no envelope to wait for.
    std::optional<contracts::InventoryRewardClaimEvent> m_claim;

    Inject<GusksBalletDataProvider> m_guskEventDataProvider;
    Inject<MusicBoxesAudioHandler> m_audioHandler;
    Inject<landing::LandingScreenManager> m_landingScreenManagement;
};

// --- Opening and closing

void MusicBoxesEventPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    if (!ev) return Close();
    m_animationControl->Setup();
    m_audioHandler->PopupOpenedAudio();
    m_eventReference = ev;
    // Runs before the stickers and the feedback are set up, because it may raise the counts that
    // both of them read.
    OpenPaidBoxes();
    SetupStickers();
    m_musicBoxesGuskFeedback->InitFeedback(BOX_COUNT, State().OpenCount(), /*token=*/nullptr);
    // These handlers are added before the base Setup, so that a sequence starting in there would
    // reach them too.
    RaiseSequenceStart.Add([this] {
        Show(m_buttonContinue, false);
        SetTiersDefault();
    });
    RaiseSequenceEnd.Add([this] {
        Show(m_buttonContinue, !m_eventManager->HasEventEnded(TierEvent()) && !m_eventComplete);
        SetTiersDefault();
    });
    SinglePlayerTierEventPopup::Setup(ev, std::move(onCloseCallback));
    Introduce();
}

// The game may have ended after a prize was claimed and before that was noted, here or on another device. Its tier is
// not offered again, since it has nothing left to pay.
void MusicBoxesEventPopup::OpenPaidBoxes() {
    auto ballet = TierEvent().As<GusksBalletEvent>();
    int paid = m_eventRewardService->GetClaimedTier(ballet);
    // Which boxes were chosen is not known here, so the first closed ones are opened until the
    // count matches. With 4 tiers paid and boxes 0, 6 and 9 open, box 1 is opened and the loop
    // stops.
    for (int box = 0; box < BOX_COUNT && State().OpenCount() < paid; ++box)
        if (!State().IsOpen(box)) State().SetBoxNewState(box, BoxState::Collected);
    // The shown score is raised to the price of the last paid tier and is not lowered if it was
    // already higher.
    if (ballet->HasTier(paid - 1)) SetLastShownScore(std::max(LastShownScore(), ballet->Rewards()[paid - 1].price));
    // With all tiers paid no box is left to bring a sticker, so all of them are marked as shown.
    if (paid == std::ssize(ballet->Rewards()))
        State().SetLastStickersUnlockedShowed(static_cast<int>(ballet->iconRevealBoxes.size()));
}

void MusicBoxesEventPopup::OnDisappearing() {
    // Claims a prize that is still on the screen. If none is, this does nothing.
    PerformClaim();
    m_audioHandler->StopMusic();
    SinglePlayerTierEventPopup::OnDisappearing();
}

// Closing an ended event also pays the boxes that are still closed.
bool MusicBoxesEventPopup::EventHasEnded() {
    // True only when the event is over and nothing is left to pay. An ended event with unpaid
    // tiers gets its ended look but still answers false.
    if (!m_eventManager->HasEventEnded(TierEvent())) return false;
    SetEndedState();
    return !m_eventRewardService->HasProgressRewards(TierEvent(), /*includeEmpty=*/false);
}

void MusicBoxesEventPopup::OnContinueClick() {
    Close();
    m_landingScreenManagement->AutoOpenPlayPopup(/*fromLandingScreen=*/false, CONFIGURATION);
}

void MusicBoxesEventPopup::OnChestClicked() {
    auto& prizes = TierEvent()->completionReward;
    auto tip = prizes.empty() ? nullptr : ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(Owner()->Name());
    if (!tip) return;
    tip->Setup(prizes, /*showAvatars=*/false);
    tip->Owner()->SetPosition(m_chest->Position());
}

// --- The shelf and the stickers

void MusicBoxesEventPopup::SetTiersDefault() {
    auto next = GetProgress().NextReward;
    // All closed boxes show the same number, because any of them can pay the next tier. A price of
    // 30 with a score of 22 leaves 8, and without a next tier it is 0.
    int missing = next ? next->price - TierEvent()->score : 0;
    auto boxes = State().GetAllBoxes();
    Show(m_tierActiveOverlay, false);
    for (int i = 0; i < std::ssize(m_tiers); ++i) {
        auto box = m_tiers[i].As<MusicalTier>();
        if (boxes.at(i).State == int(BoxState::None))
            box->SetTier(missing);
        else
            box->Reveal([this, i] { OpenBox(i); });
        // Comes after the box is set up, so that its button stays off during a sequence whatever
        // state it was given.
        if (m_sequenceInProgress) box->SetButtonInteractable(false);
    }
}

// An open box plays again when it is tapped.
void MusicBoxesEventPopup::OpenBox(int box) {
    m_audioHandler->BoxClickedAudio(/*isOpen=*/true);
    m_audioHandler->BoxSelectionAudio();
    // This only replays the opening and claims nothing. The tune is stopped when a tap closes the
    // view.
    m_animationControl->RunBoxOpeningAnimation("box open", m_tiers[box].As<MusicalTier>()->Look(),
                                               [this] { m_audioHandler->StopMusic(); });
}

Ref<Sprite> MusicBoxesEventPopup::StickerSprite(int sticker, bool isRevealed) {
    auto skin = m_eventManager->GetEventSkin(TierEvent());
    auto templates = skin ? skin->GusksBalletTemplates : nullptr;
    // Without a skin, its templates or an entry for this sticker there is no sprite, and callers
    // get null.
    if (!templates || sticker >= std::ssize(templates->Stickers)) return nullptr;
    auto& looks = templates->Stickers[sticker];
    return isRevealed ? looks.StickerRevealed : looks.StickerUnrevealed;
}

void MusicBoxesEventPopup::SetupStickers() {
    // Stickers are revealed in order, so a count is enough: with 1 shown, sticker 0 has its
    // revealed look and the others do not. Images beyond the event's own number of stickers are
    // hidden.
    int shown = State().LastStickersUnlockedShowed();
    auto count = TierEvent().As<GusksBalletEvent>()->iconRevealBoxes.size();
    for (int i = 0; i < std::ssize(m_stickers); ++i) {
        Show(m_stickers[i], std::cmp_less(i, count));
        m_stickers[i]->SetSprite(StickerSprite(i, /*isRevealed=*/i < shown));
    }
}

void MusicBoxesEventPopup::Advise(const std::string& message) {
    m_musicBoxesGuskFeedback->SetAdviceText({"EVENTS/MUSICBOXES/" + message});
    m_musicBoxesGuskFeedback->ShowBubble();
}

// --- A tier

Routine MusicBoxesEventPopup::Advance(int) {
    int waiting = std::ssize(m_eventRewardService->GetProgressRewards(TierEvent(), /*includeEmpty=*/false,
                                                                      /*includeFinal=*/false));
    // CallToAction compares the badge's count with this number, so the badge stops asking for
    // boxes that were offered here.
    m_eventManager->SetLastScore(*TierEvent(), waiting);
    m_advice->SetArgument("amount", waiting);
    Advise(waiting > 1 ? "EventMultipleRewardsText" : "EventTapMessage");
    m_musicBoxesGuskFeedback->SetBirdAnimation("UI_GUSK_HELLO", "UI_GUSK_IDLE");
    // Clears the earlier choice and offers the closed boxes. The loop below then waits, frame by
    // frame, for a tap to set the index.
    AnimateBoxesSelection();
    while (m_selectedIndex == NONE) co_await Frames();

    auto box = m_tiers[m_selectedIndex].As<MusicalTier>();
    // Hides the overlay and redraws the shelf. The chosen box is not stored as open yet, so it is
    // drawn closed here and revealed below.
    SetTiersDefault();
    m_audioHandler->BoxOpeningAudio();
    m_audioHandler->BoxSelectionAudio();
    if (m_guskEventDataProvider->NewStickerUnlocked(/*boxesInClaimingProcess=*/1)) {
        // No callback is given, so a tap can't close the large box. It stays behind the chest
        // popup until AnimateRewards closes it.
        m_animationControl->RunBoxOpeningAnimation("box open", box->Look());
        co_await Seconds(1.8f);
        box->Reveal({});
    } else {
        box->Owner()->SetLastSibling();  // It grows over its neighbours.
        co_await box->RevealSequence("");
    }
}

void MusicBoxesEventPopup::AnimateBoxesSelection() {
    auto boxes = State().GetAllBoxes();
    // If no box is closed nothing can be tapped, and box 0 is taken so that Advance does not wait
    // for ever.
    m_selectedIndex = State().OpenCount() < BOX_COUNT ? NONE : 0;
    Show(m_tierActiveOverlay, true);
    for (int i = 0; i < std::ssize(m_tiers); ++i)
        if (boxes.at(i).State == int(BoxState::None))
            m_tiers[i].As<MusicalTier>()->Offer([this, i] { m_selectedIndex = i; });
    m_audioHandler->BoxStartShakingAudio();
}

void MusicBoxesEventPopup::ClaimReward(int rewardIndex, Action<> callback) {
    // Tiers are paid by PayTier. Only the completion prize goes through the base class, and the
    // final dance follows its claim.
    if (rewardIndex != COMPLETION_REWARD) return void(StartRoutine(PayTier(rewardIndex, std::move(callback))));
    SinglePlayerTierEventPopup::ClaimReward(rewardIndex, [self = Ref(this), callback] {
        if (!self) return;
        self->StartRoutine(self->RunFinalAnimation());
        callback();
    });
}

Routine MusicBoxesEventPopup::PayTier(int index, Action<> callback) {
    auto items = TierEvent()->Rewards()[index].items;
    // This has to be asked before PerformClaim, which stores the box as open. Afterwards the box
    // would count twice: for a sticker at tier 5, the fourth box gives 3 + 1 = 4 and no sticker,
    // but asking after the claim gives 4 + 1 = 5.
    int sticker = m_guskEventDataProvider->NewStickerUnlocked(/*boxesInClaimingProcess=*/1)
                      ? State().LastStickersUnlockedShowed()
                      : NONE;
    // From here until PerformClaim the prize is pending, so closing the popup in between still
    // claims it.
    m_rewardIndex = index;
    auto skin = m_eventManager->GetEventSkin(TierEvent());
    auto original = sticker != NONE && skin && skin->GusksBalletTemplates
                        ? skin->GusksBalletTemplates->ChestPopupTemplate
                        : nullptr;
    // The chest popup appears only if a sticker is due and the skin has a template for it.
    // Otherwise the items rise from the chosen box, with a wait of 0.65 seconds for each, so 3
    // items take 1.95.
    if (auto chest = original ? ui::PopupHost::Show<GusksBalletChestPopup>(original->Find<ui::Popup>()) : nullptr) {
        chest->Setup(items, StickerSprite(sticker, /*isRevealed=*/true));
        co_await m_animationControl->AnimateRewards(
            chest, sticker < std::ssize(m_stickers) ? m_stickers[sticker]->Owner() : m_chest);
    } else if (auto effect = ui::PopupHost::ShowTimedEffect<ui::RewardCollectedTimedEffect>()) {
        effect->Setup(items, m_tiers[m_selectedIndex]->Owner()->Position());
        co_await Seconds(0.65f * static_cast<float>(items.size()));
    }
    PerformClaim();
    if (m_claim) co_await m_claim->WaitForEnvelopeRevealCompletion(DestroyToken());
    // Read after the claim, so that the count includes the box just opened.
    m_musicBoxesGuskFeedback->SetBonusChestSection(State().OpenCount());
    if (sticker != NONE)
        co_await RevealSticker(sticker);
    else
        m_musicBoxesGuskFeedback->Celebrate("", /*audioEventDelay=*/0);
    callback();
}

// The popup may close while the prize is on the screen, so this is called from there as well.
void MusicBoxesEventPopup::PerformClaim() {
    // Taking the index out lets the claim happen once, whichever of PayTier and OnDisappearing
    // comes first.
    int index = std::exchange(m_rewardIndex, NONE);
    if (index == NONE) return;
    m_claim = m_eventRewardService->ClaimReward(TierEvent(), index, {}, /*premium=*/false);
    // Needs the choice that Advance made, because SetBoxNewState throws if the index is still
    // NONE.
    State().SetBoxNewState(m_selectedIndex, m_claim ? BoxState::Collected : BoxState::Claimed);
    m_eventManager->SendEventProgressAnalytics(TierEvent());
}

Routine MusicBoxesEventPopup::RevealSticker(int sticker) {
    // The count is stored before the waits, so a popup closed during the animation does not bring
    // the same sticker again. Sticker 0 makes it 1.
    State().SetLastStickersUnlockedShowed(sticker + 1);
    // Leaves time for the flying icon to land before SetupStickers changes the picture in its
    // place.
    co_await Seconds(MusicBoxesAnimationControl::StickerFlight);
    SetupStickers();
    m_musicBoxesGuskFeedback->CelebrateBonus("", /*audioEventDelay=*/0);
    co_await Seconds(1);
    // The flag is shared because the animation control holds the callback and may keep it longer
    // than this routine runs. It starts as false.
    auto isClosed = std::make_shared<bool>();
    m_animationControl->ShowStickerUnlockedAnimation(sticker, [isClosed] { *isClosed = true; });
    while (!*isClosed) co_await Frames();
}

// --- The end

Routine MusicBoxesEventPopup::RunFinalAnimation() {
    // The popup can't be closed by the player until the dance is over, and it is unlocked again
    // just before it closes itself.
    SetClosable(false);
    Advise("EventFinaleMessage");
    // An envelope among the prizes opens in a popup of its own.
    do co_await Seconds(0.3f);
    while (!IsOnTop());
    co_await m_animationControl->DanceForMeGusk();
    SetClosable(true);
    Close();
}

COMPONENT(MusicBoxesEventPopup);

}  // namespace
}  // namespace game::events::musicboxes
