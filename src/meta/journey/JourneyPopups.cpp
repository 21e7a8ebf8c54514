/*
 * Runs the cutscenes that close by themselves, announces a new mechanic, and shows a chapter's
 * progress, state and rewards. A cutscene starts its sound, counts down in CloseAfterWait, and
 * closes after its time or a permitted skip. MechanicUnlockPopup and ChapterInfoPopup are filled
 * through Setup and take their pictures from the injected sprite mappings. RotateRectTransform
 * turns its object while it is enabled.
 */
#include "meta/journey/JourneyPopups.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "foundation/records/Items.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/InputBridge.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/journey/JourneyManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/sound/sessions/JourneyRadioSession.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::journey {

using Radio = sound::JourneyRadioSession;

void TimedCutscenePopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_showTime);
}

void TimedCutscenePopup::OnStart() {
    Popup::OnStart();
    // The sound starts first, because a cutscene without a duration ends inside its first step.
    HandleAudioStart();
    StartRoutine(CloseAfterWait(m_gameParameters->Data()->tapToContinue));
}

Routine TimedCutscenePopup::CloseAfterWait(bool allowSkip) {
    // Unscaled time lets the countdown run on when game time is slowed or paused. With frames of
    // 0.5 s, a show time of 2 s takes four frames. Input is read after a frame has passed, so a
    // touch ends the wait after one frame at the earliest.
    for (float timer = m_showTime; timer > 0 && !UserSkipped; timer -= Time::UnscaledDelta()) {
        co_await Frames();
        UserSkipped = allowSkip && data::InputBridge::AnyKeyOrTouchHeld();
    }
    HandleAudioClose();
    Close();
}

void JourneyInsertCloudPopup::HandleAudioStart() { audio::RadioChannel<Radio::OnCutsceneCloud>::Send({}); }

void JourneyInsertCloudPopup::HandleAudioClose() { audio::RadioChannel<Radio::OnCutsceneEnd>::Send({}); }

void JourneyInsertVortexPopup::HandleAudioStart() { audio::RadioChannel<Radio::OnCutsceneVortex>::Send({}); }

void JourneyInsertVortexPopup::HandleAudioClose() { audio::RadioChannel<Radio::OnCutsceneEnd>::Send({}); }

// The chapter is passed by value, because a reference could dangle while the coroutine waits. The
// loop also ends if the popup's reference turns null, so that onComplete is still called.
Routine MechanicUnlockPopup::Show(ChapterData chapter, Action<> onComplete) {
    if (!chapter.MechanicId.empty()) {
        auto popup = ui::PopupHost::Show<MechanicUnlockPopup>();
        popup->Setup(chapter);
        while (popup && !popup->IsClosed()) co_await Frames();
    }
    if (onComplete) onComplete();
}

void MechanicUnlockPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_mechanicIcon);
}

void MechanicUnlockPopup::Setup(const ChapterData& chapter) {
    m_mechanicIcon->SetSprite(m_sprites->GetMechanicIcon(chapter.MechanicId));
}

void ChapterInfoPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_chapterNumber, m_chapterProgress, m_chapterProgressFill, m_rewardsContainer, m_rewardsLayout);
    STORED(m_rewardObjectTemplate, m_mechanicContainer, m_mechanicIcon, m_rewardLevelContainer, m_lockContainer);
    STORED(m_promptContainer);
}

void ChapterInfoPopup::Setup(const ChapterData& chapter) {
    int level = m_progress->CurrentLevelNumber();
    // For a chapter of levels 21 to 30, level 24 gives 3 of 10 and a fill of 0.3.
    auto [progress, total] = JourneyManager::GetChapterProgress(chapter, level);
    m_chapterNumber->SetText(std::to_string(chapter.Number));
    m_chapterProgress->SetText(std::to_string(progress) + "/" + std::to_string(total));
    // A chapter without levels shows a full bar, which also avoids a division by zero.
    m_chapterProgressFill->SetFillAmount(total == 0 ? 1 : static_cast<float>(progress) / static_cast<float>(total));
    ShowRewards(chapter);
    m_mechanicContainer->SetActive(!chapter.MechanicId.empty());
    if (!chapter.MechanicId.empty()) m_mechanicIcon->SetSprite(m_sprites->GetMechanicIcon(chapter.MechanicId));
    m_rewardLevelContainer->SetActive(chapter.RewardId == ChapterData::REWARD_LEVEL_REWARD_ID);
    // The lock shows before the chapter and the prompt within it, so the two never show together.
    // A finished chapter shows neither.
    m_lockContainer->SetActive(level < chapter.StartLevel);
    m_promptContainer->SetActive(chapter.StartLevel <= level && level <= chapter.EndLevel);
}

void ChapterInfoPopup::ShowRewards(const ChapterData& chapter) {
    auto items = m_rewards->GetConvertedItems(chapter.Rewards);
    auto original = m_rewardObjectTemplate->Owner();
    // Each copy goes under the template's parent and is switched on explicitly, so it shows even
    // if the template is inactive. The template is only a pattern and is hidden after the loop.
    for (auto& item : items) {
        auto icon = Instantiate(m_rewardObjectTemplate, original->Parent(), m_diContainer);
        icon->Owner()->SetActive(true);
        icon->Setup({m_itemSprites->GetItemSprite(item), item.count, records::GetItemType(item), item.itemID},
                    /*showGoldenFrame=*/false, /*showAvatarText=*/false);
    }
    original->SetActive(false);
    m_rewardsContainer->SetActive(!items.empty());
    auto grid = m_rewardsLayout->Get();
    // Up to three items use a count of 1, and more use 2. The scale falls as items are added: 1.5
    // for up to two, 1.25 for three, and 1 from four on.
    grid.count = items.size() < 4 ? 1 : 2;
    m_rewardsLayout->Set(grid);
    m_rewardsLayout->Owner()->SetLocalScale(items.size() < 3 ? 1.5f : items.size() == 3 ? 1.25f : 1);
}

void RotateRectTransform::OnUpdate() {
    // The remainder keeps the angle from growing without limit, which would cost float precision:
    // 350 plus 20 gives 10.
    Owner()->SetLocalAngle(std::fmod(Owner()->LocalAngle() + m_speed * Time::Delta(), 360.f));
}

COMPONENT(JourneyInsertCloudPopup);
COMPONENT(JourneyInsertVortexPopup);
COMPONENT(JourneyIntroPopup);
COMPONENT(MechanicUnlockPopup);
COMPONENT(ChapterInfoPopup);
COMPONENT(RotateRectTransform);

}  // namespace game::journey
