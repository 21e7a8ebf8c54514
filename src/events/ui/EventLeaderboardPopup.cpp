#include "events/ui/EventLeaderboardPopup.h"

#include "audio/Core.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/hub/EventRules.h"
#include "events/ui/EventPopupWidgets.h"
#include "events/ui/LeaderboardRowList.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "meta/popups/unlocks/UnlockPopup.h"
#include "meta/shell/bars/ProfileBar.h"
#include "shared/assets/EventExtensions.h"
#include "shared/bases/ErrorHandlerBase.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/skins/EventSkin.h"
#include "shared/ui/timers/EventTimer.h"

namespace game::events {
namespace {

using records::EventType;
using runtime::Show;
using ui::PopupHost;

constexpr int HIGHLIGHTED_LINE = 3;  // The own row is the third in view.

bool IsTeamEvent(const Event& ev) { return ev.eventType == EventType::Team; }

Ref<ui::LocalizedRichText> TextOf(const Ref<Entity>& object) {
    return object ? object->FindInChildren<ui::LocalizedRichText>(Include::Inactive) : nullptr;
}

}  // namespace

void EventLeaderboardPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(LeaderBoardContents, m_list, LocalPlayerRow, EventPodium, LeaderboardEventObjects, TeamLevelEventObjects,
           TeamLevelEventProgressBar, PlayerRowTrophyImage, LocalPlayerRowTrophyImage, m_popupSwapButton);
    STORED(ClaimButton, ClaimButtonRewardsText, ClaimButtonOkText, TimerContainer, WaitingForGroup, EndText,
           OngoingText, Spinner);
    STORED(TeamEndMessageWithRewards, TeamEndMessageWithoutRewards, OngoingChallengeTextLocalizationKey,
           OngoingChallengeNoAvatarTextLocalizationKey, OngoingNormalLocalizationKey);
}

void EventLeaderboardPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    EventId = ev ? ev->Id() : "";
    if (auto button = ClaimButton ? ClaimButton->Find<Button>() : nullptr; button && SubscribeBaseClaimButton())
        button->OnClick().Add(this, &EventLeaderboardPopup::Claim);
}

Ref<Event> EventLeaderboardPopup::GetEvent() { return m_eventReference = m_eventManager->GetEventById(EventId); }

// --- Opening

void EventLeaderboardPopup::OnStart() {
    if (m_row) return;  // A preview is shown.
    HideStateObjects();
    auto ev = GetEvent();
    if (!ev) return Close();
    ShowLook(IsTeamEvent(*ev));
    if (auto token = m_eventManager->GetTokenIconSprite(ev, /*isFirstAttempt=*/false))
        for (auto& image : {PlayerRowTrophyImage, LocalPlayerRowTrophyImage})
            if (image) image->SetSprite(token);
    if (m_avatarRewardContainer && m_avatarRewardContainer->Owner()->IsActiveSelf()) SetupAvatarReward();
    SetOngoingText(ev);
    ApplySkin(m_eventManager->GetEventSkin(ev));
    SetupSwapButton();
    RefreshData({this, &EventLeaderboardPopup::OnDataReady});
}

void EventLeaderboardPopup::HideStateObjects() {
    m_row = LeaderBoardContents->Child(0)->Find<EventLeaderboardRow>();
    m_rows = LeaderBoardContents->FindOrAdd<LeaderboardRowList>();
    m_listMoved = m_rows->OnMoved.Add(this, &EventLeaderboardPopup::OnLeaderboardScrolled);
    m_localPlayerRow = New<LeaderboardStickyBlock>(LocalPlayerRow);
    for (auto& object : {m_row->Owner(), ClaimButton, TimerContainer, EndText, WaitingForGroup, OngoingText, Spinner})
        Show(object, false);
    Show(m_popupSwapButton, false);
    Show(EventPodium, false);
    Show(m_closeButton, true);
}

void EventLeaderboardPopup::ShowLook(bool isTeam) {
    for (auto& object : LeaderboardEventObjects) object->SetActive(!isTeam);
    for (auto& object : TeamLevelEventObjects) object->SetActive(isTeam);
}

