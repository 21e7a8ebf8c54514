// CollectionQueue holds the items of a lock or a dispenser that wait for the camera to reach it.
#pragma once
#include <optional>
#include <vector>

#include "core/objects/GoalElement.h"

namespace game::objects {
class LevelCamera;
}

namespace game::mechanics {

class CollectionQueue {
public:
    enum class Placement { InView, Queued, Dropped };

    void SetCamera(const Ref<objects::LevelCamera>& camera);

    // The queue measures distances from a point that is this far ahead of the camera.
    void SetLeeway(float leeway) { m_leeway = leeway; }

    // Decides what becomes of an item for a collector at the given height, and queues it if need be.
    Placement Place(const Ref<Entity>& source, int colorIndex, float collectorHeight, float distanceLimit);

    // Call this once a frame. It returns the first item that the camera has reached. New items delay it by a frame.
    std::optional<objects::QueueItem> Release();

    int Count() const { return static_cast<int>(m_collectionQueue.size()); }

private:
    Ref<objects::LevelCamera> m_camera;
    std::vector<objects::QueueItem> m_collectionQueue;
    int m_sortedCollectionQueueCount = 0;
    bool m_cameraGoesUp = false, m_singleScreen = true;
    float m_leeway = 2;
};

}  // namespace game::mechanics
