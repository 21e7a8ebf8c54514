/*
 * Shows a banner whose sprite and texts come from the entry of m_tutorials that matches an id; the
 * banner stays hidden from OnAwake until Setup fills and activates it.
 */
#include "core/hud/widgets/TutorialBanner.h"

#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::hud {

void TutorialBanner::Tutorial::Describe(Fields& f) {
    f("id", id)("sprite", sprite)("titleKey", titleKey)("descriptionKey", descriptionKey);
}

void TutorialBanner::Describe(Fields& f) {
    f("m_image", m_image)("m_title", m_title)("m_description", m_description)("m_tutorials", m_tutorials);
}

void TutorialBanner::OnAwake() {
    SceneBehaviour::OnAwake();
    Owner()->SetActive(false);
}

void TutorialBanner::Setup(const std::string& tutorialID) {
    for (auto& tutorial : m_tutorials) {
        // The loop runs on after a match, so with duplicate ids the last entry wins.
        if (tutorial.id != tutorialID) continue;
        m_image->SetSprite(tutorial.sprite);
        m_title->SetText(tutorial.titleKey);
        m_description->SetText(tutorial.descriptionKey);
    }
    Owner()->SetActive(true);
}

COMPONENT(TutorialBanner);

}  // namespace game::hud
