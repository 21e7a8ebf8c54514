#include "events/ui/EventPopupWidgets.h"

#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/ui/EventPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/data/StringUtils.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IPopupService.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::events {

using server::ClientOperationManager;
using ui::PopupHost;

// --- The podium

void EventPodium::Describe(Fields& f) { STORED(m_podiumNames, m_podiumAvatars); }

void EventPodium::Setup(const Leaderboard& leaderboard, bool isNimbraPeak) {
    for (std::size_t i = 0; i < std::min(m_podiumNames.size(), leaderboard.players.size()); ++i) {
        auto& player = leaderboard.players[i];
        auto& avatar = m_podiumAvatars.at(i);
        m_podiumNames[i]->SetText(data::StringUtils::ValidateString(player.name));
        avatar->Owner()->SetActive(true);
        avatar->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(player.avatar));
        if (isNimbraPeak)
            avatar->SetNimbraPeakCrown(i == 0, /*ignoreEventFlag=*/false);
        else
            avatar->SetNimbraPeakCrown(player.nimbraPeakData.value_or(records::NimbraPeakPlayerData()));
    }
}

// --- An avatar as a prize

void EventFrameBadge::Describe(Fields& f) {
    FrameBadge::Describe(f);
    STORED(m_check, m_lock, m_tierTxt);
}

void EventFrameBadge::SetupBadge(const Ref<records::BadgeData>& badgeData, bool collected, int tier) {
    SetBadge(badgeData);
    m_check->SetActive(collected);
    m_lock->SetActive(!collected);
    m_tierTxt->Owner()->SetActive(!collected);
    m_tierTxt->SetText(std::to_string(tier + 1));
}

void EventFrameBadge::ShowAvatarOnly(const Ref<records::BadgeData>& badgeData) {
    SetBadge(badgeData);
    for (auto& object : {m_check, m_lock, m_tierTxt->Owner()}) object->SetActive(false);
}

// --- The link to another event

void EventPopupSwapButton::Describe(Fields& f) {
    STORED(m_parentPopup, m_notificationIcon, m_offlineIcon, m_button, m_offlineLocalizationKey);
}

void EventPopupSwapButton::OnEnabled() {
    if (!m_parentPopup) m_parentPopup = Owner()->FindInParents<ui::Popup>();
    auto update = [this] { UpdateOfflineStatus(); };
    m_subscriptions.Add(Signals::Connect<ClientOperationManager::OperationQueueSuccessEvent>(update));
    m_subscriptions.Add(Signals::Connect<ClientOperationManager::OperationQueueFailureEvent>(update));
    m_button->OnClick().Add([this] { SwitchPopup(); });
}

void EventPopupSwapButton::OnDisabled() {
    m_subscriptions.Clear();
    if (m_button) m_button->OnClick().Clear();
}

Ref<Event> EventPopupSwapButton::TargetEvent() { return m_eventManager->GetEventById(m_targetEventId); }

void EventPopupSwapButton::Setup(const Ref<Event>& targetEvent) {
    m_targetTemplate = nullptr;
    SetTarget(targetEvent);
}

void EventPopupSwapButton::Setup(const Ref<Event>& targetEvent, const Ref<Entity>& popupTemplate) {
    m_targetTemplate = popupTemplate;
    SetTarget(popupTemplate ? targetEvent : nullptr);
}

void EventPopupSwapButton::SetTarget(const Ref<Event>& targetEvent) {
    Owner()->SetActive(bool(targetEvent));
    if (!targetEvent) return;
    m_targetEventId = targetEvent->Id();
    UpdateOfflineStatus();
}

void EventPopupSwapButton::UpdateNotificationIcon() {
    auto target = TargetEvent();
    m_notificationIcon->Owner()->SetActive(target && !m_targetTemplate &&
                                           m_eventRewardService->HasRewardForEvent(target, /*includeEmpty=*/false));
}

void EventPopupSwapButton::UpdateOfflineStatus() {
    auto target = TargetEvent();
    bool isOffline = target && !m_targetTemplate && m_eventManager->IsOffline(target);
    m_offlineIcon->Owner()->SetActive(isOffline);
    if (isOffline)
        m_notificationIcon->Owner()->SetActive(false);
    else
        UpdateNotificationIcon();
}

Ref<ui::Popup> EventPopupSwapButton::SwitchPopup() {
    auto target = TargetEvent();
    if (!m_targetTemplate && ShowsOfflineNotice(target)) return nullptr;
    auto opened = OpenTarget(target);
    if (!opened) return nullptr;

    m_parentPopup->Close();  // An event popup adds its opener's callback to the close actions only now.
    for (auto& action : std::exchange(m_parentPopup->OnCloseActions(), {})) opened->OnCloseActions().push_back(action);
    return opened;
}

bool EventPopupSwapButton::ShowsOfflineNotice(const Ref<Event>& target) {
    if (!target || !m_eventManager->IsOffline(target)) return false;
    if (!m_clientOperationManager->IsFlushing()) m_clientOperationManager->Flush();
    if (!target.As<LeaderboardEvent>()) return false;
    PopupHost::ShowFloatingText(m_offlineLocalizationKey.Value);
    return true;
}

Ref<ui::Popup> EventPopupSwapButton::OpenTarget(const Ref<Event>& target) {
    auto analytics = analytics::AnalyticsUtils::GeneratePopupAnalytics(
        "main_screen", "Event", "", /*autoTriggered=*/false, m_targetTemplate ? "swap_button" : "");
    if (m_targetTemplate) {
        if (!target || m_parentPopup->IsAppearing() || m_parentPopup->IsDissappearing()) return nullptr;
        auto popup = m_popupService->ShowFromBundle<EventPopup>(m_targetTemplate, analytics);
        if (popup) popup->Setup(target, {});
        return popup;
    }
    auto before = PopupHost::GetVisiblePopups();
    m_eventPopupService->ShowEventPopup(target, {}, analytics);
    Ref<ui::Popup> opened;
    for (auto& popup : PopupHost::GetVisiblePopups())
        if (std::ranges::find(before, popup) == before.end() && (!opened || popup.As<EventPopup>())) opened = popup;
    return opened;
}

// --- A tooltip

void TooltipTrigger::Describe(Fields& f) {
    STORED(m_tooltipLocalizationKey, m_toolTipPrefab);
    f.Operation("TriggerTooltip", this, &TooltipTrigger::TriggerTooltip);
}

void TooltipTrigger::OnAwake() {
    if (m_tooltipLocalizationKey.Value.empty()) LogError("Localization Key is null! For " + Owner()->Name() + ".");
}

void TooltipTrigger::TriggerTooltip() {
    auto tooltip = m_toolTipPrefab ? PopupHost::ShowToolTip(m_toolTipPrefab, Owner()->Name()).As<ui::EventNameTooltip>()
                                   : PopupHost::ShowToolTip<ui::EventNameTooltip>(Owner()->Name());
    if (tooltip && !m_tooltipLocalizationKey.Value.empty()) tooltip->SetLocalizationKey(m_tooltipLocalizationKey.Value);
}

COMPONENT(EventPodium);
COMPONENT(EventFrameBadge);
COMPONENT(EventPopupSwapButton);
COMPONENT(TooltipTrigger);

}  // namespace game::events
