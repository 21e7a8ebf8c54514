#include "devtools/templates/TemplateTestScene.h"

#include "core/level/root/TemplateManager.h"
#include "engine/render/Camera.h"

namespace game::templates {

void TemplateTestScene::Describe(Fields& f) {
    f("Manager", Manager)("PreviewCamera", PreviewCamera)("FollowSelectedObject", FollowSelectedObject);
}

Ref<Entity> TemplateTestScene::GetChildTransform(const std::string& name) const { return OwnerPtr()->FindChild(name); }

COMPONENT(TemplateTestScene);

}  // namespace game::templates
