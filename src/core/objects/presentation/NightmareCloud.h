// NightmareCloud covers its camera's view with a cloud material and tells the material where some objects are.
#pragma once
#include <vector>

#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::objects {

class NightmareCloud : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnFrame() override;

    // Tracks these objects instead of the previous ones, as many as there is room for.
    void UpdatePool(std::vector<Ref<Entity>> blobs);

    void ClearPool() { m_blobs.clear(); }

private:
    Ref<Material> m_material;
    int m_maxBlobsCount = 100;
    Ref<Camera> m_camera;
    Ref<SpriteRenderer> m_fullscreenPlane;
    std::vector<Ref<Entity>> m_blobs;
};

}  // namespace game::objects