void EventLeaderboardPopup::ApplySkin(const Ref<skins::EventSkin>& skin) {
    if (skin) skin->Leaderboard.Apply(Owner(), /*checkChildrenOfImages=*/false);
}

void EventLeaderboardPopup::SetupSwapButton() {
    if (!m_popupSwapButton) return;
    auto main = m_eventManager->GetEventById(m_eventReference->requiredEventId);
    bool isShown = main && main->IsSeasonPassEvent() && !m_eventManager->HasEventEnded(m_eventReference);
    if (isShown) m_popupSwapButton->Setup(main);
    Show(m_popupSwapButton, isShown);
}

void EventLeaderboardPopup::SetOngoingText(const Ref<Event>& ev) {
    Show(OngoingText, !IsTeamEvent(*ev));
    auto text = TextOf(OngoingText);
    if (!text || IsTeamEvent(*ev)) return;
    if (!m_eventManager->IsChallengeMode(*ev)) return text->SetKey(OngoingNormalLocalizationKey.Value);
    text->SetArgument("EventToken", ui::Localizer::Localize(m_eventManager->GetTokenLocalizationKey(ev).Value));
    bool hasAvatar = ev->GetAvatarReward(&assets::EventFrameworkExtensions::IsAvatar).has_value();
    text->SetKey((hasAvatar ? OngoingChallengeTextLocalizationKey : OngoingChallengeNoAvatarTextLocalizationKey).Value);
}

void EventLeaderboardPopup::RefreshData(Action<> onDone) {
    auto ev = GetEvent().As<LeaderboardEvent>();
    if (!ev) return Close();
    bool knowsPrize = ev->RewardsClaimed() || !m_eventManager->HasEventEnded(ev) || FindPrize(ev);
    if (knowsPrize && (ev->leaderboard || ev->score < 1)) return onDone();
    Show(Spinner, true);
    m_eventManager->RefreshData([self = Ref(this), onDone] {
        if (!self || self->IsDissappearing()) return;
        Show(self->Spinner, false);
        onDone();
    });
}

void EventLeaderboardPopup::OnDataReady() {
    auto ev = GetEvent().As<LeaderboardEvent>();
    if (!ev) return Close();
    auto& rules = m_eventManager->RulesOf(*ev);
    if (!ev->leaderboard && !rules.ShowsEmptyLeaderboard()) return Close();
    if (m_eventManager->HasEventEnded(ev))
        rules.BeforeEnded(ev, {this, &EventLeaderboardPopup::ShowEndedEvent});
    else
        ShowOngoingEvent();
    StartRoutine(UpdateLoop());
    if (TeamLevelEventProgressBar) rules.FillProgressBar(ev, TeamLevelEventProgressBar);
}

void EventLeaderboardPopup::OnAppeared() {
    EventPopup::OnAppeared();
    if (m_localPlayerRow) m_localPlayerRow->OnAppeared();
}

// --- The two states

void EventLeaderboardPopup::ShowOngoingEvent() {
    Show(m_closeButton, true);
    Show(TimerContainer, true);
    Show(ClaimButton, false);
    Show(EndText, false);
    auto ev = GetEvent().As<LeaderboardEvent>();
    bool isWaiting = !ev || (!ev->leaderboard && !IsTeamEvent(*ev));
    Show(WaitingForGroup, isWaiting);
    if (isWaiting) return;
    UpdateLeaderboard(/*eventEnded=*/false);
    HighlightPlayer();
}

// The server names the prize like the event, or adds the suffix of final bundles.
Ref<records::InventoryItemBundle> EventLeaderboardPopup::FindPrize(const Ref<Event>& ev) {
    auto bundle = m_rewardManager->GetExistingRewardBundle(ev->Id());
    return bundle ? bundle : m_eventRewardService->GetFinalRewardBundleForEvent(ev);
}

