#include "framework/ui/localisation/LocalizedRichText.h"

#include "engine/core/Game.h"

namespace game::ui {

using data::AnyValue;

static std::string TextOf(const AnyValue& value) { return value ? value.Text() : ""; }

static std::string Fill(const std::string& key, const Localizer::Arguments& arguments) {
    try {
        return Localizer::Localize(key, arguments);
    } catch (const Error&) { return key; }  // The value has no text.
}

static void AddTo(Localizer::Arguments& all, const std::vector<LocalizedRichText::Argument>& authored) {
    for (auto& [name, value] : authored)
        if (!all.Contains(name)) all[name] = value;
}

void LocalizedRichText::Describe(Fields& f) {
    RichText::Describe(f);
    f("m_key", m_key)("m_arguments", m_arguments);
}

void LocalizedRichText::OnAwake() {
    Localize();
    RichText::OnAwake();
    Localizer::Instance()->OnLocalizationChanged().Add(this, &LocalizedRichText::Localize);
}

void LocalizedRichText::OnDestroyed() {
    if (Localizer::HasInstance())
        Localizer::Instance()->OnLocalizationChanged().Remove(this, &LocalizedRichText::Localize);
    RichText::OnDestroyed();
}

void LocalizedRichText::SetText(const std::string& key) {
    if (key != m_key) SetKey(key);
}

void LocalizedRichText::SetKey(const std::string& key) {
    m_key = key;
    Localize();
}

void LocalizedRichText::Localize() { RichText::SetText(m_key.empty() ? "" : Fill(m_key, GetArguments())); }

void LocalizedRichText::SetSingleArgument(const std::string& name, const AnyValue& value) {
    auto authored = std::ranges::find(m_arguments, name, &Argument::name);
    if (authored != m_arguments.end())
        authored->value = TextOf(value);
    else
        m_dynamicArguments[name] = value;
}

void LocalizedRichText::SetArgument(const std::string& name, const AnyValue& value) {
    SetSingleArgument(name, value);
    Localize();
}

void LocalizedRichText::SetArguments(const Localizer::Arguments& arguments) {
    for (auto& [name, value] : arguments) SetSingleArgument(name, value);
    Localize();
}

Localizer::Arguments LocalizedRichText::GetArguments() const {
    auto all = m_dynamicArguments;
    AddTo(all, m_arguments);
    return all;
}

COMPONENT(LocalizedRichText);

// --- without markup

void LocalizedText::Describe(Fields& f) {
    RichText::Describe(f);
    f("m_Arguments", m_arguments)("m_key", m_key);
}

void LocalizedText::OnAwake() {
    SetMarkup(false);
    Localize();
    RichText::OnAwake();
    Localizer::Instance()->OnLocalizationChanged().Add(this, &LocalizedText::OnLanguageChanged);
}

void LocalizedText::OnDestroyed() {
    if (Localizer::HasInstance())
        Localizer::Instance()->OnLocalizationChanged().Remove(this, &LocalizedText::OnLanguageChanged);
    RichText::OnDestroyed();
}

void LocalizedText::SetText(const std::string& key) {
    if (std::exchange(m_key, key) != key) Localize();
}

void LocalizedText::Localize() {
    if (!m_key) m_key = Text();
    RichText::SetText(m_key->empty() ? "" : Fill(*m_key, GetArguments()));
}

void LocalizedText::SetArgument(const std::string& name, const AnyValue& value) {
    auto authored = std::ranges::find(m_arguments, name, &Argument::name);
    if (authored == m_arguments.end()) return LogError("LocalizedText: Invalid argument name: " + name);
    authored->value = TextOf(value);
}

Localizer::Arguments LocalizedText::GetArguments() const {
    Localizer::Arguments all;
    AddTo(all, m_arguments);
    return all;
}

void LocalizedText::Localize(const Ref<Entity>& target, bool recursively) {
    if (!target) return;
    if (recursively)
        for (auto& text : target->FindAllInChildren<LocalizedText>(Include::Inactive)) text->Localize();
    else if (auto text = target->Find<LocalizedText>())
        text->Localize();
}

COMPONENT(LocalizedText);

void LocalizedLabelTag::SetContent(const AnyValue& value) {
    if (auto rich = Find<LocalizedRichText>())
        rich->SetText(TextOf(value));
    else if (auto plain = Find<LocalizedText>())
        plain->SetText(TextOf(value));
}

COMPONENT(LocalizedLabelTag);

}  // namespace game::ui
