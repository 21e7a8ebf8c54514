/*
 * Checks how links and passthrough texts turn into criteria with the prefix "deeplink_". A link
 * first goes through ResolveDeeplinkRedirect, which unpacks a link inside it, and then through
 * ParseDeeplink. Text writes the result as one line, so that a case is a pair of strings.
 */
#include "platform/links/DeeplinkManager.h"

#include "Support.h"

namespace game::links {
namespace {

std::string Text(const contracts::Parameters& criteria) {
    std::string text;
    for (auto& [key, value] : criteria) text += key + "=" + value + ";";
    return text;
}

TEST(DeeplinkManagerTest, ALinksParametersBecomeCriteria) {
    const std::string longKey(40, 'k'), longValue(200, 'v');
    // Outer spaces and empty values vanish, and a repeated key joins its values with a comma. A
    // foreign scheme, or the right one in capitals, gives nothing. The link inside _dl is unpacked
    // and its neighbour b is kept. A byte that is not UTF-8 becomes U+FFFD. Keys are cut to 32
    // characters, not counting the prefix, and values to 128.
    const std::pair<std::string, std::string> CASES[] = {
        {" corvaneplimvale://open?campaign=spring&x= ", "deeplink_campaign=spring;"},
        {"corvaneplimvale://a=1&a=2", "deeplink_a=1,2;"},
        {"CORVANEPLIMVALE://open?a=1", ""},
        {"https://example.com/?a=1", ""},
        {"corvaneplimvale://r?_dl=corvaneplimvale%3A%2F%2Fopen%3Fa%3D1&b=x%26y", "deeplink_a=1;deeplink_b=x&y;"},
        {"corvaneplimvale://?a=%FF", "deeplink_a=\uFFFD;"},
        {"corvaneplimvale://?" + longKey + "=" + longValue,
         "deeplink_" + longKey.substr(0, 32) + "=" + longValue.substr(0, 128) + ";"},
    };
    for (auto& [link, criteria] : CASES)
        EXPECT_EQ(Text(DeeplinkManager::ParseDeeplink(DeeplinkManager::ResolveDeeplinkRedirect(link))), criteria)
            << link;
}

TEST(DeeplinkManagerTest, APassthroughIsAQueryOrOneBareValue) {
    // A text without a key is stored under _passthrough, and the prefix before it makes the double
    // underscore.
    EXPECT_EQ(Text(DeeplinkManager::ParsePassthrough(" promo42 ")), "deeplink__passthrough=promo42;");
    EXPECT_EQ(Text(DeeplinkManager::ParsePassthrough("a=1&b=2")), "deeplink_a=1;deeplink_b=2;");
    EXPECT_EQ(Text(DeeplinkManager::ParsePassthrough("")), "");
}

}  // namespace
}  // namespace game::links
