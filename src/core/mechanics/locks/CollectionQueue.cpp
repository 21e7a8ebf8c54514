/*
 * Decides whether a collected item counts now, waits for the camera or is lost, and hands waiting
 * items back in the order in which the camera gets to them. Place adds to the queue and Release,
 * called once a frame, sorts it or takes one item out. A level without waypoints fits one screen,
 * so nothing is queued there.
 */
#include "core/mechanics/locks/CollectionQueue.h"

#include "core/objects/presentation/LevelCamera.h"
#include "engine/core/Game.h"

namespace game::mechanics {

void CollectionQueue::SetCamera(const Ref<objects::LevelCamera>& camera) {
    m_camera = camera;
    m_cameraGoesUp = camera->DoWaypointsGoUp();
    m_singleScreen = camera->Waypoints().empty();
}

CollectionQueue::Placement CollectionQueue::Place(const Ref<Entity>& source, int colorIndex, float collectorHeight,
                                                  float distanceLimit) {
    if (m_singleScreen) return Placement::InView;
    auto [low, high] = m_camera->GetTargetPosRange();
    if (low < collectorHeight && collectorHeight < high) return Placement::InView;

    float reference = m_camera->Owner()->Position().y + (m_cameraGoesUp ? m_leeway : -m_leeway);
    if (!source || std::abs(reference - collectorHeight) > distanceLimit) return Placement::Dropped;
    auto elsewhere = source->Find<objects::ICollectedElsewhere>();
    Vec2 position = elsewhere ? elsewhere->CollectedAt() : source->Position();
    // The farther of item and collector counts. With a rising camera, an item at 5 and a collector
    // at 8 give 8, so the item waits until the top of the range has passed 8.
    float depth = m_cameraGoesUp ? std::max(position.y, collectorHeight) : std::min(position.y, collectorHeight);
    m_collectionQueue.push_back({depth, position, colorIndex});
    return Placement::Queued;
}

std::optional<objects::QueueItem> CollectionQueue::Release() {
    if (m_collectionQueue.empty()) return {};
    std::optional<objects::QueueItem> released;
    // A count that differs from the last one means that items were added, so this call sorts and
    // releases nothing. A single item needs no sorting.
    if (Count() == 1 || Count() == m_sortedCollectionQueueCount) {
        auto [low, high] = m_camera->GetTargetPosRange();
        float depth = m_collectionQueue.front().TriggerDepth;
        if (m_cameraGoesUp ? depth >= high : depth <= low) return {};
        released = m_collectionQueue.front();
        m_collectionQueue.erase(m_collectionQueue.begin());
    } else {
        // The nearest depth comes first in the camera's direction, and equal depths keep their
        // order of arrival.
        std::ranges::stable_sort(m_collectionQueue, {},
                                 [&](auto& item) { return m_cameraGoesUp ? item.TriggerDepth : -item.TriggerDepth; });
    }
    m_sortedCollectionQueueCount = Count();
    return released;
}

}  // namespace game::mechanics
