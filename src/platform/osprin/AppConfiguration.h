// AppConfiguration fetches the game's signed configuration. GameLogs takes log files for the support desk.
#pragma once
#include "engine/core/Enum.h"
#include "platform/osprin/OsprinSDK.h"

namespace game::osprin {

// A rule by which the platform chose a configuration or a product for this player.
struct ManageRule {
    ENUM_MEMBER(RuleType, Simple, Variant, Event, VariantEvent, Unknown)

    RuleType Type = RuleType::Simple;
    std::string Id{};
    int64_t EventFinishTime = 0;     // Seconds since 1970.
    std::string RecommendationId{};  // It is empty if the rule is no recommendation.
    std::vector<std::string> RuleLabels{};

    static std::vector<Ref<ManageRule>> ListFrom(const Json& rules);
};

class AppConfiguration : public OsprinService {
public:
    ENUM_MEMBER(ErrorCode, None, ErrorSignatureMismatch, ErrorOther, ErrorInvalidParameters, ErrorNetwork)

    struct Parameters {
        std::string Signature;

        class Builder {
        public:
            Builder& WithSignature(const std::string& signature);

            Parameters Build() const { return {m_signature}; }

        private:
            std::string m_signature;
        };
    };

    struct FetchConfigurationResult : OperationResult {
        std::string Configuration;  // It is empty if the given signature is still current.
        std::string Signature;
        std::vector<Ref<ManageRule>> ManageRules;
        AppConfiguration::ErrorCode ErrorCode = AppConfiguration::ErrorCode::None;
    };

    using OsprinService::OsprinService;
    Task<FetchConfigurationResult> FetchConfigurationAsync(Parameters parameters, CancelToken ct = {});
};

class GameLogs : public OsprinService {
public:
    ENUM_MEMBER(ErrorCode, None, NetworkError, OtherError)
    using SuccessCallback = Action<int64_t>;  // It receives the id under which the logs were stored.
    using ErrorCallback = Action<ErrorCode, const std::string&>;

    struct Item {
        Item(std::string description, std::string fileName, std::string contentType, std::string_view bytes);

        std::string description, fileName, contentType;
        std::string content;  // In Base64.
    };

    using OsprinService::OsprinService;

    // Nothing leaves the machine: each upload becomes the file "gamelogs/<id>.json" in the SDK's folder.
    void Post(const std::string& description, const std::vector<Item>& items, SuccessCallback onSuccess,
              ErrorCallback onError);
};

}  // namespace game::osprin
