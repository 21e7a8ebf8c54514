#include "events/kinds/seasonpass/SeasonPassTrackViews.h"

#include "engine/core/Random.h"
#include "engine/puppet/Puppet.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/hub/EventManager.h"
#include "events/kinds/seasonpass/SeasonPassEvent.h"
#include "events/ui/PassSounds.h"
#include "events/ui/RewardLayout.h"
#include "framework/data/InputBridge.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IPopupService.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events::seasonpass {

using runtime::Show;

// --- the celebration

void SeasonPassRewardAnimation::Describe(Fields& f) { STORED(m_skeleton, m_container, m_animationNames); }

Routine SeasonPassRewardAnimation::AnimateReward(bool spJustUnlocked) {
    constexpr float SECONDS = 0.5f;
    m_wasSkipped = false;
    if (!m_skeleton) co_return;
    bool canSkip = m_gameParameters->Data()->tapToContinue;
    auto isTouched = [canSkip] { return canSkip && data::InputBridge::AnyKeyOrTouchHeld(); };
    Owner()->SetActive(true);
    ScaleTo(m_container, 1, SECONDS)->SetFrom({})->SetEase(Ease::OutBack);
    co_await Seconds(SECONDS);

    auto hint = canSkip ? ui::PopupHost::CreateTapToContinue(Owner()) : nullptr;
    PassSounds::RuskVoice();
    auto cheer = m_skeleton->Set(GetAnimationName(spJustUnlocked));
    while (cheer->IsPlaying() && !m_wasSkipped) {
        co_await Frames();
        m_wasSkipped = isTouched();
    }
    if (hint) Destroy(hint);
    Ref<Tween> leaving = ScaleTo(m_container, 0, m_wasSkipped ? 0 : SECONDS)->SetEase(Ease::InBack);
    while (leaving->IsRunning() && !m_wasSkipped) {
        co_await Frames();
        m_wasSkipped = isTouched();
    }
    if (leaving->IsRunning()) leaving->Complete();
    Owner()->SetActive(false);
}

std::string SeasonPassRewardAnimation::GetAnimationName(bool spJustUnlocked) const {
    if (!spJustUnlocked && !m_animationNames.empty())
        return m_animationNames[Random::Shared().Range(0, static_cast<int>(m_animationNames.size()))];
    bool isGreat = spJustUnlocked && m_gameParameters->Data()->UseNewSeasonPassVIPFlow;
    return isGreat && m_skeleton->HasAnimation("RewardsUnlocked2") ? "RewardsUnlocked2" : "RewardsUnlocked";
}

void SeasonPassRuskAnimation::OnEnabled() {
    auto puppet = Owner()->Find<Puppet>();
    puppet->Set("Greet");
    puppet->Queue("idle", /*loop=*/true);
}

// --- the challenge

void SeasonPassRewardChallenge::Describe(Fields& f) {
    STORED(m_challengeLockedContainer, m_challengeUnlockedContainer, m_challengeInfogram, m_unlockedButton,
           m_lockedButton, m_infogramButton, m_challengeAvatar);
}

void SeasonPassRewardChallenge::Setup(const Ref<SeasonPassEvent>& ev, bool challengeUnlocked) {
    bool isNew = m_challengeEventId != ev->challengeEventId;
    m_challengeEventId = ev->challengeEventId;
    Show(m_challengeLockedContainer, !challengeUnlocked);
    Show(m_challengeUnlockedContainer, challengeUnlocked);
    if (!isNew) return;
    auto challenge = m_eventManager->GetEventById<LevelCollectionEvent>(m_challengeEventId);
    if (m_challengeAvatar && challenge) m_challengeAvatar->SetupAvatarsContainer(challenge->rewards);
    if (m_infogramButton) m_infogramButton->OnClick().Add([this] { ShowInfogram(m_challengeInfogram); });
}

void SeasonPassRewardChallenge::ShowInfogram(const Ref<Entity>& infogramTemplate) {
    auto infogram = infogramTemplate ? m_popupService->ShowFromBundle<ui::Popup>(infogramTemplate) : nullptr;
    auto avatars =
        infogram ? infogram->Owner()->FindInChildren<SeasonPassAvatarsContainer>(Include::Inactive) : nullptr;
    auto challenge = m_eventManager->GetEventById<LevelCollectionEvent>(m_challengeEventId);
    if (avatars && challenge) avatars->SetupAvatarsContainer(challenge->rewards);
}

static void Replace(const Ref<Button>& button, Action<> action) {
    if (!button) return;
    button->OnClick().Clear();
    button->OnClick().Add(std::move(action));
}

void SeasonPassRewardChallenge::SetUnlockedButtonAction(Action<> action) {
    Replace(m_unlockedButton, std::move(action));
}

void SeasonPassRewardChallenge::SetLockedButtonAction(Action<> action) { Replace(m_lockedButton, std::move(action)); }

COMPONENT(SeasonPassRewardAnimation);
COMPONENT(SeasonPassRuskAnimation);
COMPONENT(SeasonPassRewardChallenge);

}  // namespace game::events::seasonpass
