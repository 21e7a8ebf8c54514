// MechanicTutorialData: the explanations of the level elements, one for each topic.
// The build makes the asset from the *.tutorial.json files beside the elements; see content/README.md.
#pragma once
#include "engine/scene/Assets.h"
#include "engine/scene/Entity.h"
#include "foundation/records/enums/TutorialTopics.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::hud {

struct MechanicTutorial {
    records::TutorialTypeCore m_typeCore = records::TutorialTypeCore::CombineRusk;
    std::string atlasName;  // Empty when the pictures are sprites of the game's own art.
    std::string tutorialSpriteName, tutorialSpriteName2, tutorialSpriteName3;  // The third is optional.
    bool isHandVisible = false;
    Vec2 handOffset, handScale{1, 1}, handRotation;  // The rotation is in degrees about the x and y axes.
    ui::LocalizationKey nameKey, descriptionKey;
    std::string mechanicSpriteName;
    Ref<Entity> mechanicObject;  // This template is shown when there is no sprite name.
    float mechanicObjectScale = 1;
    std::vector<std::string> guids;  // Objects of these templates are highlighted on the board.

    void Describe(Fields& f);
};

class MechanicTutorialData : public ConfigAsset {
public:
    static constexpr float SliderWaitTime = 3, ObjectHighlightWaitTime = 2.5f;  // Seconds.

    void Describe(Fields& f) override { f("m_tutorials", m_tutorials); }

    const std::vector<MechanicTutorial>& Tutorials() const { return m_tutorials; }

    const MechanicTutorial* GetTutorial(records::TutorialTypeCore typeCore) const;  // Null when there is none.

private:
    std::vector<MechanicTutorial> m_tutorials;
};

}  // namespace game::hud
