#include "events/kinds/riverrush/ReverOzuzEventPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Fade.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "events/framework/EventInMemoryCache.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/riverrush/ReverOzuzCoreEvent.h"
#include "events/kinds/riverrush/ReverOzuzPopups.h"
#include "events/kinds/riverrush/ReverOzuzStones.h"
#include "events/kinds/riverrush/RiverBadge.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/ScrollViewExt.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/landing/LandingScreenManager.h"
#include "meta/shell/screen/LandingScreen.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IRewardPopups.h"
#include "shared/contracts/signals/FrozenCoinCount.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::events::riverrush {

using records::EventStatus;
using ui::PopupHost;
using Answer = ReverOzuzRewardSelectionPopup::Answer;
using Carrier = RiverBadge::Carrier;
using VisibilityEvent = shell::LandingScreen::LandingScreenVisibilityEvent;

static void PlaySound(const char* name) {
    audio::Core::PostEvent(std::string("event/2024/reverozuz/sfx_popup_") + name);
}

ReverOzuzEventPopup::Blocked::Blocked(const Ref<CanvasGroup>& group) : m_group(group) {
    m_group->SetBlocksTouches(false);
}

ReverOzuzEventPopup::Blocked::~Blocked() {
    if (m_group) m_group->SetBlocksTouches(true);
}

// --- opening

void ReverOzuzEventPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_stones, m_scrollRect, m_scenery, m_playButton, m_topArrow, m_bottomArrow, m_roundText, m_roundProgressText,
           m_rewardSelectionPopup, m_optInPopup, m_tapToSkipOverlay, m_newRoundAnimation, m_newRoundTitle,
           m_newRoundContent, m_fallDownOverlay, m_playerRescuedAnimation, m_ownBadges, m_celebrationOverlay,
           m_celebrationTitle, m_celebrationButton, m_celebrationTitleKeys, m_fadeImage, m_autoCloseDelay,
           m_newRoundAnimationDuration);
    f.Operation("GoToTopButtonClicked", this, &ReverOzuzEventPopup::GoToTopButtonClicked);
    f.Operation("GoToPlayerButtonClicked", this, &ReverOzuzEventPopup::GoToPlayerButtonClicked);
    f.Operation("ClickPlayButton", this, &ReverOzuzEventPopup::ClickPlayButton);
    f.Operation("TapToSkip", this, &ReverOzuzEventPopup::TapToSkip);
}

Ref<ReverOzuzEvent> ReverOzuzEventPopup::River() {
    if (auto latest = m_manager->FindEvent(m_eventId)) m_eventReference = latest;
    return m_eventReference.As<ReverOzuzEvent>();
}

void ReverOzuzEventPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    m_eventId = ev ? ev->Id() : "";
    if (!River()) return CloseImmediate();
    m_isOpenedFromLevelEnd = Scenes::Active()->Name() == "CoreLevel";
    for (auto& part : {m_tapToSkipOverlay, m_newRoundAnimation->Owner(), m_fallDownOverlay->Owner(),
                       m_celebrationOverlay->Owner(), m_fadeImage->Owner(), m_topArrow, m_bottomArrow})
        part->SetActive(false);
    for (auto& button : {m_playButton, m_closeButton->Owner(), m_infoButton->Owner()})
        button->SetActive(!m_isOpenedFromLevelEnd);
    for (auto& badge : m_ownBadges) badge->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(m_manager->PlayerAvatar()));
    if (m_isOpenedFromLevelEnd) m_newPositionAfterProgress = PlaceAfterLevel();
    UpdateTimer(/*animateClock=*/true);
    RegisterUpdate();
    RaiseFinishedEvent.Add(this, &ReverOzuzEventPopup::OnEventFinished);
    m_celebrationButton->OnClick().Add([this] { StartRoutine(ChooseGift()); });
    m_scrollRect->OnScrolled().Add([this](Vec2) {
        if (!m_isOpenedFromLevelEnd && m_scenery->BlocksTouches()) ShowArrows();
    });
    BuildRiver();
    if (!m_isOpenedFromLevelEnd) Introduce();
    StartRoutine(Play());
    Signals::Send(VisibilityEvent{.Visible = false});
}

