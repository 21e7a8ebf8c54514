// Which templates count as the same element: for goals, for what may spawn, and for what is found in the level.
#pragma once
#include "engine/scene/Assets.h"

namespace game::level {
class TevikLevel;
}

namespace game::rules {

class LevelElementEqualityMapping : public ConfigAsset {
public:
    struct ObjectGuidPair {
        Ref<Entity> SceneObject;  // The template.
        std::string Guid;

        void Describe(Fields& f) { f("sceneObject", SceneObject)("guid", Guid); }
    };

    struct CombinedObjects {  // The first one represents all.
        std::vector<ObjectGuidPair> Objects;

        void Describe(Fields& f) { f("Objects", Objects); }
    };

    void Describe(Fields& f) override;

    const CombinedObjects* GetEqualsList(const std::string& objectGuid) const;  // Returns null if it is like no other.
    bool CountsAsSameObject(const std::string& wantedObjectGuid, const std::string& otherObjectGuid) const;
    // Returns the others, or itself if it is alone.
    std::vector<std::string> GetEqualObjectGuids(const std::string& objectGuid) const;
    std::string GetEqualObjectsListFirst(const std::string& objectGuid) const;  // It is counted under this key.
    std::string GetEqualSpawnableGuid(const std::string& objectGuid) const;     // It is empty if none can be spawned.
    bool CountsAsMatchable(const std::string& objectGuid) const;
    bool ContainsSpawnInfoComponent(const std::string& objectGuid) const;

    // Of the level, else of any level in the scene; once found it is kept.
    static Ref<LevelElementEqualityMapping> GetElementEqualityMappingAsset(const Ref<level::TevikLevel>& level);

private:
    std::vector<CombinedObjects> m_countAsSame;
    std::vector<ObjectGuidPair> m_countAsMatchables, m_containsSpawnInfo;
    mutable std::unordered_map<std::string, int> m_equalsCache;  // The values are places in m_countAsSame, or -1.
};

// Without a mapping, each template is an element of its own. An empty guid is no element.
bool IsSameElement(const LevelElementEqualityMapping* mapping, const std::string& wantedGuid,
                   const std::string& otherGuid);

}  // namespace game::rules
