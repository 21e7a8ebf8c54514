// The texts of the account's windows, in the locale that the caller asks for. They are the group "ACCOUNT" of the
// game's text files.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Fields.h"
#include "engine/core/OrderedMap.h"

namespace game::account {

// Ties a label of a screen to its text.
struct LocalizedElement {
    std::string name;  // A view finds the elements that show a date by their names.
    std::string gridlyKey;
    Ref<RichText> textField;
    std::string concatStringKey;  // It names the text of the link, or else a text that follows after a blank.
    bool isHyperLink = false;
    std::string hyperLinkId;

    void Describe(Fields& f);
};

class LocalizationManager : public Object {
public:
    explicit LocalizationManager(std::string locale);  // The locale is a code such as "en" or "zh-Hans".

    std::string GetLocalizedString(const std::string& key) const;  // An unknown key is returned as it is.

    const std::string& GetCurrentLocale() const { return m_currentLocale; }

    static std::string Format(std::string text, const std::string& argument);  // Fills in "{0}", without markup.

private:
    bool LoadLocaleFile(const std::string& locale);

    OrderedMap<std::string, std::string> m_translations;
    std::string m_currentLocale;
};

}  // namespace game::account
