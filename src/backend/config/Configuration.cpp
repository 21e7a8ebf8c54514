// Serves the game's configuration assets, with an operator's changes, as one signed document.
#include "backend/core/Feature.h"
#include "backend/core/Shipped.h"
#include "foundation/records/AppConfig.h"

namespace game::backend {

// Only the running server knows where its chat is. An address in the configuration wins.
static Json SectionOf(Call& call, const std::string& asset) {
    Json section = call.Config(asset);
    if (asset == "GameParameters" && section["teamChatServerUrl"].AsText().empty() && !call.socketUrl.empty())
        section.Set("teamChatServerUrl", std::string(call.socketUrl) + "/chat");
    return section;
}

static Answer FetchConfiguration(Call& call) {
    auto document = records::BuildAppConfig([&](auto& section) { return SectionOf(call, section.asset); }).Write();
    auto secret = TextIn(call.shipped.File("settings/Build")["production"], "clientSecret");
    auto signature = records::SignAppConfig(document, secret);

    Json answer;
    answer.Set("configuration", TextIn(call.Body(), "signature") == signature ? "" : document);
    answer.Set("signature", signature);
    answer.Set("rules", {}).MakeArray();
    // No country's law applies here, so the act's notice exists only where the configuration forces the act.
    if (call.Config("GameParameters")["ServicesPaymentActForced"].AsBool())
        answer.Set("paymentActNotice", call.shipped.File("backend/Store")["paymentActNotice"]);
    return answer;
}

BACKEND_PATH(Post, "configuration", FetchConfiguration);

}  // namespace game::backend
