/*
 * Each frame the plane is fitted to the camera's view, and its material gets the viewport
 * positions and the count of the tracked objects. UpdatePool cuts the list to m_maxBlobsCount,
 * which keeps the writes in OnFrame inside the array.
 */
#include "core/objects/presentation/NightmareCloud.h"

#include "engine/core/Game.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/SpriteRenderer.h"

namespace game::objects {

void NightmareCloud::Describe(Fields& f) { f("m_material", m_material)("m_maxBlobsCount", m_maxBlobsCount); }

void NightmareCloud::OnAwake() {
    m_camera = Find<Camera>();
    // A negative count would become huge when cast to std::size_t.
    m_maxBlobsCount = std::max(0, m_maxBlobsCount);
    m_fullscreenPlane = Entity::Make("Plane", Owner())->Add<SpriteRenderer>();
    m_fullscreenPlane->SetMaterial(m_material);
}

void NightmareCloud::UpdatePool(std::vector<Ref<Entity>> blobs) {
    m_blobs = std::move(blobs);
    m_blobs.resize(std::min(m_blobs.size(), static_cast<std::size_t>(m_maxBlobsCount)));
}

void NightmareCloud::OnFrame() {
    constexpr std::size_t NUMBERS_PER_BLOB = 4;
    if (!m_camera) return;
    m_fullscreenPlane->SetSize(m_camera->ViewSize());
    auto& values = m_fullscreenPlane->Overrides();
    auto& positions = values.vectors["_BlobPositions"];
    // Zeroes the full length every time, so no position of a dropped object stays behind: 100
    // blobs make 400 numbers.
    positions.assign(static_cast<std::size_t>(m_maxBlobsCount) * NUMBERS_PER_BLOB, 0);
    for (std::size_t i = 0; i < m_blobs.size(); ++i) {
        // A null entry gets a default position in its slot and still counts below.
        Vec2 view = m_blobs[i] ? m_camera->ToViewport(m_blobs[i]->Position()) : Vec2();
        positions[i * NUMBERS_PER_BLOB] = view.x;
        positions[i * NUMBERS_PER_BLOB + 1] = view.y;
    }
    values.floats["_BlobCount"] = static_cast<float>(m_blobs.size());
}

COMPONENT(NightmareCloud);

}  // namespace game::objects
