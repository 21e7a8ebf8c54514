#include "meta/messages/PlayerCommModel.h"

#include "engine/net/Network.h"
#include "framework/data/StringUtils.h"
#include "meta/messages/PlayerCommGenericPopup.h"
#include "platform/playercomm/PlayerCommController.h"
#include "server/queue/ClientOperationManager.h"
#include "server/queue/NewState.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/bases/NotificationBases.h"
#include "shared/bases/UserDataBase.h"
#include "shared/bundles/AssetBundleManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPopupService.h"
#include "shared/landing/LandingScreenRules.h"

namespace game::messages {

using Sdk = osprin::PlayerComm;

namespace {

// The SDK wants both callbacks, while the callers of the repository may leave them out.
Sdk::ErrorCallback OnError(Action<> onFail = {}) {
    return [onFail](Sdk::ErrorCode, const std::string&) {
        if (onFail) onFail();
    };
}

int PriorityOf(const Sdk::FeedInfo& feed) {
    auto found = feed.Properties.find("priority");
    if (found == feed.Properties.end()) return INT32_MAX;
    return data::StringUtils::ParseInt(found->second).value_or(0);
}

}  // namespace

// --- PlayerCommMessageDataRepository

void PlayerCommMessageDataRepository::Initialize() {
    m_osprinServices->OnLogin().Add(this, &PlayerCommMessageDataRepository::OnLogin);
}

void PlayerCommMessageDataRepository::OnLogin() {
    if (HasOsprinAndConnection()) FetchPlayerCommMessages();
}

bool PlayerCommMessageDataRepository::HasOsprinAndConnection() {
    return m_osprinServices->IsLoggedIn() && m_osprinServices->InternetReachability() != Reachability::None;
}

std::vector<std::string> PlayerCommMessageDataRepository::NamesByPriority(std::vector<Sdk::FeedInfo> feeds) {
    std::ranges::stable_sort(feeds, {}, PriorityOf);
    std::vector<std::string> names;
    for (auto& feed : feeds) names.push_back(feed.Name);
    return names;
}

void PlayerCommMessageDataRepository::FetchPlayerCommMessages() {
    if (m_playerComm) m_playerComm->Dispose();
    m_playerComm = New<Sdk>(m_osprinServices->Session());
    m_playerComm->FetchAvailableFeeds(
        [self = Ref(this), sdk = m_playerComm](const std::vector<Sdk::FeedInfo>& feeds) {
            if (!self || self->m_playerComm != sdk) return;  // Another login has replaced the service.
            sdk->FeedNames = NamesByPriority(feeds);
            self->SyncFeeds();
        },
        OnError());
}

void PlayerCommMessageDataRepository::SyncFeeds() {
    if (!m_osprinServices->IsLoggedIn()) return;
    m_playerComm->Sync(
        [self = Ref(this), sdk = m_playerComm] {
            if (!self || self->m_playerComm != sdk) return;
            self->FetchFeedMessages();
            self->FetchDirectMessages();
        },
        OnError());
}

void PlayerCommMessageDataRepository::FetchFeedMessages() {
    m_feedMessagesNames.clear();
    for (auto& feed : m_playerComm->FeedNames)
        for (auto& message : m_playerComm->GetFeedMessages(feed))
            if (!message->IsFeedIndexRead) m_feedMessagesNames.emplace_back(message, feed);
}

void PlayerCommMessageDataRepository::FetchDirectMessages() {
    m_directMessages.clear();
    for (auto& message : m_playerComm->GetDirectMessages())
        if (!message->MarkedAsRead) m_directMessages.push_back(message);
}

void PlayerCommMessageDataRepository::MarkMessageAsRead(const Ref<Message>& message, Action<> onSuccess,
                                                        Action<> onFail) {
    if (!m_osprinServices->IsLoggedIn()) return onFail ? onFail() : void();
    auto onMarked = [self = Ref(this), onSuccess] {
        if (onSuccess) onSuccess();
        if (self) self->SyncFeeds();
    };
    m_playerComm->MarkMessageAsRead(message, onMarked, OnError(onFail));
}

void PlayerCommMessageDataRepository::ReportViewEvent(const Ref<Message>& message, Action<> onSuccess,
                                                      Action<> onFail) {
    if (!m_osprinServices->IsLoggedIn()) return onFail ? onFail() : void();
    m_playerComm->ReportViewEvent(message, onSuccess ? onSuccess : Action<>([] {}), OnError(onFail));
}

// --- PlayerCommPopups

bool PlayerCommPopups::HasAssets() { return static_cast<bool>(m_assetBundleManager->LoadAssetBundle(BUNDLE)); }

Ref<Entity> PlayerCommPopups::FindTemplate(const std::string& kind, bool (*matches)(const Entity&)) {
    auto bundle = m_assetBundleManager->LoadAssetBundle(BUNDLE);
    if (!bundle) return nullptr;
    for (auto& root : bundle->AssetBundleRef->LoadAllAssets<Entity>())
        if (matches(*root)) return root;
    LogError("[PlayerComm] No playercomm " + kind + " popup found in bundle: " + BUNDLE);
    return nullptr;
}

Ref<playercomm::IPlayerCommErrorPopup> PlayerCommPopups::CreateErrorPopup() {
    auto original = FindTemplate<playercomm::PlayerCommErrorPopup>("error");
    return original ? m_popupService->ShowFromBundle<playercomm::PlayerCommErrorPopup>(original) : nullptr;
}

// --- PlayerCommModel

void PlayerCommModel::OnStart() {
    if (!m_routine) StartLandingSequence({});
}

void PlayerCommModel::OnDestroyed() {
    if (m_routine) m_routine->Stop();
}

void PlayerCommModel::StartLandingSequence(Action<bool> onComplete) {
    m_controller->Init(this, m_playerCommMessageRepository);
    auto seenSurvey = m_userData->GetString(playercomm::PlayerCommControllerLogic::PLAYERCOMM_SEEN_ACTIVE_SURVEY_KEY);
    m_routine = StartRoutine(m_controller->LandingSequence(seenSurvey, onComplete));
}

void PlayerCommModel::StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) {
    if (m_routine) return evt->Complete(/*popupOpened=*/false);
    StartLandingSequence([evt](bool shown) { evt->Complete(shown); });
}

