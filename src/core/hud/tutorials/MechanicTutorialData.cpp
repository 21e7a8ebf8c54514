#include "core/hud/tutorials/MechanicTutorialData.h"

#include "engine/core/Game.h"

namespace game::hud {

void MechanicTutorial::Describe(Fields& f) {
    f.Former("type", m_typeCore)("m_typeCore", m_typeCore)("atlasName", atlasName)("tutorialSpriteName",
                                                                                   tutorialSpriteName);
    f("tutorialSpriteName2", tutorialSpriteName2)("tutorialSpriteName3", tutorialSpriteName3);
    f("isHandVisible", isHandVisible)("handOffset", handOffset)("handScale", handScale)("handRotation", handRotation);
    f("nameKey", nameKey)("descriptionKey", descriptionKey)("mechanicSpriteName", mechanicSpriteName);
    f("mechanicObject", mechanicObject)("mechanicObjectScale", mechanicObjectScale)("guids", guids);
}

const MechanicTutorial* MechanicTutorialData::GetTutorial(records::TutorialTypeCore typeCore) const {
    auto found = std::ranges::find(m_tutorials, typeCore, &MechanicTutorial::m_typeCore);
    return found == m_tutorials.end() ? nullptr : &*found;
}

CONFIG_ASSET(MechanicTutorialData);

}  // namespace game::hud
