// TutorialBanner: says what the chosen power-up does.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::hud {

class TutorialBanner : public runtime::SceneBehaviour {
public:
    struct Tutorial {
        std::string id;
        Ref<Sprite> sprite;
        std::string titleKey, descriptionKey;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void Setup(const std::string& tutorialID);  // An unknown one keeps the old content.

private:
    Ref<Image> m_image;
    Ref<ui::LocalizedRichText> m_title, m_description;
    std::vector<Tutorial> m_tutorials;
};

}  // namespace game::hud
