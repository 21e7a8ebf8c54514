#include "meta/shell/screen/PlayButton.h"

#include "audio/Core.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/tween/ClipPlayer.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/shell/bars/ResourceBar.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/bases/RewardManagerBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/ui/popups/PlayLevelPopup.h"

namespace game::shell {

using analytics::AnalyticsUtils;
using ui::PopupHost;
using ui::ViewType;

void PlayButtonBase::Describe(Fields& f) { f.Operation("OpenPlayPopup", this, &PlayButtonBase::OpenPlayPopup); }

void PlayButtonBase::OpenPlayPopupOf(ViewType type, bool isAutoTrigger, const std::string& trigger) {
    if (!isAutoTrigger && m_rewardManager->IsSagaProgressRewardAvailable() &&
        ++m_playButtonClickBlockedCounter < MaxPlayButtonClickBlockedOnLevelReward)
        return;

    OnBeforeOpenPlayPopup();
    if (!HasLevelToPlay()) {
        if (!isAutoTrigger) PopupHost::ShowFloatingText("HOME/allLevelsWon");
        return;
    }
    AnalyticsUtils::AutoOpenPlayPopup = isAutoTrigger;
    auto location = AnalyticsUtils::LOCATION_BOTTOM_PLAY_BUTTON;
    if (m_lifeManager->HasAnyKindOfLives()) {
        auto analytics =
            AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Meta", location, isAutoTrigger, trigger);
        PopupHost::Instance()->GetOpenedPopup(type, /*showIfNotOpen=*/true, analytics);
    } else if (auto bar = PopupHost::GetOpenedBanner<ResourceBar>()) {
        bar->OpenLives(location);
    }
}

// --- PlayButton

void PlayButton::Describe(Fields& f) {
    PlayButtonBase::Describe(f);
    STORED(m_localizedText, m_levelChangeParticles);
}

ViewType PlayButton::PopupType() const { return ViewType::Of<ui::PlayLevelPopup>(); }

void PlayButton::OnBeforeOpenPlayPopup() { TrySetLevelNumber(m_progress->CurrentLevelNumber()); }

void PlayButton::TrySetLevelNumber(int level) {
    if (!m_localizedText) return;
    m_localizedText->SetText(Exists(level) ? "QVMR_POPUPS/levelNumber" : "HOME/moreLevelsSoon");
    m_localizedText->SetArgument("LevelNumber", level);
}

bool PlayButton::HasLevelToPlay() { return Exists(m_progress->CurrentLevelNumber()); }

bool PlayButton::Exists(int level) {
    int count = m_levels->TotalLevelCount();
    return count == 0 || level <= count;  // The count is 0 until the levels have been listed.
}

void PlayButton::UpdateLevelNumber(int level, bool effects) {
    TrySetLevelNumber(level);
    m_levelChangeParticles->Owner()->SetActive(effects);
    if (!effects) return;
    if (!PopupHost::AnyPopupVisible()) audio::Core::PostEvent("ui/ui_levelbutton_sparkle");
    m_levelChangeParticles->Play();
    Owner()->FindInParents<ClipPlayer>()->Play("NewLevel");
}

COMPONENT(PlayButton);

}  // namespace game::shell
