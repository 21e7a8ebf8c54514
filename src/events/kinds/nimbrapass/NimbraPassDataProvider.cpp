#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"

#include "engine/core/Game.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "shared/bases/UserDataBase.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/NimbraPassContent.h"

namespace game::events::nimbrapass {

constexpr const char *LAST_BUNDLE = "NpLastStoryBeatBundleName", *LAST_IMAGE = "NpLastStoryBeatImageIndex";

// --- what was shown

Ref<NimbraPassEventState> NimbraPassStateDataContainer::State() {
    auto pass = m_provider.CurrentPass();
    return pass ? m_provider.m_nimbraPassEventManager->GetEventState(*pass) : New<NimbraPassEventState>();
}

void NimbraPassStateDataContainer::Change(Action<NimbraPassEventState&> edit) {
    m_provider.m_nimbraPassEventManager->ChangeState(m_provider.EventId(), edit).Forget();
}

int64_t NimbraPassStateDataContainer::Number(const char* key) { return m_provider.m_userData->GetLong(key); }

void NimbraPassStateDataContainer::SetNumber(const char* key, int64_t value) { m_provider.m_userData->Set(key, value); }

std::string NimbraPassStateDataContainer::LastStoryBeatBundleName() {
    return m_provider.m_userData->GetString(LAST_BUNDLE);
}

int NimbraPassStateDataContainer::LastStoryBeatImageIndex() {
    return m_provider.m_userData->HasKey(LAST_IMAGE) ? static_cast<int>(Number(LAST_IMAGE)) : -1;
}

void NimbraPassStateDataContainer::SetLastStoryBeat(const std::string& bundleName, int imageIndex) {
    m_provider.m_userData->Set(LAST_BUNDLE, bundleName);
    SetNumber(LAST_IMAGE, imageIndex);
}

void NimbraPassStateDataContainer::ResetData() {
    Change([](NimbraPassEventState& state) {
        state.LastScoreShown = state.LastBannerScoreShown = state.LastTierShown = 0;
        state.PendingDataReset = false;
    });
    SetBannerLockedIntroduced(false);
}

void NimbraPassStateDataContainer::BeginPass() {
    ResetData();
    SetLastStoryBeat("", -1);
    SetLastLeaderboardPosition(0);
    SetLastLeaderboardScore(0);
}

// --- the current pass

NimbraPassDataProvider::Pass NimbraPassDataProvider::CurrentPass() {
    auto& passes = m_nimbraPassEventManager->Events();
    auto hasEnded = [this](auto& evt) { return m_eventManager->HasEventEnded(evt); };
    auto ended = std::ranges::find_if(passes, [&](auto& evt) { return hasEnded(evt) && !evt->RewardsClaimed(); });
    if (ended != passes.end()) return ended->template As<NimbraPassEvent>();
    if (auto current = m_eventManager->GetCurrentEvent<NimbraPassEvent>()) return current;
    return passes.empty() || hasEnded(passes.front()) ? nullptr : passes.front().As<NimbraPassEvent>();
}

std::string NimbraPassDataProvider::EventId() {
    auto pass = CurrentPass();
    return pass ? pass->Id() : "";
}

NimbraPassDataProvider::Pass NimbraPassDataProvider::Find(const std::string& eventId) {
    return m_nimbraPassEventManager->FindEvent(eventId);
}

Ref<skins::EventSkin> NimbraPassDataProvider::CurrentEventSkin() { return m_eventManager->GetEventSkin(CurrentPass()); }

Ref<skins::NimbraPassContent> NimbraPassDataProvider::Content() {
    auto skin = CurrentEventSkin();
    return skin ? skin->NimbraPassContent : nullptr;
}

bool NimbraPassDataProvider::IsPurchased() {
    auto pass = CurrentPass();
    return pass && m_nimbraPassEventManager->IsVipOwned(*pass);
}

std::string NimbraPassDataProvider::StoryBeatsBundleName() {
    auto pass = CurrentPass();
    return pass ? pass->StoryBeatsBundleName() : "";
}

// --- the home screen

NimbraPassFlowState DetermineFlow(bool hasEvent, bool eventEnded, bool eventInfoShown, bool isPlayerEligible) {
    using enum NimbraPassFlowState;
    if (!hasEvent) return None;
    if (!isPlayerEligible) return ShowLockedBanner;
    if (eventEnded) return ShowEventEnded;
    return eventInfoShown ? ShowFlyers : ShowEventStart;
}

float NimbraPassTimerAsync::UrgentThresholdMinutes() const {
    auto pass = m_dataProvider->CurrentPass();
    return pass ? static_cast<float>(pass->urgentTimerMinutes) : DefaultUrgentThresholdMinutes;
}

COMPONENT(NimbraPassTimerAsync);

}  // namespace game::events::nimbrapass
