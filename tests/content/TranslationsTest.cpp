// Every language has every text, with the placeholders and the markup of the English one.
#include <regex>

#include "Support.h"
#include "engine/scene/Content.h"
#include "engine/text/Wording.h"

namespace game {
namespace {

using Texts = std::map<std::string, std::string>;

void Collect(const Json& group, const std::string& prefix, Texts& texts) {
    for (auto& [name, value] : group.Members())
        if (value.GetKind() == Json::Object)
            Collect(value, prefix + name + "/", texts);
        else
            texts[prefix + name] = value.AsText();
}

Texts TextsOf(const std::string& language) {
    Texts texts;
    Collect(Json::Parse(Content::Read("texts/" + language + ".json").value_or("{}"))["strings"], "", texts);
    return texts;
}

// Returns the tags, and each placeholder once: "{n} {n|move|moves}" needs no second one in a language without plurals.
std::multiset<std::string> MarksIn(const std::string& text) {
    static const std::regex TAG("<[^<>]*>"), NAME(R"(\{([^{}|]*))");
    std::multiset<std::string> marks{std::sregex_token_iterator(text.begin(), text.end(), TAG), {}};
    std::set<std::string> names{std::sregex_token_iterator(text.begin(), text.end(), NAME, 1), {}};
    marks.insert(names.begin(), names.end());
    return marks;
}

// Returns how many forms a word has after the whole numbers of a language.
std::size_t CountForms(const std::string& language) {
    std::set<std::string_view> forms;
    for (int i = 0; i < 200; ++i) forms.insert(PluralForm(std::to_string(i), {"one", "few", "many"}, language));
    return forms.size();
}

class TranslationsTest : public GameTest {};

TEST_F(TranslationsTest, EveryLanguageHasEveryTextWithTheSamePlaceholders) {
    auto english = TextsOf("en-EN");
    auto languages = Json::Parse(Content::Read("settings/Localizer.json").value())["m_localizations"];
    ASSERT_FALSE(english.empty() || languages.Items().empty());
    for (auto& language : languages.Items()) {
        std::string name(language["localizationFileName"].AsText());
        auto texts = TextsOf(name);
        for (auto& [key, original] : english) {
            auto text = texts.extract(key);
            if (!text || text.mapped().empty() != original.empty())
                ADD_FAILURE() << name << " lacks the text " << key << ".";
            else
                EXPECT_EQ(MarksIn(text.mapped()), MarksIn(original)) << name << ", " << key;
            if (!text) continue;
            static const std::regex PLURAL(R"(\{[^{}|]*\|([^{}]*)\})");
            for (std::sregex_token_iterator it(text.mapped().begin(), text.mapped().end(), PLURAL, 1), end; it != end;
                 ++it)
                EXPECT_EQ(Split(it->str(), '|').size(), CountForms(name)) << name << ", " << key << ": " << *it;
        }
        for (auto& [key, text] : texts) ADD_FAILURE() << name << " has the text " << key << ", but English has not.";
    }
}

}  // namespace
}  // namespace game
