// LocalizedRichText: a label that holds the key of its text, and shows it anew when the player changes the language.
//   { "name": "Title", "use": "ui/kit/Title", "LocalizedRichText": { "m_key": "HUD/moves" } }
//   m_text->SetKey("HUD/level");      m_text->SetArgument("level", 12);
#pragma once
#include "engine/text/RichText.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/UIView.h"

namespace game::ui {

class LocalizedRichText : public RichText {
public:
    struct Argument {
        std::string name, value;

        void Describe(Fields& f) { f("name", name)("value", value); }
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    const std::string& LocalizationKey() const { return m_key; }

    void SetText(const std::string& key);  // Like SetKey, but only for a new key. "" shows no text.
    void SetKey(const std::string& key);
    void SetArgument(const std::string& name, const data::AnyValue& value);
    void SetArguments(const Localizer::Arguments& arguments);
    Localizer::Arguments GetArguments() const;

    Localizer::LocaleParameters GetLocalization() const { return Localizer::GetLocalization(m_key); }

    void Localize();

private:
    void SetSingleArgument(const std::string& name, const data::AnyValue& value);
    std::string m_key;
    std::vector<Argument> m_arguments;        // They are authored. A name is here or below, never in both.
    Localizer::Arguments m_dynamicArguments;  // They come from code.
};

class LocalizedText : public RichText {  // It has no markup, and its authored text is the key.
public:
    using Argument = LocalizedRichText::Argument;
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    void SetText(const std::string& key);
    void SetArgument(const std::string& name, const data::AnyValue& value);  // The next Localize shows it.
    Localizer::Arguments GetArguments() const;

    Localizer::LocaleParameters GetLocalization() const { return Localizer::GetLocalization(m_key.value_or(Text())); }

    void Localize();
    static void Localize(const Ref<Entity>& target, bool recursively);

private:
    void OnLanguageChanged() { Localize(); }

    std::optional<std::string> m_key;  // Until the first translation, the authored text is the key.
    std::vector<Argument> m_arguments;
};

class LocalizedLabelTag : public ContentTag {  // It takes a key for either of them.
public:
    void SetContent(const AnyValue& value) override;
};

}  // namespace game::ui
