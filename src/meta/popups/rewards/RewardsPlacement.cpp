#include "meta/popups/rewards/RewardsPlacement.h"

#include <numbers>
#include <numeric>

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/core/OrderedMap.h"
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/data/StoredFields.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::popups {

using records::ItemType;

static auto PlaceInOrder(ItemType type) {
    using enum ItemType;
    static constexpr ItemType ORDER[] = {Avatar,  Progress,        Currency,   Timed,
                                         PowerUp, PreLevelBooster, ChestToken, EventItem};
    return std::ranges::find(ORDER, type) - ORDER;
}

static bool IsSpecial(const records::RewardForm& form) {
    return PlaceInOrder(form.itemType) <= PlaceInOrder(ItemType::Currency);
}

void RewardsPlacement::RowSetup::Describe(Fields& f) {
    STORED(MaxItemsForRow, Offset, HorizontalSpacing, ArcCurvature);
}

void RewardsPlacement::PlacementSetup::Describe(Fields& f) { STORED(Rows); }

int RewardsPlacement::PlacementSetup::MaxItemsForSetup() const {
    int most = 0;
    for (auto& row : Rows) most += row.MaxItemsForRow;
    return most;
}

void RewardsPlacement::Describe(Fields& f) {
    STORED(m_itemTemplate, m_rewardsContainer, m_originTransform, m_placementSetups, m_singleRewardScaleFactor,
           m_animateFromOrigin, m_rotateTowardsOrigin, m_rotationOffset);
    STORED(m_animationDuration, m_easeType, m_itemAnimationDelay, m_overallAnimationDelay, m_startScale, m_targetScale,
           m_scaleDuration, m_scaleEaseType, m_startAlpha, m_alphaDuration, m_alphaEaseType);
    STORED(m_enableFloatingAnimation, m_floatMaxYOffset, m_durationOfFloatingAnimation, m_floatEaseType);
}

void RewardsPlacement::OnEnabled() {
    if (auto container = GetCurrentContainerRect()) container->ClearChildren();
    m_spawnedItemsData.clear();
}

Ref<Entity> RewardsPlacement::GetCurrentContainerRect() const {
    if (m_rewardsContainer) return m_rewardsContainer;
    return Owner()->HasRect() ? Owner() : nullptr;
}

Task<> RewardsPlacement::SpawnRewardsAsync(Forms given) {
    ClearSpawnedItems();
    m_givenIndexes.resize(given.size());
    std::iota(m_givenIndexes.begin(), m_givenIndexes.end(), 0);
    std::ranges::stable_sort(m_givenIndexes, {}, [&](std::size_t i) { return PlaceInOrder(given[i].itemType); });
    Forms items;
    for (auto i : m_givenIndexes) items.push_back(given[i]);

    m_spawning = CancelSource::Linked({DestroyToken()});
    auto ct = m_spawning.Token();
    co_await NextFrame(ct);
    if (!GetCurrentContainerRect())
        co_return LogError("RewardsPlacement has no valid rect for its container. Assign one, or give its object one.");
    if (items.empty() || m_placementSetups.empty()) co_return;

    int special = static_cast<int>(std::ranges::count_if(items, IsSpecial));
    PlaceRewards(GetUsedPlacementSetup(static_cast<int>(items.size()), special, items), special, items);
    SetRewards(items);
    co_await Delay(m_overallAnimationDelay, ct);
    for (auto& item : std::vector(m_spawnedItemsData)) {
        AnimateItemWithTween(item);
        co_await Delay(m_itemAnimationDelay, ct);
    }
    co_await Delay(m_animationDuration, ct);
}

Ref<Entity> RewardsPlacement::GetSpawnedItem(std::size_t index) const {
    auto place = static_cast<std::size_t>(std::ranges::find(m_givenIndexes, index) - m_givenIndexes.begin());
    return place < m_spawnedItemsData.size() ? m_spawnedItemsData[place].ItemSceneObject : nullptr;
}

void RewardsPlacement::StopAllFloatingAnimaitons() {
    m_spawning.Cancel();
    for (auto& item : m_spawnedItemsData) {
        if (item.ItemSceneObject) Tween::KillAll(item.ItemSceneObject);
        if (item.ItemCanvasGroup) item.ItemCanvasGroup->SetAlpha(1);
    }
}

void RewardsPlacement::ClearSpawnedItems() {
    StopAllFloatingAnimaitons();
    for (auto& item : std::exchange(m_spawnedItemsData, {}))
        if (item.ItemSceneObject) Destroy(item.ItemSceneObject);
}

// --- the layout

const RewardsPlacement::PlacementSetup& RewardsPlacement::GetUsedPlacementSetup(int itemAmount, int special,
                                                                                const Forms& items) const {
    auto merit = [&](const PlacementSetup& setup) {
        return std::pair(GetAmountLimitsByRow(setup, special, items).size(), -setup.MaxItemsForSetup());
    };
    const PlacementSetup* best = nullptr;
    for (auto& setup : m_placementSetups)
        if (setup.MaxItemsForSetup() >= itemAmount && (!best || merit(setup) > merit(*best))) best = &setup;
    return best ? *best : m_placementSetups.back();
}

std::vector<int> RewardsPlacement::GetAmountLimitsByRow(const PlacementSetup& setup, int special, const Forms& items) {
    std::vector<int> limits;
    int total = static_cast<int>(items.size());
    if (setup.Rows.empty()) return limits;
    if (special > 0) {
        if (special + setup.MaxItemsForSetup() - setup.Rows[0].MaxItemsForRow < total) return limits;
        limits.push_back(special);
    }
    if (special >= total) return limits;

    OrderedMap<ItemType, int> groups;
    for (auto item = items.begin() + special; item != items.end(); ++item) ++groups[item->itemType];
    auto withGroups = limits;
    bool groupsFit = true;
    for (auto& [type, count] : groups) {
        auto row = withGroups.size();
        groupsFit &= row < setup.Rows.size() && count <= setup.Rows[row].MaxItemsForRow;
        withGroups.push_back(count);
    }
    if (groupsFit) limits = withGroups;

    // A few items look better side by side than in rows of their own.
    if (auto n = limits.size(); n > 2 && limits[n - 2] + limits[n - 1] < 4) limits.resize(n - 2);
    if (limits.size() == 2 && limits[0] + limits[1] <= 2) limits.clear();
    return limits;
}

void RewardsPlacement::PlaceRewards(const PlacementSetup& setup, int special, const Forms& items) {
    int remaining = static_cast<int>(items.size()), room = setup.MaxItemsForSetup();
    if (room < remaining) LogError("RewardsPlacement: Rewards amount greater than supported amount.");
    auto limits = GetAmountLimitsByRow(setup, special, items);
    for (std::size_t r = 0; r < setup.Rows.size(); ++r) {
        auto& row = setup.Rows[r];
        room -= row.MaxItemsForRow;
        // A limit gives way when the later rows could not hold the rest, because an item that is left out is not seen.
        int limit = r < limits.size() ? std::max(limits[r], remaining - room) : remaining;
        int count = std::min({row.MaxItemsForRow, remaining, limit});
        AddRowItems(row, count, static_cast<int>(r) + 1);
        remaining -= count;
    }
    for (auto& item : m_spawnedItemsData) PutAtStart(item);
}

void RewardsPlacement::AddRowItems(const RowSetup& row, int count, int rowIdentifier) {
    for (int i = 0; i < count; ++i) {
        auto object = Instantiate(m_itemTemplate, GetCurrentContainerRect(), m_diContainer);
        auto floater = object->Find<ui::RewardObjectFloater>();
        if (!object->HasRect() || !floater) {
            DestroyNow(object);
            continue;
        }
        if (ListOfInstantiatedFlierObjects) ListOfInstantiatedFlierObjects->push_back(object);
        object->SetName(m_itemTemplate->Name() + "_Row" + std::to_string(rowIdentifier) + "_Item" +
                        std::to_string(i + 1));
        float gaps = static_cast<float>(count - 1), fromMiddle = static_cast<float>(i) - gaps / 2;
        float along = count > 1 ? fromMiddle / gaps : 0;
        Vec2 place = row.Offset + Vec2(fromMiddle * row.HorizontalSpacing, -4 * row.ArcCurvature * along * along);
        float scale = m_targetScale * (count == 1 ? m_singleRewardScaleFactor : 1);
        m_spawnedItemsData.push_back({object, floater, object->Find<CanvasGroup>(), place, scale});
    }
}

void RewardsPlacement::PutAtStart(const RewardItemData& item) {
    auto& object = item.ItemSceneObject;
    object->Rect().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    object->Rect().SetPivot({0.5f, 0.5f});
    object->Rect().SetAnchoredPosition(item.FinalAnchoredPosition);
    if (m_animateFromOrigin && m_originTransform) object->SetPosition(m_originTransform->Position());
    FaceOrigin(object);
    object->SetLocalScale(m_startScale);
    if (item.ItemCanvasGroup) item.ItemCanvasGroup->SetAlpha(m_startAlpha);
}

void RewardsPlacement::SetRewards(const Forms& rewards) {
    for (std::size_t i = 0; i < std::min(rewards.size(), m_spawnedItemsData.size()); ++i) {
        auto& floater = m_spawnedItemsData[i].RewardFloater;
        floater->Setup(rewards[i], /*showGoldenFrame=*/false, /*showAvatarText=*/true);
        if (auto targeting = floater->Find<ui::RewardObjectFloaterTargeting>()) targeting->Init(rewards[i]);
    }
}

// --- the movement

void RewardsPlacement::FaceOrigin(const Ref<Entity>& item) const {
    if (!m_rotateTowardsOrigin || !m_originTransform) return item->SetLocalAngle(0);
    Vec2 way = m_originTransform->Position() - item->Position();
    item->SetLocalAngle(std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float> + 90 + m_rotationOffset);
}

void RewardsPlacement::AnimateItemWithTween(const RewardItemData& item) {
    auto object = item.ItemSceneObject;
    if (!object) return;
    Tween::KillAll(object);
    audio::Core::PostEvent("ui/purchaseflow/rewards/spawnitem");
    ScaleTo(object, item.FinalScale, m_scaleDuration)->SetEase(m_scaleEaseType);
    if (auto group = item.ItemCanvasGroup)
        TweenFloat(
            m_startAlpha, 1, m_alphaDuration, [group](float alpha) { group->SetAlpha(alpha); }, object)
            ->SetEase(m_alphaEaseType);
    AnchoredMoveTo(object, item.FinalAnchoredPosition, m_animationDuration)
        ->SetEase(m_easeType)
        ->OnUpdate([this, object] { FaceOrigin(object); })
        ->OnComplete([this, item] {
            FaceOrigin(item.ItemSceneObject);
            if (m_enableFloatingAnimation) StartFloatingAnimation(item);
        });
}

void RewardsPlacement::StartFloatingAnimation(const RewardItemData& item) {
    auto object = item.ItemSceneObject;
    float y = item.FinalAnchoredPosition.y, half = m_floatMaxYOffset / 2, period = m_durationOfFloatingAnimation;
    AnchoredYTo(object, y - half, period / 4)->OnComplete([=, ease = m_floatEaseType] {
        AnchoredYTo(object, y + half, period / 2)->SetEase(ease)->SetLoops(-1, Loop::BackAndForth);
    });
}

COMPONENT(RewardsPlacement);

}  // namespace game::popups