void EventLeaderboardPopup::ShowEndedEvent() {
    auto ev = GetEvent().As<LeaderboardEvent>();
    if (!ev) return Show(m_closeButton, true);
    auto bundle = FindPrize(ev);
    if (EventPodium && !IsTeamEvent(*ev) && ev->leaderboard) {
        Show(EventPodium, true);
        EventPodium->Setup(*ev->leaderboard, m_eventManager->RulesOf(*ev).CrownsWinner());
    }
    Show(m_avatarRewardContainer, false);
    audio::Core::PostEvent("ui/ui_eventend_celebration");
    bool showRewardsText = (bundle && !bundle->Items.empty()) || ev->RewardsClaimed();
    for (auto& object : {TimerContainer, WaitingForGroup, OngoingText}) Show(object, false);
    for (auto& object : {ClaimButton, EndText}) Show(object, true);
    if (auto button = ClaimButton->Find<Button>()) button->SetInteractable(true);
    Show(m_closeButton, !bundle || ev->RewardsClaimed());
    SetEndedText(*ev, showRewardsText);
    Show(m_list, ev->leaderboard.has_value());
    Show(ClaimButtonRewardsText, showRewardsText);
    Show(ClaimButtonOkText, !showRewardsText);
    UpdateLeaderboard(/*eventEnded=*/true);
    HighlightPlayer();
}

void EventLeaderboardPopup::SetEndedText(const Event& ev, bool showRewardsText) {
    auto text = TextOf(EndText);
    if (!text) return;
    text->SetArgument("rank", ev.position);
    if (IsTeamEvent(ev))
        text->SetKey((showRewardsText ? TeamEndMessageWithRewards : TeamEndMessageWithoutRewards).Value);
}

Routine EventLeaderboardPopup::UpdateLoop() {
    for (;; co_await Seconds(1)) {
        if (!TimerContainer || !TimerContainer->IsActive()) continue;
        UpdateTimer(/*animateClock=*/true);
        if (!GetEvent() || m_eventManager->GetTimeLeft(m_eventReference) <= 0) Close();
    }
}

// --- The rows

float EventLeaderboardPopup::RowHeight() const { return m_row->Owner()->Rect().SizeDelta().y; }

void EventLeaderboardPopup::UpdateLeaderboard(bool eventEnded) {
    auto ev = GetEvent().As<LeaderboardEvent>();
    if (!ev) return LogError("Error while updating leaderboard. Event is null!");
    ev->RefreshLeaderboard();
    if (!ev->leaderboard) return;
    auto& players = ev->leaderboard->players;
    m_shownEvent = ev;
    m_showsEnd = eventEnded;
    FillLines(*ev, static_cast<int>(players.size()));
    m_rows->Rebuild(m_row, static_cast<int>(m_lines.size()), [this](const Row& row, int line) {
        m_lines[line] == EXTRA_ROW ? SetupExtraRow(row) : SetupRow(row, m_lines[line]);
    });
    m_localPlayerRow->Clear();
    int own = ev->position - 1;
    if (auto row = RowOf(own))
        m_localPlayerRow->UpdateContent(players[own], ev->position, /*localPlayer=*/true, RewardsAt(own),
                                        !IsTeamEvent(*ev), eventEnded, row->Owner(), IsCrowned() && own == 0);
}

void EventLeaderboardPopup::FillLines(const LeaderboardEvent& ev, int playerCount) {
    bool hidesOwn = !m_showsEnd && m_eventManager->RulesOf(ev).HidesOwnRow(ev);
    m_highlightPosition = hidesOwn ? 0 : ev.position - HIGHLIGHTED_LINE;
    m_lines.clear();
    for (int index = 0; index < playerCount; ++index)
        if (!hidesOwn || index + 1 != ev.position) m_lines.push_back(index);
    auto extra = m_showsEnd ? std::nullopt : ExtraRowLine(ev);
    if (!extra || *extra < 0 || *extra > std::ssize(m_lines)) return;
    m_lines.insert(m_lines.begin() + *extra, EXTRA_ROW);
    m_highlightPosition = *extra + 1 - HIGHLIGHTED_LINE;
}

