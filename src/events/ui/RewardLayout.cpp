/*
 * Turns the contents of several reward bundles into one merged, sorted list and builds a view for
 * each entry, and separately lays out rows of avatar badges. ShowItems clears the containers and
 * then runs the chained steps, which meet in m_items and the two sprite mappings. Setup reads all
 * three, so it has to come last. For avatars, both public overloads end in the virtual Show, which
 * adds the badges and then scales the container to its original room.
 */
#include "events/ui/RewardLayout.h"

#include "engine/core/Game.h"
#include "events/ui/EventPopupWidgets.h"
#include "events/ui/TierEventServices.h"
#include "foundation/records/Items.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"

namespace game::events {

using records::InventoryStrings;

// Items that the list does not know lead the grid, and avatars end it.
static int RankOf(const SeasonPassRewardLayout::Reward& item) {
    // The position in this array is the rank, so moving an entry changes the order on screen.
    static const std::string ORDER[] = {InventoryStrings::CurrencyHardCoin,  InventoryStrings::UnlimitedLives,
                                        InventoryStrings::PowerUpHammer,     InventoryStrings::PowerUpShuffle,
                                        InventoryStrings::PowerUpCherryBomb, InventoryStrings::PreLevelBooster1,
                                        InventoryStrings::PreLevelBooster2,  InventoryStrings::PreLevelBooster3};
    // Any id that contains "Avatar" counts here, while MoveBestToFront asks for the item type. The
    // value only has to exceed the last index of ORDER.
    if (item.itemID.find("Avatar") != std::string::npos) return 1000;
    auto found = std::ranges::find(ORDER, item.itemID);
    return found == std::end(ORDER) ? -1 : static_cast<int>(found - ORDER);
}

// Both the number of views that go under m_best and the limit for m_rest: with three items or
// fewer, nothing is left for the grid.
constexpr std::size_t MOST_BEST = 3;

void SeasonPassRewardLayout::Describe(Fields& f) {
    STORED(m_rewardTemplate, m_grid, m_startSize, m_smallSize, m_best, m_bestTemplate, m_rest);
}

std::vector<SeasonPassRewardLayout::Reward> SeasonPassRewardLayout::GetRewardsCombinedByItemID(
    const std::vector<Reward>& items) {
    std::vector<Reward> combined;
    // A x2, B x1, A x3 becomes A x5, B x1. Apart from the count, the first item with an id
    // supplies the data of the merged entry.
    for (auto& item : items) {
        auto same = std::ranges::find(combined, item.itemID, &Reward::itemID);
        if (same == combined.end())
            combined.push_back(item);
        else
            same->count += item.count;
    }
    return combined;
}

static std::vector<SeasonPassRewardLayout::Reward> ItemsOf(const std::vector<SeasonPassRewardLayout::Bundle>& bundles) {
    std::vector<SeasonPassRewardLayout::Reward> items;
    // A null bundle adds nothing, so callers need not filter their list.
    for (auto& bundle : bundles)
        if (bundle) items.insert(items.end(), bundle->Items.begin(), bundle->Items.end());
    return items;
}

std::vector<SeasonPassRewardLayout::Reward> SeasonPassRewardLayout::GetRewardsCombinedByItemID(
    const std::vector<Bundle>& bundles) {
    return GetRewardsCombinedByItemID(ItemsOf(bundles));
}

bool SeasonPassRewardLayout::IsLeftOut(const Reward& item) {
    constexpr const char* PASSES[] = {"SeasonPass", "NimbraPass", "SeasonPassToken", "NimbraPassToken"};
    // Orbs are recognised by type, but passes by their exact id, so a new kind of pass needs an
    // entry in PASSES.
    return item.ItemType() == "Orb" || std::ranges::count(PASSES, item.itemID) > 0;
}

void SeasonPassRewardLayout::ShowItems(const std::vector<Reward>& items,
                                       const Ref<records::IBadgeSpriteMapping>& badges,
                                       const Ref<contracts::IShopSpriteMapping>& sprites) {
    auto bundle = New<records::InventoryItemBundle>();
    bundle->Items = items;
    // This restores the large cells before Setup may shrink them. Without it, a short list shown
    // after a long one would keep the small size.
    CleanContainers();
    WithBundles({bundle}).WithBadgeSprite(badges).WithShopSprite(sprites).Setup();
}

SeasonPassRewardLayout& SeasonPassRewardLayout::WithBundles(const std::vector<Bundle>& bundles) {
    // Conversion comes before the merge, because two different items may turn into the same id and
    // then have to share one entry.
    m_items = GetRewardsCombinedByItemID(m_rewardManager->GetConvertedItems(ItemsOf(bundles)));
    std::erase_if(m_items, &IsLeftOut);
    // All unknown ids share the rank -1. The stable sort keeps them in the order in which they
    // first appeared.
    std::ranges::stable_sort(m_items, {}, &RankOf);
    return *this;
}

SeasonPassRewardLayout& SeasonPassRewardLayout::WithBadgeSprite(const Ref<records::IBadgeSpriteMapping>& mapping) {
    m_badgeSprites = mapping;
    return *this;
}

SeasonPassRewardLayout& SeasonPassRewardLayout::WithShopSprite(const Ref<contracts::IShopSpriteMapping>& mapping) {
    m_shopSprites = mapping;
    return *this;
}

SeasonPassRewardLayout& SeasonPassRewardLayout::Setup() {
    constexpr std::size_t MOST_LARGE_VIEWS = 10;
    // Only the references go here. The objects of an earlier Setup stay in the scene until
    // CleanContainers removes them.
    m_views.clear();
    // Without both mappings no view is built, and Items() is empty.
    if (!m_badgeSprites || !m_shopSprites) return *this;
    // All items count, including those that go under m_best: 10 keep the large cells, 11 get the
    // small ones.
    if (m_items.size() > MOST_LARGE_VIEWS) SetCellSize(m_smallSize);
    if (m_best) MoveBestToFront();
    for (auto& item : m_items) {
        // The size is read before this item's view is added. Of five items, views 0 to 2 go under
        // m_best, and 3 and 4 into the grid.
        bool isBest = m_best && m_views.size() < MOST_BEST;
        auto view = m_views.emplace_back(
            Instantiate(isBest ? m_bestTemplate : m_rewardTemplate, isBest ? m_best : m_grid->Owner(), m_container));
        // The view may destroy its object here. Its entry stays in m_views, so it still counts as
        // one of the best three.
        view->SetupItemReward(item, *m_badgeSprites, *m_shopSprites, *m_rewardManager);
    }
    runtime::Show(m_rest, !m_best || m_items.size() > MOST_BEST);
    return *this;
}

// An avatar is unique, and coins buy everything else. The first of all takes the middle.
void SeasonPassRewardLayout::MoveBestToFront() {
    // Lower numbers come first. Items of equal rank keep the order that WithBundles gave them.
    std::ranges::stable_sort(m_items, {}, [](const Reward& item) {
        if (item.ItemType() == "Avatar") return 0;
        if (item.itemID == InventoryStrings::CurrencyHardCoin) return 1;
        return item.itemID == InventoryStrings::UnlimitedLives ? 2 : 3;
    });
    // The middle of three is index 1, so avatar, coins, lives becomes coins, avatar, lives. With
    // fewer than three there is no middle, and the order stays.
    if (m_items.size() >= MOST_BEST) std::swap(m_items[0], m_items[1]);
}

void SeasonPassRewardLayout::CleanContainers() {
    SetCellSize(m_startSize);
    m_grid->Owner()->ClearChildren();
    if (m_best) m_best->ClearChildren();
}

void SeasonPassRewardLayout::SetCellSize(Vec2 size) {
    // The settings are changed in a copy and written back whole, so that all but the cell size
    // survive.
    auto settings = m_grid->Get();
    settings.cell = size;
    m_grid->Set(settings);
}

// --- Avatars

void SeasonPassAvatarsContainer::Describe(Fields& f) {
    STORED(m_container, m_frameBadge, m_avatarsTitle, m_showAvatarOnly);
}

void SeasonPassAvatarsContainer::SetupAvatarsContainer(const std::vector<Items>& rewards) {
    Show(m_avatarService->ExtractAvatars(rewards));
}

void SeasonPassAvatarsContainer::SetupAvatarsContainer(const Tiers& rewards, const Tiers& paidRewards) {
    Show(m_avatarService->ExtractAvatars(rewards, paidRewards));
}

void SeasonPassAvatarsContainer::Show(const std::vector<EventAvatarData>& avatars) {
    for (auto& avatar : avatars) {
        auto badge = Instantiate(m_frameBadge, m_container, m_diContainer);
        if (m_showAvatarOnly)
            badge->ShowAvatarOnly(avatar.BadgeData);
        else
            badge->SetupBadge(avatar.BadgeData, avatar.IsCollected, avatar.TierIndex);
    }
    runtime::Show(m_avatarsTitle, !avatars.empty());
    FitAvatars();
}

// Tries each number of lines and keeps the one that needs the least shrinking. For four cells of
// 100 by 100 without spacing in a room of 200 by 200, one line gives 0.5, two give 1, three give
// 0.67 and four give 0.5, so two columns at full size win.
void SeasonPassAvatarsContainer::FitAvatars() {
    auto grid = m_container->Find<GridLayout>();
    int count = static_cast<int>(m_container->ChildCount());
    if (!grid || count == 0) return;
    // The room is measured once, because the loop below resizes the container. A later call would
    // otherwise fit the avatars to an earlier result.
    if (m_room.x <= 0) m_room = m_container->Rect().Size();
    auto settings = grid->Get();
    settings.limit = GridLayout::Limit::Columns;
    float scale = 0;
    for (int lines = 1; lines <= count; ++lines) {
        // Rounds up, so that the last line may be partly filled: five avatars in two lines need
        // three columns.
        int columns = (count + lines - 1) / lines;
        // A row has one gap fewer than cells: three cells of 100 with a spacing of 10 take 3 * 110
        // - 10 = 320.
        Vec2 size = Vec2(columns, lines) * (settings.cell + settings.spacing) - settings.spacing;
        // The limit of 1 means that a few avatars are not enlarged to fill the room.
        float fitting = std::min({1.0f, m_room.x / size.x, m_room.y / size.y});
        // On a tie the earlier arrangement stays, which is the one with fewer lines.
        if (fitting <= scale) continue;
        scale = fitting;
        settings.count = columns;
        m_container->Rect().SetSize(size);
    }
    m_container->SetLocalScale(scale);
    grid->Set(settings);
}

void SeasonPassChallengeModeAvatarsContainer::Describe(Fields& f) {
    SeasonPassAvatarsContainer::Describe(f);
    STORED(m_defaultAvatar);
}

void SeasonPassChallengeModeAvatarsContainer::Show(const std::vector<EventAvatarData>& avatars) {
    SeasonPassAvatarsContainer::Show(avatars);
    // The default object takes the place of the badges, so it follows the opposite condition to
    // the title.
    runtime::Show(m_defaultAvatar, avatars.empty());
}

COMPONENT(SeasonPassRewardLayout);
COMPONENT(SeasonPassAvatarsContainer);
COMPONENT(SeasonPassChallengeModeAvatarsContainer);

}  // namespace game::events
