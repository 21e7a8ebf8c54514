// The pager of the journey map, its pages and its header. Page k shows world k + 1.
#pragma once
#include "framework/ui/scrolling/BaseScroller.h"
#include "meta/journey/map/WorldMap.h"
#include "shared/Forward.h"

namespace game::journey {

class JourneyMapNavigation : public ui::BaseScroller {
public:
    struct JourneyMapScrollEvent {
        int StartIndex = 0, EndIndex = 0;
        bool IsImmediate = false;
    };

    struct JourneyMapScrollStartEvent {  // Despite its name, it is sent when the pager has arrived.
        int Index = 0;
    };

protected:
    void SetScreensActive(int startIndex, int endIndex, bool isImmediate) override;
    void OnScrollComplete(int index) override;
};

// Each page is a light placeholder until its map is needed.
class JourneyMapList : public Component {
public:
    void Describe(Fields& f) override;
    void Setup(const JourneyPosition& current, const Ref<JourneyMapNavigation>& navigation);
    Ref<WorldMap> InstantiateOrGetMap(const WorldData& world);
    void OnScroll(const JourneyMapNavigation::JourneyMapScrollEvent& e);

    // These make the map if need be. The first world has no previous map.
    Ref<WorldMap> CurrentWorldMap() { return InstantiateOrGetMap(m_current.world); }

    Ref<WorldMap> PreviousWorldMap();
    void InstantiateNeighbours();

private:
    struct MapData {
        WorldData World;
        Ref<Entity> WorldMapDummy;  // It is destroyed when the map is made.
        Ref<WorldMap> Map;
    };

    Ref<Entity> m_dummyMapTemplate;
    Inject<JourneyManager> m_journey;
    Inject<Container> m_diContainer;
    std::vector<MapData> m_mapList;
    JourneyPosition m_current;
};

class JourneyMapHeader : public Component {
public:
    void Describe(Fields& f) override;
    void Setup(const WorldData& world, int currentLevelNumber);
    void HideCompletedLabel();
    void ShowCompletedLabel();

private:
    Ref<RichText> m_worldNumber, m_worldProgress;
    Ref<ui::LocalizedRichText> m_worldName;
    Ref<Image> m_worldProgressFill;
    Ref<Entity> m_lockedLabel, m_completedLabel;
    Inject<JourneyManager> m_journey;
};

}  // namespace game::journey
