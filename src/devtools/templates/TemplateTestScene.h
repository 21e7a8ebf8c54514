// TemplateTestScene: the root of a developer scene whose children are previews of level templates.
#pragma once
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::level {
class TemplateManager;
}

namespace game::templates {

class TemplateTestScene : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    // Returns the first direct child of this name, or null.
    Ref<Entity> GetChildTransform(const std::string& name) const;

    Ref<level::TemplateManager> Manager;
    Ref<Camera> PreviewCamera;
    bool FollowSelectedObject = true;
};

}  // namespace game::templates
