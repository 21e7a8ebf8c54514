// The popups that the settings popup leads to: the languages and the credits.
#pragma once
#include "engine/Forward.h"
#include "framework/ui/popups/Popup.h"

namespace game::settings {

class LanguagePopup : public ui::Popup {  // It takes the place of the settings popup while it is open.
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnStart() override;
    void Close() override;

private:
    Ref<Entity> m_container;  // Each of its buttons is named after a locale.
    Ref<Sprite> m_selected;
};

class CreditsPopup : public ui::Popup {  // Two copies of the text follow each other upwards without end.
public:
    void Describe(Fields& f) override;
    void Init(const Ref<ui::PopupHost>& host, const Content& content) override;
    void OnUpdate() override;

    void ToggleSpeed() { m_isFast = !m_isFast; }

private:
    float TotalHeight() const;

    Ref<Entity> m_creditsScroller, m_creditsObject, m_otherCredits;
    Ref<RichText> m_creditLabel;
    std::string m_creditSource;              // The name of a text file in the content.
    float m_speed = 100, m_fastSpeed = 500;  // Design pixels per second.
    bool m_isFast = false;
};

}  // namespace game::settings
