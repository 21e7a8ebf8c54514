/*
 * Celebrates a level milestone when the landing screen asks for it. The manager copies the
 * configuration into the config asset before the game starts. The visualisation then checks its
 * conditions, fetches the reward, behind a spinner if the server has to be asked, and opens the
 * popup. The landing event is completed with true or false, depending on whether a popup was
 * shown.
 */
#include "meta/rewards/milestones/LevelMilestoneCelebration.h"

#include "engine/core/Game.h"
#include "engine/core/Text.h"
#include "framework/data/StringUtils.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/rewards/RewardManager.h"
#include "meta/rewards/milestones/MilestoneCelebrationRewardPopup.h"
#include "server/http/Requests.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/ui/popups/SpinnerPopup.h"

namespace game::rewards {

// The flag pairs each connect with one disconnect, so repeated calls of Init or Reset change
// nothing.
void LevelMilestoneCelebrationManager::Init() {
    if (!std::exchange(m_isInit, true))
        Signals::Connect<contracts::BeforeGameStartEvent>(this, &LevelMilestoneCelebrationManager::Setup);
}

void LevelMilestoneCelebrationManager::Reset() {
    if (std::exchange(m_isInit, false))
        Signals::Disconnect<contracts::BeforeGameStartEvent>(this, &LevelMilestoneCelebrationManager::Setup);
}

void LevelMilestoneCelebrationManager::Setup() {
    using Data = records::MilestoneCelebrationConfigData;
    // Without such a section the config keeps the data it has.
    if (auto section = m_osprinServices->ConfigSection<Data>("MilestoneCelebrationConfigData"))
        m_milestoneCelebrationConfig->SetData(*section);
}

void LevelMilestoneCelebrationVisualisation::StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) {
    if (Owner()->IsActive() && m_rewardManager->IsMilestoneCelebrationRewardAvailable() &&
        m_config->Data().FeatureEnabled)
        ShowReward([evt](bool shown) { evt->Complete(shown); }).Forget();
    else
        evt->Complete(/*popupOpened=*/false);
}

Task<> LevelMilestoneCelebrationVisualisation::ShowReward(Action<bool> callback) {
    // There are two kinds of empty: no value means that the answer is still to come, and a null
    // reward means that there is none. The callback shares ownership, so it can write even after
    // this task has ended.
    auto answer = std::make_shared<std::optional<RewardManager::Reward>>();
    bool asksServer = m_rewardManager->GetReward(
        RewardManager::Source::SagaProgress, "\"milestoneLevel\"",
        [answer](RewardManager::Reward found) { *answer = found; }, server::RequestType::Mandatory);
    if (asksServer) {
        auto spinner = ui::PopupHost::Show<ui::SpinnerPopup>(std::string());
        co_await WaitUntil([answer] { return answer->has_value(); });
        if (spinner) spinner->Close();
        // The component may have been destroyed during the wait, and the code below reads its
        // members.
        DestroyToken().ThrowIfCancelled();
    }
    // If the server was not asked and no answer was given, this yields null as well.
    auto reward = answer->value_or(nullptr);
    if (!reward) co_return callback(false);
    auto popup = ui::PopupHost::Show<MilestoneCelebrationRewardPopup>();
    popup->Setup(LevelNumberOf(reward->bundleId), reward->items, [callback] { callback(true); });
}

// An id such as "milestone_40" gives 40. An id without an underscore gives the level before the
// current one, so 40 at level 41. A second part that is no number gives 0.
int LevelMilestoneCelebrationVisualisation::LevelNumberOf(const std::string& bundleId) {
    auto parts = Split(bundleId, '_');
    return parts.size() < 2 ? m_progress->CurrentLevelNumber() - 1 : data::StringUtils::ParseInt(parts[1]).value_or(0);
}

static void InstallMilestones(Container& c) {
    c.TransientFrom<MilestoneCelebrationConfig>(
        [](Container&) { return Assets::Get<MilestoneCelebrationConfig>("config/MilestoneCelebrationConfig"); });
    c.Single<LevelMilestoneCelebrationManager>();
    landing::BindSceneLocatorRule<LevelMilestoneCelebrationVisualisation>(
        c, contracts::LandingScreenEventTypes::LevelMilestoneCelebrationCheck);
}

INSTALLER("App", InstallMilestones);
START_UP(23, LevelMilestoneCelebrationManager);
CONFIG_ASSET(MilestoneCelebrationConfig);
COMPONENT(LevelMilestoneCelebrationVisualisation);

}  // namespace game::rewards
