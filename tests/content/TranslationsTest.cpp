// Every language has every text, with the placeholders and the markup of the English one.
#include <regex>

#include "Support.h"
#include "engine/scene/Content.h"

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

std::multiset<std::string> MarksIn(const std::string& text) {
    static const std::regex MARK(R"(\{[^{}]*\}|<[^<>]*>)");
    return {std::sregex_token_iterator(text.begin(), text.end(), MARK), std::sregex_token_iterator()};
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
        }
        for (auto& [key, text] : texts) ADD_FAILURE() << name << " has the text " << key << ", but English has not.";
    }
}

}  // namespace
}  // namespace game