EventLeaderboardPopup::Row EventLeaderboardPopup::RowAtLineOf(int content) {
    auto line = std::ranges::find(m_lines, content);
    return line == m_lines.end() ? nullptr : m_rows->Keep(static_cast<int>(line - m_lines.begin()));
}

EventLeaderboardPopup::Row EventLeaderboardPopup::RowOf(int index) { return index < 0 ? nullptr : RowAtLineOf(index); }

EventLeaderboardPopup::Row EventLeaderboardPopup::ExtraRow() { return RowAtLineOf(EXTRA_ROW); }

void EventLeaderboardPopup::SetupRow(const Row& row, int index) {
    row->Setup(m_shownEvent->leaderboard->players.at(index), index + 1, index + 1 == m_shownEvent->position,
               RewardsAt(index), !IsTeamEvent(*m_shownEvent), m_showsEnd, /*showChestForReward=*/false);
    if (IsCrowned()) row->SetNimbraPeakCrownVisible(index == 0);
}

EventLeaderboardRow::Items EventLeaderboardPopup::RewardsAt(int index) {
    if (auto own = m_eventManager->RulesOf(*m_shownEvent).PlaceRewards(*m_shownEvent, index)) return *own;
    auto collection = m_shownEvent.As<LevelCollectionEvent>();
    return collection ? RewardsOfPlace(collection->rewards, index) : EventLeaderboardRow::Items();
}

bool EventLeaderboardPopup::IsCrowned() { return m_showsEnd && m_eventManager->RulesOf(*m_shownEvent).CrownsWinner(); }

void EventLeaderboardPopup::HighlightPlayer() {
    Layout::Update();  // The list has more room without the claim button.
    m_rows->ScrollToTop(m_highlightPosition);
}

void EventLeaderboardPopup::OnLeaderboardScrolled() { m_localPlayerRow->OnLeaderboardScrolled(); }

// --- The claim

void EventLeaderboardPopup::BackButtonPress() {
    if (m_showsEnd)
        Claim();
    else
        EventPopup::BackButtonPress();
}

void EventLeaderboardPopup::Claim() {
    if (!std::exchange(m_isClaiming, true)) ClaimRewardsAsync().Forget();
}

Task<> EventLeaderboardPopup::ClaimRewardsAsync() {
    auto ev = GetEvent();
    if (!ev || ev->RewardsClaimed()) co_return Close();
    HighlightPlayer();
    if (auto button = ClaimButton->Find<Button>()) button->SetInteractable(false);
    auto bundle = FindPrize(ev);
    auto reward = bundle ? m_rewardManager->CreateRewardFromBundle(*bundle) : nullptr;
    if (!reward) {
        m_preventClose = false;
        Close();
        Signals::Send(bases::ErrorHandlerBase::NetworkError());
        co_return;
    }
    audio::Core::PostEvent("ui/ui_select");
    audio::Core::PostEvent("ui/ui_reward_claim");
    if (IsTeamEvent(*ev) && !reward->items.empty()) co_return ClaimTeamChest(ev, reward);

    try {
        co_await ClaimAndEndAsync(ev);
    } catch (const CancelledError&) { throw; } catch (const std::exception& error) {
        Show(m_closeButton, true);
        co_return LogError(std::string("[EventLeaderboardPopup] Claim failed: ") + error.what());
    }
    if (IsTeamEvent(*ev)) co_return Close();
    Signals::Send(contracts::EventLeaderboardRewardClaimedSignal{ev->eventType, ev->position});
    GiveEventMedal(ev->position);
    auto unlock = PopupHost::GetOpenedPopup<popups::UnlockPopup>();
    if (!unlock) co_return FloatRewardsAndClose();
    PopupHost::MovePopupToFront(unlock);
    unlock->OnCloseActions().push_back({this, &EventLeaderboardPopup::FloatRewardsAndClose});
}

