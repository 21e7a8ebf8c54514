#include "events/kinds/musicboxes/GusksBalletChestPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "foundation/records/RewardItem.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/RewardsPlacement.h"
#include "shared/contracts/IGameplayAudio.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::events::musicboxes {

using runtime::Show;

void GusksBalletChestPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_stickerIcon, m_autoClaimFiller, m_stickerText, m_postOpen, m_openParticles, m_rewardsPlacement,
           m_autoClaimTime);
}

void GusksBalletChestPopup::Setup(const std::vector<records::InventoryItemStacked>& items,
                                  const Ref<Sprite>& iconSticker) {
    m_items = m_rewardManager->GetConvertedItems(items);
    m_stickerIcon->SetSprite(iconSticker);
    for (auto& part : {m_stickerIcon->Owner(), m_stickerText, m_postOpen, m_openParticles}) Show(part, false);
}

void GusksBalletChestPopup::OnAppeared() {
    Popup::OnAppeared();
    m_audio->OnSupriseRewardPopupOpen();
    audio::Core::PostEvent("ui/ui_reward_open", Owner());
    std::vector<records::RewardForm> forms;
    for (auto& item : m_items) {
        records::RewardItem reward(item);
        forms.push_back({m_shopSpriteMapping->GetItemSprite(item), reward.amount, reward.itemType, reward.itemID});
    }
    m_rewardsPlacement->SpawnRewardsAsync(std::move(forms)).Forget();
    Show(m_openParticles, true);
    if (m_stickerIcon->GetSprite()) AnimateSticker();
    Show(m_postOpen, true);
    StartRoutine(ClaimAfterAWhile());
}

void GusksBalletChestPopup::AnimateSticker() {
    Show(m_stickerIcon, true);
    Show(m_stickerText, true);
    auto growing = TweenSequence::Make(m_stickerIcon->Owner());
    for (float scale : {1.6f, 1.0f}) {
        auto step = ScaleTo(m_stickerIcon->Owner(), scale, /*duration=*/0.5f);
        step->SetEase(Ease::OutBack);
        growing->Append(step);
    }
}

Routine GusksBalletChestPopup::ClaimAfterAWhile() {
    for (float elapsed = 0; elapsed < m_autoClaimTime && !m_isClaimed; elapsed += Time::Delta()) {
        m_autoClaimFiller->SetFillAmount(elapsed / m_autoClaimTime);
        co_await Frames();
    }
    Close();
}

void GusksBalletChestPopup::Close() {
    if (std::exchange(m_isClaimed, true)) return;
    Show(m_postOpen, false);
    Show(m_openParticles, false);
    for (auto& action : std::exchange(OnRewardsClaim, {})) action();
    m_rewardsPlacement->StopAllFloatingAnimaitons();
    for (std::size_t i = 0; i < m_items.size(); ++i)
        if (auto icon = m_rewardsPlacement->GetSpawnedItem(i))
            ui::RewardObjectFloaterTargeting::InitAndRun(icon, records::RewardItem(m_items[i]),
                                                         Host()->RewardContainer());
    Popup::Close();
}

COMPONENT(GusksBalletChestPopup);

}  // namespace game::events::musicboxes
