/*
 * A preview icon and a set of masks are added to the clam. The masks follow the shell, since Open
 * and HealthUp are overridden to switch them after the base class has played its animation. The
 * content is released on both ways out, DestroySelf and CleanUp.
 */
#include "core/mechanics/clams/HolderClam.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/SpawnInfo.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"

namespace game::mechanics {

void HolderClam::Describe(Fields& f) {
    BrambleBird::Describe(f);
    m_held.Describe(f);
    f("m_iconRenderer", m_iconRenderer)("m_iconChainRenderer", m_iconChainRenderer)("m_containerScale",
                                                                                    m_containerScale);
    f("m_openTopMask", m_openTopMask)("m_closedTopMask", m_closedTopMask)("m_bottomMask", m_bottomMask);
}

void HolderClam::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    BrambleBird::LevelDataLoaded(level);
    m_held.Load(Find<objects::SpawnInfo>());
    ShowSpawnPreview(level);
    // The base class has just shown the shell closed, so the masks are set to match.
    OpenTop(false);
}

void HolderClam::ShowSpawnPreview(const Ref<level::TevikLevel>& level) {
    auto [sprite, chained] = m_held.FindPreview(level);
    // With no sprite to show, both renderers are hidden. This also clears the icon that an earlier
    // load may have left.
    m_iconRenderer->Owner()->SetActive(static_cast<bool>(sprite));
    // The chain icon needs a sprite beneath it, so the chained flag alone does not show it.
    m_iconChainRenderer->Owner()->SetActive(sprite && chained);
    if (!sprite) return;
    m_iconRenderer->SetSprite(sprite);
    for (auto& renderer : {m_iconRenderer, m_iconChainRenderer})
        renderer->SetSize({m_containerScale, m_containerScale});
}

// Exactly one of the two top masks is active at a time, while the bottom one stays on in both
// positions.
void HolderClam::OpenTop(bool open) {
    m_openTopMask->SetActive(open);
    m_closedTopMask->SetActive(!open);
    m_bottomMask->SetActive(true);
}

void HolderClam::Open() {
    BrambleBird::Open();
    OpenTop(true);
}

void HolderClam::HealthUp() {
    BrambleBird::HealthUp();
    OpenTop(false);
}

void HolderClam::DestroySelf() {
    // The content is released first, while the clam still has its level and position to give.
    m_held.Release(Level(), Owner()->Position());
    BrambleBird::DestroySelf();
}

void HolderClam::CleanUp() {
    m_held.Release(Level(), Owner()->Position());
    BrambleBird::CleanUp();
}

COMPONENT(HolderClam);

}  // namespace game::mechanics
