#include "platform/osprin/AppConfiguration.h"

#include "engine/core/Game.h"
#include "engine/files/Crypto.h"
#include "engine/files/Encoding.h"
#include "engine/files/Files.h"
#include "foundation/records/AppConfig.h"
#include "platform/osprin/Script.h"
#include "platform/osprin/Session.h"

namespace game::osprin {

static void AskForPaymentActConsent(const Json& notice) {
    if (Consents::GetPaymentServicesActConsent()) return;
    Consents::Section link{"notice-link", std::string(notice["text"].AsText()), "",
                           std::string(notice["url"].AsText())};
    Script::Current().consents.push_back({.Id = "payment-services-act", .Sections = {link}});
}

std::vector<Ref<ManageRule>> ManageRule::ListFrom(const Json& rules) {
    std::vector<Ref<ManageRule>> list;
    for (auto& json : rules.Items()) {
        auto& rule = *list.emplace_back(New<ManageRule>());
        if (!TryParseEnum(json["type"].AsText(), rule.Type)) rule.Type = RuleType::Unknown;
        rule.Id = json["id"].AsText();
        rule.EventFinishTime = json["eventFinishTime"].AsInt();
        rule.RecommendationId = json["recommendationId"].AsText();
        for (auto& label : json["labels"].Items()) rule.RuleLabels.emplace_back(label.AsText());
    }
    return list;
}

AppConfiguration::Parameters::Builder& AppConfiguration::Parameters::Builder::WithSignature(
    const std::string& signature) {
    if (!Trim(signature).empty()) m_signature = signature;
    return *this;
}

Task<AppConfiguration::FetchConfigurationResult> AppConfiguration::FetchConfigurationAsync(Parameters parameters,
                                                                                           CancelToken ct) {
    ThrowIfDisposed();
    FetchConfigurationResult result;
    auto failed = [&](ErrorCode code, const std::string& message) {
        result.ErrorCode = code;
        result.Fail(message, /*isNetworkError=*/code == ErrorCode::ErrorNetwork);
        return result;
    };
    if (auto code = Script::Current().Begin<ErrorCode>("configuration"); code != ErrorCode::None) {
        co_await NextFrame(ct);
        co_return failed(code, "The test chose this failure.");
    }

    Json request;
    request.Set("signature", parameters.Signature);
    auto reply = co_await m_session->Post("configuration", request, ct);
    if (!reply)
        co_return failed(reply.IsNetworkFailure() ? ErrorCode::ErrorNetwork : ErrorCode::ErrorOther, reply.problem);

    std::string document(reply.body["configuration"].AsText()), signature(reply.body["signature"].AsText());
    auto expected = document.empty() ? parameters.Signature
                                     : records::SignAppConfig(document, m_session->Parameters().ClientSecret);
    if (signature.empty() || !Crypto::Equal(signature, expected))
        co_return failed(ErrorCode::ErrorSignatureMismatch, "The signature does not belong to the configuration.");
    if (auto& notice = reply.body["paymentActNotice"]) AskForPaymentActConsent(notice);
    result.Configuration = std::move(document);
    result.Signature = std::move(signature);
    result.ManageRules = ManageRule::ListFrom(reply.body["rules"]);
    co_return result;
}

GameLogs::Item::Item(std::string description, std::string fileName, std::string contentType, std::string_view bytes)
    : description(std::move(description)),
      fileName(std::move(fileName)),
      contentType(std::move(contentType)),
      content(ToBase64(bytes)) {}

void GameLogs::Post(const std::string& description, const std::vector<Item>& items, SuccessCallback onSuccess,
                    ErrorCallback onError) {
    ThrowIfDisposed();
    Require(onSuccess, "onSuccess");
    Require(onError, "onError");
    if (!CheckSession()) return OsprinSDK::Later([=] { onError(ErrorCode::OtherError, SESSION_DISPOSED); });
    if (auto code = Script::Current().Begin<ErrorCode>("GameLogs.Post"); code != ErrorCode::None)
        return OsprinSDK::Later([=] { onError(code, "The test chose this failure."); });

    Json upload;
    upload.Set("description", description);
    auto& list = upload.Set("items", {}).MakeArray();
    for (auto& item : items) {
        auto& entry = list.Add({});
        entry.Set("description", item.description);
        entry.Set("fileName", item.fileName);
        entry.Set("contentType", item.contentType);
        entry.Set("content", item.content);
    }
    auto folder = OsprinSDK::Folder() + "/gamelogs";
    int64_t id = std::ssize(Files::List(folder).files) + 1;
    auto saved = Files::WriteDurably(folder + "/" + std::to_string(id) + ".json", upload.Write(), Readers::OwnerOnly);
    OsprinSDK::Later([=] { saved ? onSuccess(id) : onError(ErrorCode::OtherError, saved.message); });
}

}  // namespace game::osprin