void ReverOzuzEventPopup::BuildRiver() {
    m_stones->Setup(*River());
    m_stones->GetRewards()->Setup(*River(), /*selectionMode=*/false);
    RefreshTexts();
}

void ReverOzuzEventPopup::RefreshTexts() {
    m_roundText->SetArgument("number", River()->round + 1);
    m_roundProgressText->SetText(std::to_string(River()->score) + "/" + std::to_string(River()->Round().levels));
}

// --- what is played first

Routine ReverOzuzEventPopup::Play() {
    Blocked blocked(m_scenery);
    co_await Frames(2);  // The layout settles.
    runtime::ScrollViewExt::FocusOnItem(m_scrollRect, m_stones->PlayerStone());
    // The game may have been closed between a claim and the next river, or the answer to the claim was lost.
    for (auto& bundle : m_eventRewardService->GetAllRewardsForEvent(River(), /*includeEmpty=*/true)) {
        if (bundle->Id.ends_with("_failed")) {
            m_rewardManager->ClaimReward(bundle->Id, /*flagEventClaimed=*/false);
            m_operations->Flush();
            co_return ShowLostRound();
        }
        if (bundle->Id.find("_round") == std::string::npos) continue;
        m_stones->MovePlayerToStart();
        co_await TakeGift(bundle->Id);
        co_return co_await CrossToNextRiver(/*isOnOldRiver=*/false);
    }
    if (m_stones->HasPlayerFallen()) {
        co_await PlayLoss();
        if (m_skipsLoss && m_isOpenedFromLevelEnd) co_return Close();
    } else {
        auto jumping = m_stones->PlayJumps();
        m_manager->SetSeenStones(m_eventId).Forget();
        co_await std::move(jumping);
        if (River()->IsAtTop()) co_return co_await Celebrate();
        if (!River()->IsOptedIn()) {
            co_await AskToCross();
            BuildRiver();
        }
    }
    Rest();
}

// The fall and the rescue can be skipped by a tap.
Routine ReverOzuzEventPopup::PlayLoss() {
    m_manager->SetSeenStones(m_eventId).Forget();
    m_isFalling = true;
    m_tapToSkipOverlay->SetActive(true);
    auto rescue = StartRoutine(PlayRescue());
    co_await Until([this, rescue] { return m_skipsLoss || !rescue; });
    rescue.Stop();
    m_isFalling = false;
    m_tapToSkipOverlay->SetActive(false);
    m_fallDownOverlay->Owner()->SetActive(false);
    ShowNewRound("EVENTS/RIVERRUSH/BackToBank");
    if (!m_skipsLoss) co_await Seconds(m_newRoundAnimationDuration);
    if (!River()->IsOptedIn()) co_await AskToCross();
    m_newRoundAnimation->Owner()->SetActive(false);
    BuildRiver();
    runtime::ScrollViewExt::FocusOnItem(m_scrollRect, m_stones->StartingStone());
    PlaySound("round_lose_rescue_drop");
    if (!m_skipsLoss) co_await m_stones->PlayerBadge()->Carry(Carrier::Crocodile, "Put_down_avatar");
}

Routine ReverOzuzEventPopup::PlayRescue() {
    co_await m_stones->PlayFall();
    PlaySound("round_lose_rescue_grab");
    m_fallDownOverlay->Owner()->SetActive(true);
    m_fallDownOverlay->Play("Show");
    auto rescue = m_playerRescuedAnimation->Set("Catch_avatar");
    co_await Until([rescue] { return !rescue->IsPlaying(); });
}

void ReverOzuzEventPopup::TapToSkip() {
    if (m_isFalling)
        m_skipsLoss = true;
    else
        Close();
}

// --- what follows

Routine ReverOzuzEventPopup::AskToCross() {
    auto popup = m_popupService->ShowFromBundle<ReverOzuzOptInPopup>(m_optInPopup);
    popup->Setup(*River());
    co_await popup->OnClosed();
    if (River()->IsOptedIn()) co_return;
    m_manager->ForgetSeenStones(m_eventId).Forget();
    Close();
    co_await Until([] { return false; });  // Nothing else is shown before the popup has gone.
}

void ReverOzuzEventPopup::Rest() {
    m_isAtGifts = false;
    if (!m_isOpenedFromLevelEnd) return ShowArrows();
    m_tapToSkipOverlay->SetActive(true);
    CallAfter(m_autoCloseDelay, [this] { Close(); }, Owner());
}

