#include "meta/settings/SettingsPages.h"

#include "engine/core/Game.h"
#include "engine/scene/Content.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IHomePopups.h"

namespace game::settings {

using contracts::ISettingsPopup;
using ui::PopupHost;

// --- Languages

static const std::map<std::string, std::string> LocaleToLanguage = {
    {"en-EN", "English"},         {"fr-FR", "Français"},   {"de-DE", "Deutsch"},          {"it-IT", "Italiano"},
    {"es-ES", "Español"},         {"ru-RU", "Русский"},    {"pt-BR", "Português"},        {"tr-TR", "Türkçe"},
    {"ja-JP", "日本語"},          {"pl-PL", "Polski"},     {"ko-KR", "한국어"},           {"zh-CN", "简体中文"},
    {"zh-TW", "繁體中文 (台灣)"}, {"nl-NL", "Nederlands"}, {"id-ID", "Bahasa Indonesia"},
};

void LanguagePopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_container, m_selected);
}

void LanguagePopup::OnEnabled() {
    Popup::OnEnabled();
    PopupHost::CloseIfVisible<ISettingsPopup>();
}

void LanguagePopup::OnStart() {
    for (auto& button : m_container->FindAllInChildren<Button>(Include::Inactive)) {
        auto object = button->Owner();
        auto label = object->FindInChildren<RichText>(Include::Inactive);
        std::string locale = object->Name();
        if (LocaleToLanguage.contains(locale)) label->SetText(LocaleToLanguage.at(locale));
        if (locale == ui::Localizer::Instance()->CurrentLocale()) {
            object->Find<Image>()->SetSprite(m_selected);
            continue;
        }
        button->OnClick().Add([this, locale, language = label->Text()] {
            ui::Localizer::Instance()->SetLocale(locale, language);
            Close();
        });
    }
}

void LanguagePopup::Close() {
    if (IsDissappearing() || IsClosed()) return;
    Popup::Close();
    PopupHost::Show<ISettingsPopup>();
}

// --- Credits

void CreditsPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_creditsScroller, m_creditsObject, m_speed, m_fastSpeed, m_creditLabel, m_creditSource);
    f.Operation("ToggleSpeed", this, &CreditsPopup::ToggleSpeed);
}

void CreditsPopup::Init(const Ref<PopupHost>& host, const Content& content) {
    Popup::Init(host, content);
    if (auto text = game::Content::Read(m_creditSource); text && m_creditLabel) m_creditLabel->SetText(*text);
    m_otherCredits = Instantiate(m_creditsObject, m_creditsScroller);
    m_otherCredits->Rect().SetAnchoredPosition(m_creditsObject->Rect().AnchoredPosition() - Vec2(0, TotalHeight()));
    RegisterUpdate();
}

float CreditsPopup::TotalHeight() const {
    constexpr float GAP = 960;
    return m_creditLabel->PreferredSize().y + GAP;
}

void CreditsPopup::OnUpdate() {
    float total = TotalHeight();
    for (auto& copy : {m_creditsObject, m_otherCredits}) {
        Vec2 at = copy->Rect().AnchoredPosition();
        at.y += (m_isFast ? m_fastSpeed : m_speed) * Time::Delta();
        if (at.y > total) at.y -= 2 * total;
        copy->Rect().SetAnchoredPosition(at);
    }
}

COMPONENT(LanguagePopup);
COMPONENT(CreditsPopup);

}  // namespace game::settings