Task<> EventLeaderboardPopup::ClaimAndEndAsync(Ref<Event> ev) {
    CancelToken ct = DestroyToken();
    auto isFlushed = std::make_shared<bool>();
    auto claims = m_eventManager->ClaimAndEndEvent(
        ev, [isFlushed] { *isFlushed = true; }, /*forceRefresh=*/true, /*sendAnalytics=*/true);
    for (auto& claim : claims) {  // Nobody reports the end of a reveal that has nothing to show.
        auto isEnvelope = [](auto& item) { return item.ItemType() == ToString(records::ItemType::Envelope); };
        if (claim.Bundle && std::ranges::any_of(claim.Bundle->Items, isEnvelope))
            co_await claim.WaitForEnvelopeRevealCompletion(ct);
    }
    while (!*isFlushed) co_await NextFrame(ct);
}

void EventLeaderboardPopup::ClaimTeamChest(const Ref<Event>& ev, const Ref<records::Reward>& reward) {
    auto chest = PopupHost::Show<popups::ChestReceivedPopup>();
    chest->Setup(static_cast<records::ChestType>(ev->GetChestType()), reward, chest->GetLocalizedEventName(ev));
    chest->OnCloseActions().push_back([hub = Ref<EventManager>(m_eventManager), ev, self = Ref(this)] {
        auto current = hub->GetEventById(ev->Id());
        hub->ClaimAndEndEvent(
            current ? current : ev,
            [self] {
                if (self) self->Close();
            },
            /*forceRefresh=*/true, /*sendAnalytics=*/true);
    });
}

void EventLeaderboardPopup::FloatRewardsAndClose() {
    if (auto row = m_shownEvent ? RowOf(m_shownEvent->position - 1) : nullptr) row->FloatRewards(Owner()->Parent());
    Close();
}

void EventLeaderboardPopup::GiveEventMedal(int position) {
    constexpr records::MedalTypes MEDALS[] = {records::MedalTypes::gold, records::MedalTypes::silver,
                                              records::MedalTypes::bronze};
    if (position >= 1 && position <= std::ssize(MEDALS))
        Signals::Send(shell::ProfileBar::MedalsUpdated{MEDALS[position - 1], 1});
}

// --- The preview

bool EventLeaderboardPopup::ShowPopupPreview(int index) {
    constexpr int WAITING_LOOK = 10, FIRST_RUNNING_LOOK = 6;
    constexpr double TIMES_LEFT[] = {((12 * 24 + 13) * 60 + 15) * 60 + 16, (13 * 60 + 15) * 60 + 16, 15 * 60 + 16, 16,
                                     0};
    auto configs = m_eventConfigurationProvider->BuiltInConfigurations();
    int look = index;
    while (look >= 0 && look < std::ssize(configs) && configs[look]->IsSinglePlayer()) ++look;
    if (look < 0 || look >= std::ssize(configs)) return false;
    HideStateObjects();
    ShowLook(configs[look]->BundleSourceType() == records::InventoryItemBundleSourceType::TeamLevelEvent);
    ApplySkin(configs[look]->Skin());
    if (look == WAITING_LOOK) {
        for (auto& object : {WaitingForGroup, Spinner}) Show(object, true);
        return true;
    }
    bool hasEnded = look < FIRST_RUNNING_LOOK, isEven = index % 2 == 0;
    Show(m_row, true);
    m_row->SetupPlain({.name = "Really long name for player",
                       .teamName = "Team Name",
                       .position = 7 - look,
                       .score = 1337,
                       .localPlayer = isEven,
                       .showPositionMedals = hasEnded});
    for (auto& object : {ClaimButton, EndText}) Show(object, hasEnded);
    Show(TimerContainer, !hasEnded);
    Show(ClaimButtonRewardsText, isEven);
    Show(ClaimButtonOkText, !isEven);
    if (m_timer && look < std::ssize(TIMES_LEFT))
        m_timer->UpdateTimer(TIMES_LEFT[look], /*animateClock=*/true, /*showFinished=*/false);
    return true;
}

COMPONENT(EventLeaderboardPopup);

}  // namespace game::events