Routine ReverOzuzEventPopup::Celebrate() {
    m_operations->Flush();  // The server knows who was faster.
    if (River()->AreAllGiftsTaken()) co_return ShowLostRound();
    m_isAtGifts = true;
    PlaySound("round_win_rewardpopup");
    auto& keys = m_celebrationTitleKeys;
    m_celebrationTitle->SetText(keys.at(std::min(River()->claimedAlready.size(), keys.size() - 1)));
    m_celebrationOverlay->Owner()->SetActive(true);
    m_celebrationOverlay->Play("Win");
    co_await Until([this] { return !m_celebrationOverlay->IsPlaying("Win"); });
}

// Whoever comes too late finds the island empty.
void ReverOzuzEventPopup::ShowLostRound() {
    auto message = PopupHost::Show<ui::MessagePopup>("EVENTS/RIVERRUSH/TooLateTitle", "EVENTS/RIVERRUSH/TooLate");
    message->OnCloseActions().push_back([self = Ref(this)] {
        if (!self) return;
        if (self->River()->IsAtTop()) self->m_coreEvent->FailEventRound();
        self->m_manager->ForgetSeenStones(self->m_eventId).Forget();
        self->m_operations->Flush();
        self->Close();
    });
}

Routine ReverOzuzEventPopup::ChooseGift() {
    constexpr int TRIES = 2;
    Blocked blocked(m_scenery);
    m_celebrationOverlay->Owner()->SetActive(false);
    // After the end nothing can be chosen any more, and the end popup brings the gift.
    for (int i = 0; i < TRIES && River()->IsAtTop() && !m_eventManager->HasEventEnded(River()); ++i) {
        if (River()->AreAllGiftsTaken()) co_return ShowLostRound();
        auto popup = m_popupService->ShowFromBundle<ReverOzuzRewardSelectionPopup>(m_rewardSelectionPopup);
        auto bundleId = River()->GiftBundleId();
        popup->Setup(*River());
        co_await Until([popup] { return !popup || popup->GetAnswer() != Answer::None; });
        bool isWon = popup && popup->GetAnswer() == Answer::Won;
        if (isWon) {
            popup->AnimateRewardsFlying();
            co_await TakeGift(bundleId);
        }
        if (popup) popup->Close();
        if (isWon) co_return co_await CrossToNextRiver(/*isOnOldRiver=*/true);
        if (!m_manager->IsOffline()) continue;
        auto message = PopupHost::Show<ui::MessagePopup>("ERRORS/errorTitle", "ERRORS/errorNetworkConnectionRequired");
        co_await message->OnClosed();
        break;
    }
    Close();
}

// The stones are forgotten first. Otherwise a game that is closed here would show a fall at the next visit.
Routine ReverOzuzEventPopup::TakeGift(std::string bundleId) {
    constexpr float FLIGHT_SECONDS = 1.2f;
    m_manager->ForgetSeenStones(m_eventId).Forget();
    std::optional<contracts::InventoryRewardClaimEvent> claim;
    {
        contracts::FrozenCoinCount frozen;  // The coins count when they arrive.
        claim = m_rewardManager->ClaimReward(bundleId, /*flagEventClaimed=*/false);
    }
    m_operations->Flush();
    if (claim) co_await claim->WaitForEnvelopeRevealCompletion(DestroyToken());
    co_await Seconds(FLIGHT_SECONDS);
    co_await Until([] { return !PopupHost::IsPopupOpen<contracts::IUnlockPopup>(); });
    m_eventManager->SendEventProgressAnalytics(River());
}

Routine ReverOzuzEventPopup::CrossToNextRiver(bool isOnOldRiver) {
    ShowNewRound("EVENTS/RIVERRUSH/NextRiver");
    co_await Seconds(m_newRoundAnimationDuration);
    if (!River()->IsOptedIn()) co_await AskToCross();
    m_newRoundAnimation->Owner()->SetActive(false);
    if (isOnOldRiver) {
        PlaySound("round_win_rescue_grab");
        co_await m_stones->PlayerBadge()->Carry(Carrier::Balloon, "Win_pick_up");
        m_stones->PlayerBadge()->SetVisible(false);
        co_await Fade(0, 1);
    }
    BuildRiver();
    runtime::ScrollViewExt::FocusOnItem(m_scrollRect, m_stones->StartingStone());
    m_stones->PlayerBadge()->SetVisible(false);
    if (isOnOldRiver) co_await Fade(1, 0);
    PlaySound("round_win_rescue_drop");
    co_await m_stones->PlayerBadge()->Carry(Carrier::Balloon, "Win_put_down");
    Rest();
}

