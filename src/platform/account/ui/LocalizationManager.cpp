#include "platform/account/ui/LocalizationManager.h"

#include "engine/scene/Content.h"
#include "engine/text/Markup.h"
#include "engine/text/RichText.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"

namespace game::account {

static constexpr const char* ENGLISH = "en";

static std::string FileOf(const std::string& locale) {
    for (auto& id : ui::Localizer::Instance()->Locales())
        if (id.starts_with(locale + "-")) return id;
    if (locale == "zh-Hans") return "zh-CN";
    return locale == "zh-Hant" ? "zh-TW" : "";
}

void LocalizedElement::Describe(Fields& f) {
    STORED(name, gridlyKey, textField, concatStringKey, isHyperLink, hyperLinkId);
}

LocalizationManager::LocalizationManager(std::string locale)
    : m_currentLocale(locale.empty() ? ENGLISH : std::move(locale)) {
    if (m_currentLocale != ENGLISH) {
        if (LoadLocaleFile(m_currentLocale)) return;
        LogWarning("Falling back to English localization as '" + std::exchange(m_currentLocale, ENGLISH) +
                   "' localization file was not found or failed to deserialize.");
    }
    if (!LoadLocaleFile(ENGLISH)) LogError("Failed to load English localization file.");
}

bool LocalizationManager::LoadLocaleFile(const std::string& locale) {
    try {
        auto file = Json::Parse(Content::Read("texts/" + FileOf(locale) + ".json").value_or("{}"));
        auto& group = file["strings"]["ACCOUNT"];
        for (auto& [id, text] : group.Members()) m_translations.Add(id, std::string(text.AsText()));
        return static_cast<bool>(group);
    } catch (const JsonError&) { return false; }
}

std::string LocalizationManager::GetLocalizedString(const std::string& key) const {
    if (auto* text = m_translations.Find(key)) return *text;
    LogWarning("Missing translation for key: " + key);
    return key;
}

std::string LocalizationManager::Format(std::string text, const std::string& argument) {
    constexpr std::string_view PLACE = "{0}";
    if (auto at = text.find(PLACE); at != text.npos) text.replace(at, PLACE.size(), MarkedText::Escape(argument));
    return text;
}

}  // namespace game::account
