#include "meta/journey/map/JourneyMapList.h"

#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "meta/journey/JourneyManager.h"

namespace game::journey {

void JourneyMapNavigation::SetScreensActive(int startIndex, int endIndex, bool isImmediate) {
    BaseScroller::SetScreensActive(startIndex, endIndex, isImmediate);
    Signals::Send(JourneyMapScrollEvent{startIndex, endIndex, isImmediate});
}

void JourneyMapNavigation::OnScrollComplete(int index) { Signals::Send(JourneyMapScrollStartEvent{index}); }

// --- The pages

void JourneyMapList::Describe(Fields& f) { STORED(m_dummyMapTemplate); }

void JourneyMapList::Setup(const JourneyPosition& current, const Ref<JourneyMapNavigation>& navigation) {
    constexpr int WORLDS_AHEAD = 5;
    m_current = current;
    for (int number = 1; number <= current.world.Number + WORLDS_AHEAD; ++number) {
        auto dummy = Instantiate(m_dummyMapTemplate, Owner(), m_diContainer);
        navigation->AddScreen(dummy, /*keepWorldPosition=*/false);
        m_mapList.push_back({.World = m_journey->GetWorldForNumber(number), .WorldMapDummy = dummy});
    }
}

Ref<WorldMap> JourneyMapList::InstantiateOrGetMap(const WorldData& world) {
    if (world.Number < 1 || world.Number > std::ssize(m_mapList)) {
        LogError("Map data not found for world " + world.Id);
        return nullptr;
    }
    auto& page = m_mapList[static_cast<std::size_t>(world.Number - 1)];
    auto visual = page.Map ? nullptr : m_journey->GetWorldVisualData(page.World.Id);
    if (!visual) return page.Map;

    auto dummy = page.WorldMapDummy;
    auto map = Instantiate(Assets::Get<Entity>(visual->MapTemplate), dummy->Parent(), m_diContainer);
    page.Map = map->Find<WorldMap>();
    page.Map->Setup(page.World, m_current);
    map->SetLocalPosition(dummy->LocalPosition());
    map->SetSiblingIndex(dummy->SiblingIndex());
    map->SetActive(dummy->IsActiveSelf());
    DestroyNow(dummy);  // The pager counts its children, so this cannot wait for the end of the frame.
    return page.Map;
}

Ref<WorldMap> JourneyMapList::PreviousWorldMap() {
    int number = m_current.world.Number;
    return number > 1 ? InstantiateOrGetMap(m_journey->GetWorldForNumber(number - 1)) : nullptr;
}

void JourneyMapList::InstantiateNeighbours() {
    PreviousWorldMap();
    InstantiateOrGetMap(m_journey->GetWorldForNumber(m_current.world.Number + 1));
}

void JourneyMapList::OnScroll(const JourneyMapNavigation::JourneyMapScrollEvent& e) {
    if (e.IsImmediate) return;
    auto [first, last] = std::minmax(e.StartIndex, e.EndIndex);
    for (int page = std::max(first, 0); page <= last && page < std::ssize(m_mapList); ++page)
        InstantiateOrGetMap(m_mapList[static_cast<std::size_t>(page)].World);
}

// --- The header

void JourneyMapHeader::Describe(Fields& f) {
    STORED(m_worldNumber, m_worldProgress, m_worldName, m_worldProgressFill, m_lockedLabel, m_completedLabel);
}

void JourneyMapHeader::Setup(const WorldData& world, int currentLevelNumber) {
    m_worldNumber->SetText(std::to_string(world.Number));
    if (auto visual = m_journey->GetWorldVisualData(world.Id)) m_worldName->SetText(visual->TitleLocalizationKey.Value);
    auto [progress, total] = m_journey->GetWorldProgress(world, currentLevelNumber);
    m_worldProgress->SetText(std::to_string(progress) + "/" + std::to_string(total));
    m_worldProgressFill->SetFillAmount(total == 0 ? 1 : static_cast<float>(progress) / static_cast<float>(total));
    int current = m_journey->GetWorldForLevel(currentLevelNumber).Number;
    m_lockedLabel->SetActive(current < world.Number);
    m_completedLabel->SetActive(world.Number < current);
}

void JourneyMapHeader::HideCompletedLabel() { m_completedLabel->SetLocalScale(0); }

void JourneyMapHeader::ShowCompletedLabel() { ScaleTo(m_completedLabel, 1, 1)->SetEase(Ease::OutBounce); }

COMPONENT(JourneyMapNavigation);
COMPONENT(JourneyMapList);
COMPONENT(JourneyMapHeader);

}  // namespace game::journey