void ReverOzuzEventPopup::ShowNewRound(const std::string& text) {
    m_newRoundContent->SetText(text);
    m_newRoundTitle->SetArgument("number", River()->round + 1);
    m_newRoundAnimation->Owner()->SetActive(true);
    m_newRoundAnimation->Play("Show");
}

Routine ReverOzuzEventPopup::Fade(float from, float to) {
    m_fadeImage->Owner()->SetActive(true);
    auto fading = AlphaTo(m_fadeImage->Owner(), to, /*duration=*/0.5f);
    fading->SetFrom(from)->SetEase(Ease::Linear);
    co_await fading->Done();
    m_fadeImage->Owner()->SetActive(to > 0);
}

void ReverOzuzEventPopup::OnEventFinished() {
    if (!m_isAtGifts) Close();  // The end popup follows on the home screen.
}

// --- the view

// The server does not know of the last level yet.
int ReverOzuzEventPopup::PlaceAfterLevel() {
    auto river = River();
    if (river->score <= 0 || river->IsAtTop()) return 0;
    if (!river->leaderboard) return 1;
    auto board = *river->leaderboard;
    for (auto& player : board.players)
        if (player.playerTag == m_manager->PlayerTag()) player.score = river->score;
    board.Sort();
    return std::max(board.GetPlayerPosition(m_manager->PlayerTag()), 0);
}

void ReverOzuzEventPopup::ShowArrows() {
    bool isPlayerSeen = m_stones->IsPlayerOnView();
    m_topArrow->SetActive(isPlayerSeen && !m_stones->IsTopOnView());
    m_bottomArrow->SetActive(!isPlayerSeen);
}

void ReverOzuzEventPopup::GoToTopButtonClicked() { ScrollTo(m_stones->Top()); }

void ReverOzuzEventPopup::GoToPlayerButtonClicked() { ScrollTo(m_stones->PlayerStone()); }

void ReverOzuzEventPopup::ScrollTo(const Ref<Entity>& place) {
    if (m_scrolling) return;
    PlaySound("scroll_button");
    m_scrolling = StartRoutine(Scroll(place));
}

Routine ReverOzuzEventPopup::Scroll(Ref<Entity> place) {
    constexpr float LONG_WAY = 0.2f;
    float from = m_scrollRect->NormalizedPosition().y;
    float to = runtime::ScrollViewExt::CalculateFocusedScrollPosition(m_scrollRect, place).y;
    if (from == to) co_return ShowArrows();
    if (std::abs(to - from) >= LONG_WAY) PlaySound("scroll");
    Blocked blocked(m_scenery);
    co_await runtime::ScrollViewExt::FocusOnItemRoutine(m_scrollRect, place, /*speed=*/1);
    ShowArrows();
}

void ReverOzuzEventPopup::ClickPlayButton() {
    Close();
    m_landingScreenManagement->AutoOpenPlayPopup(/*fromLandingScreen=*/false, CONFIGURATION);
}

// --- closing

void ReverOzuzEventPopup::BackButtonPress() {
    if (!m_isAtGifts && m_scenery->BlocksTouches()) EventPopup::BackButtonPress();
}

// The badge at home moves on to the place that the level has brought.
void ReverOzuzEventPopup::OnDisappearing() {
    int former = m_manager->GetBadgeFakePosition();
    m_manager->SetBadgeFakePosition(m_newPositionAfterProgress);
    if (former > 0 && River())
        m_memory->SetLastShownValues(m_eventId, River()->BadgeProgress(), River()->BadgePosition());
    Signals::Send(VisibilityEvent{.Visible = true});
    EventPopup::OnDisappearing();
}

COMPONENT(ReverOzuzEventPopup);

}  // namespace game::events::riverrush
