#include "events/ui/PassContents.h"

#include <set>

#include "engine/core/Game.h"
#include "events/ui/RewardLayout.h"
#include "foundation/records/Display.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "meta/economy/LifeManager.h"
#include "shared/assets/EventExtensions.h"
#include "shared/bases/PlayerProfileBase.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/controls/FrameBadgeBase.h"

namespace game::events {

using records::InventoryStrings;
using runtime::Show;

static bool IsBooster(const std::string& itemId) {
    static const std::set<std::string> BOOSTERS = {
        InventoryStrings::PreLevelBooster1,     InventoryStrings::PreLevelBooster2, InventoryStrings::PreLevelBooster3,
        InventoryStrings::PowerUpCherryBomb,    InventoryStrings::PowerUpHammer,    InventoryStrings::PowerUpShuffle,
        InventoryStrings::PowerUpChargedBooster};
    return BOOSTERS.contains(itemId);
}

static int CoinsIn(const PassContents::Items& items) {
    auto coins = std::ranges::find(items, InventoryStrings::CurrencyHardCoin, &records::InventoryItemStacked::itemID);
    return coins == items.end() ? 0 : coins->count;
}

// --- PassContents

PassContents::Items PassContents::GetAccumulatedPremiumRewards(const SinglePlayerTierEvent& pass, bool countAllTiers) {
    Items items;
    for (int i = 0; pass.HasTier(i) && (countAllTiers || pass.Score() >= pass.Rewards()[i].price); ++i)
        if (auto tier = pass.GetPaidRewardsForTier(i)) items.insert(items.end(), tier->begin(), tier->end());
    return SeasonPassRewardLayout::GetRewardsCombinedByItemID(m_rewardManager->GetConvertedItems(items));
}

PassContents::Summary PassContents::GetInfo(const SinglePlayerTierEvent& pass) {
    auto items = GetAccumulatedPremiumRewards(pass, /*countAllTiers=*/true);
    Summary info{.Coins = CoinsIn(items), .MaxLives = pass.PassMaxLives()};
    for (auto& item : items)
        if (IsBooster(item.itemID)) info.Boosters += item.count;
    info.ExceedsCurrentMaxLives = m_lifeManager->CurrentMaxLifeAmount(/*includeOverrideMaxLives=*/true) < info.MaxLives;
    return info;
}

std::vector<Ref<records::BadgeData>> PassContents::GetPremiumAvatarBadges(const SinglePlayerTierEvent& pass) {
    std::vector<Ref<records::BadgeData>> badges;
    for (auto& item : pass.GetPremiumAvatarRewards(&assets::EventFrameworkExtensions::IsAvatar))
        if (auto badge = m_badgeSpriteMapping->GetPlayerBadge(item.itemID)) badges.push_back(badge);
    return badges;
}

// --- PassRewardsPanel

void PassRewardsPanel::Describe(Fields& f) {
    STORED(m_goldTxt, m_boosterTxt, m_lifeTxt, m_lifeCountTxt, m_passContents, m_items);
    STORED(m_avatars, m_premiumAvatarContainer, m_premiumAvatarTemplate, m_GoldenPlayerNameText);
}

void PassRewardsPanel::Setup(const SinglePlayerTierEvent& pass) {
    ShowTotals(m_contents->GetInfo(pass));
    if (m_passContents) ShowReachedRewards(pass);
    ShowAvatars(pass);
}

void PassRewardsPanel::ShowTotals(const PassContents::Summary& info) {
    m_goldTxt->SetArgument("gold", info.Coins);
    m_boosterTxt->SetArgument("booster", info.Boosters);
    m_lifeTxt->SetArgument("n", info.MaxLives);
    m_lifeCountTxt->SetText(std::to_string(info.MaxLives));
    m_lifeTxt->Owner()->Parent()->SetActive(info.ExceedsCurrentMaxLives);
}

void PassRewardsPanel::ShowReachedRewards(const SinglePlayerTierEvent& pass) {
    constexpr std::size_t MOST_IN_A_LINE = 5;
    constexpr float LINE_SCALE = 1.33f;  // A single line has room for larger gifts.
    auto reached = m_contents->GetAccumulatedPremiumRewards(pass, /*countAllTiers=*/false);
    m_passContents->SetActive(!reached.empty());
    m_items->Owner()->SetLocalScale(reached.size() > MOST_IN_A_LINE ? 1 : LINE_SCALE);
    m_items->ShowItems(reached, m_badgeSprites.Get(), m_shopSprites.Get());
}

void PassRewardsPanel::ShowAvatars(const SinglePlayerTierEvent& pass) {
    constexpr std::size_t MOST_AVATARS = 2;
    auto badges = m_contents->GetPremiumAvatarBadges(pass);
    Show(m_avatars, !badges.empty());
    if (badges.empty() || !m_premiumAvatarContainer) return;
    badges.resize(std::min(badges.size(), MOST_AVATARS));
    m_premiumAvatarContainer->ClearChildren();
    for (auto& badge : badges)
        Instantiate(m_premiumAvatarTemplate, m_premiumAvatarContainer, m_container)->SetBadge(badge);
    if (m_GoldenPlayerNameText) m_GoldenPlayerNameText->SetText(m_playerProfile->GetPlayerName());
}

COMPONENT(PassRewardsPanel);

static void InstallPassContents(Container& c) { c.Single<PassContents>(); }

INSTALLER("App", InstallPassContents);

}  // namespace game::events