void PlayerCommModel::ShowMessage() { m_controller->ShowMessage(); }

Ref<osprin::Session> PlayerCommModel::Session() { return m_osprinServices->Session(); }

void PlayerCommModel::UpdatePlayerState(Action<> flushComplete) {
    server::FetchNewState(m_clientOperationsManager, flushComplete);
}

void PlayerCommModel::StartSupport() { m_helpshiftManager->ShowFAQs(); }

Ref<playercomm::IPlayerCommPopup> PlayerCommModel::CreateMessagePopup(bool forced) {
    using analytics::AnalyticsUtils;
    auto original = m_popups->FindTemplate<PlayerCommGenericPopup>("message");
    if (!original) return nullptr;
    auto analytics = AnalyticsUtils::GeneratePopupAnalytics(
        "main_screen", "PlayerComms", AnalyticsUtils::LOCATION_BOTTOM_RIGHT_BADGE, forced, forced ? "forced_flag" : "");
    return m_popupService->ShowFromBundle<PlayerCommGenericPopup>(original, analytics);
}

Ref<playercomm::IPlayerCommErrorPopup> PlayerCommModel::CreateErrorPopup() { return m_popups->CreateErrorPopup(); }

void PlayerCommModel::SetBadge(bool visible, bool notificationVisible) {
    auto badge = Find<shell::PlayerCommBadge>();
    if (!badge) return;
    badge->SetBadgeVisible(visible);
    badge->SetNotificationMarkVisible(notificationVisible);
}

bool PlayerCommModel::HasAssets() { return m_popups->HasAssets(); }

bool PlayerCommModel::HasOsprinAndConnection() { return m_playerCommMessageRepository->HasOsprinAndConnection(); }

COMPONENT(PlayerCommModel);

static void InstallMessages(Container& c) {
    c.Single<PlayerCommMessageDataRepository, playercomm::IPlayerCommMessageRepository>();
    c.Single<PlayerCommPopups>();
    landing::BindSceneLocatorRule<PlayerCommModel>(c, contracts::LandingScreenEventTypes::PlayerComm);
}

INSTALLER("App", InstallMessages);

}  // namespace game::messages
