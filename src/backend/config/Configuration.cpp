// Serves the game's configuration assets, with an operator's changes, as one signed document.
#include <fmt/format.h>

#include <chrono>

#include "backend/core/Shipped.h"
#include "backend/store/Store.h"
#include "foundation/records/AppConfig.h"

namespace game::backend {

// The skin that a game parameter names on the caller's date, or "". The dates are written as "12-15".
static std::string SeasonalSkin(Call& call, const char* parameter) {
    std::chrono::year_month_day date{std::chrono::floor<std::chrono::days>(
        std::chrono::sys_time<std::chrono::milliseconds>(std::chrono::milliseconds(call.now)))};
    auto today = fmt::format("{:02}-{:02}", unsigned(date.month()), unsigned(date.day()));
    for (auto& season : call.shipped.File("backend/Seasons")[parameter].Items()) {
        auto from = TextIn(season, "from"), until = TextIn(season, "until");
        bool hasBegun = today >= from, isBeforeEnd = today <= until;
        // A season may last beyond the turn of the year.
        if (from <= until ? hasBegun && isBeforeEnd : hasBegun || isBeforeEnd) return TextIn(season, "skin");
    }
    return "";
}

// Only the running server knows where its chat is. An address in the configuration wins.
static Json SectionOf(Call& call, const std::string& asset) {
    Json section = call.Config(asset);
    if (asset == "GameParameters" && section["teamChatServerUrl"].AsText().empty() && !call.socketUrl.empty())
        section.Set("teamChatServerUrl", std::string(call.socketUrl) + "/chat");
    for (auto skin : {"SeasonalSkinActive", "SeasonalCoreSkinActive"})
        if (asset == "GameParameters" && section[skin].AsText().empty()) section.Set(skin, SeasonalSkin(call, skin));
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
    NoteShownShop(call, signature);
    // No country's law applies here, so the act's notice exists only where the configuration forces the act.
    if (call.Config("GameParameters")["ServicesPaymentActForced"].AsBool())
        answer.Set("paymentActNotice", call.shipped.File("backend/Store")["paymentActNotice"]);
    return answer;
}

BACKEND_PATH(Post, "configuration", FetchConfiguration);

}  // namespace game::backend
