// DestroyableGround is a piece of ground that matches wear down. It may hold objects, and a stack of it may cave in.
#pragma once
#include "core/mechanics/HeldObject.h"
#include "core/objects/Destroyable.h"
#include "core/objects/Highlighting.h"

namespace game::mechanics {

class DestroyableGround : public objects::Destroyable,
                          public objects::ICriticalCameraObject,
                          public objects::IHighlightedWithSurroundings {
public:
    enum class Version { Static, Collapsible, Dynamic };

    // The places where one, two or three held objects are shown.
    struct PreviewLayout {
        Ref<Entity> root;
        std::vector<Ref<SpriteRenderer>> previews, chains;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void SaveTo(level::DestroyableData& data) const override;
    void DestroySelf() override;
    void CleanUp() override;
    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) override;

    void OnMatchInNeighbor(const OnMatchInNeighborData&) override { TakeDamage(/*blast=*/false); }

    Ref<Entity> SeparableVisuals() override { return m_visualsRoot; }

    bool CanEnterPortal() override { return false; }

    bool IsCriticalForCamera() override { return true; }

    bool Collapsible() const { return m_version == Version::Collapsible; }

    void OnUnsupported();
    void OnNeighborDestroyed(Vec2 position);

protected:
    void RegisterComponentTypes() override;

private:
    void SetVersion(Version version);
    void NotifyNeighbors();
    void ShowPreview(const Ref<level::TevikLevel>& level);

    HeldObject m_held;
    Ref<Entity> m_visualsRoot, m_spawnObjectContainer;
    std::vector<PreviewLayout> m_previewLayouts;
    bool m_destroyWhenUnsupported = false;
    Version m_version = Version::Static;
    float m_radius = 0;  // For a box this is half its diagonal.
};

}  // namespace game::mechanics
