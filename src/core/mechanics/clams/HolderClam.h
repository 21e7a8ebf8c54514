// HolderClam is a clam that shows what it holds, and releases it when it is destroyed or cleaned up.
#pragma once
#include "core/mechanics/HeldObject.h"
#include "core/mechanics/clams/BrambleBird.h"

namespace game::mechanics {

class HolderClam : public BrambleBird {
public:
    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void DestroySelf() override;
    void CleanUp() override;

protected:
    std::string SkinFamily() const override { return "Holder"; }

    void Open() override;
    void HealthUp() override;

private:
    void ShowSpawnPreview(const Ref<level::TevikLevel>& level);
    void OpenTop(bool open);

    HeldObject m_held;
    Ref<SpriteRenderer> m_iconRenderer, m_iconChainRenderer;
    float m_containerScale = 0;  // This is the size of the icon in world units.
    Ref<Entity> m_openTopMask, m_closedTopMask, m_bottomMask;
};

}  // namespace game::mechanics
