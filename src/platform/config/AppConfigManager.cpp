/*
 * Provides the game's configuration document from the server, from the user's cached files or from
 * the shipped assets, falling back in that order. The manager holds the current document and
 * decides on the source, the repository reads and writes the files of each user, and the signature
 * provider signs the document built from assets. Initialize must come before a load with an access
 * token, because that load uses the object it passes in. Parsing also hands the sections to their
 * registered readers, so it has effects beyond the document it returns.
 */
#include "platform/config/AppConfigManager.h"

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/scene/Content.h"
#include "foundation/records/AppConfig.h"
#include "foundation/records/Rewards.h"
#include "foundation/records/ShopConfig.h"
#include "framework/data/BuildSettings.h"
#include "platform/osprin/Session.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/difficulty/DifficultyConfigs.h"
#include "shared/parameters/LossAversionPriority.h"
#include "shared/parameters/OfferConfig.h"

namespace game::config {
namespace {

using contracts::AppConfigStatus;
using records::AppConfigSection;

// A document built from the shipped assets comes without a signature from the server.
// BuildDefaultConfig gets one here, so that it can be cached and loaded like a fetched one.
class AppConfigSignatureProvider : public Object, public IAppConfigSignatureProvider {
public:
    std::string CalculateSignature(std::string_view jsonContent) override {
        return records::SignAppConfig(jsonContent, data::BuildSettings::Current().production.secret);
    }
};

// The cache of a user is a pair of files, the document and its signature. A document without a
// signature is not loaded.
class AppConfigRepository : public Object, public IAppConfigRepository {
public:
    // An empty signature leaves the files alone, whereas a document that cannot be read, parsed or
    // validated is deleted with its signature, so that the next load does not fail on it again.
    std::optional<OsprinAppConfigData> LoadCachedConfig(const std::string& userId,
                                                        const std::string& signature) override {
        auto file = Files::Read(PathOf(userId, AppConfigFileName));
        // This comes before the check of the signature, so that a user without a cache, who has no
        // signature either, causes no error in the log.
        if (file.problem == FileProblem::Missing) return {};
        if (signature.empty()) {
            LogError("[AppConfigRepository] Cannot load cached config without signature");
            return {};
        }
        try {
            if (!file) throw Error(file.message);
            auto document = OsprinAppConfigData::Parse(file.text, signature);
            if (!document.IsValid()) throw Error("Cached config is not valid - a configuration is missing");
            return document;
        } catch (const Error& e) {
            LogError(std::string("[AppConfigRepository] Error loading cached config: ") + e.what());
            DeleteCachedConfig(userId);
            return {};
        }
    }

    // The old signature goes first, so that a crash never pairs it with the new document. Both files can be fetched
    // again, so the login does not wait for them to reach the disk.
    void SaveConfig(const std::string& userId, std::string_view jsonContent, const std::string& signature) override {
        auto signaturePath = PathOf(userId, AppConfigSignatureFileName);
        auto result = Files::Delete(signaturePath);
        // Each step runs only if the one before it succeeded. If this write fails, the signature
        // is already gone, and LoadCachedConfig refuses whatever document is left.
        if (result) result = Files::Write(PathOf(userId, AppConfigFileName), jsonContent);
        if (result) result = Files::Write(signaturePath, signature);
        if (!result) LogError("[AppConfigRepository] Failed to save config: " + result.message);
    }

    void DeleteCachedConfig(const std::string& userId) override {
        for (auto name : {AppConfigFileName, AppConfigSignatureFileName})
            if (auto deleted = Files::Delete(PathOf(userId, name)); !deleted)
                LogError("[AppConfigRepository] Failed to delete cached config: " + deleted.message);
    }

    // A missing file is normal before the first save and is not logged. In either case of failure
    // the result is "", which LoadCachedConfig does not accept.
    std::string GetLocalSignature(const std::string& userId) override {
        auto file = Files::Read(PathOf(userId, AppConfigSignatureFileName));
        if (!file && file.problem != FileProblem::Missing)
            LogError("[AppConfigRepository] Failed to read local signature: " + file.message);
        return file ? file.text : "";
    }

    // The records come from the assets' files, because the loaded assets may hold an earlier remote configuration.
    std::optional<OsprinAppConfigData> BuildDefaultConfig(std::string& json) override {
        try {
            // The signature is calculated from exactly this text, so the caller must save json as
            // it is and not write the document out again.
            json = records::BuildAppConfig(&ShippedRecord).Write();
            auto document = OsprinAppConfigData::Parse(json, m_signatureProvider->CalculateSignature(json));
            if (!document.IsValid()) throw Error("A required configuration asset is missing.");
            return document;
        } catch (const Error& e) {
            LogError(std::string("[AppConfigRepository] CRITICAL - Failed to build default config: ") + e.what());
            return {};
        }
    }

private:
    // A missing asset raises no error here. If its section is required, IsValid rejects the
    // finished document in BuildDefaultConfig.
    static Json ShippedRecord(const AppConfigSection& section) {
        if (section.kind == AppConfigSection::RemoteOnly) return {};
        return Content::ReadShared(std::string("config/") + section.asset).value_or(Json())["m_data"];
    }

    std::string PathOf(const std::string& userId, const char* name) {
        return m_userAccount->GetUserDataPath(userId) + "/" + name;
    }

    Inject<contracts::IUserAccount> m_userAccount;
    Inject<IAppConfigSignatureProvider> m_signatureProvider;
};

class OsprinAppConfigManager : public Object, public IAppConfigManager {
public:
    // The reference stays the same, but each load or reset replaces what it refers to. Do not hold
    // on to parts of the document across a load.
    const OsprinAppConfigData& AppConfigData() override { return m_appConfigData; }

    const std::vector<Ref<osprin::ManageRule>>& ManageRules() override { return m_manageRules; }

    Actions<>& OnAppConfigFetched() override { return m_onAppConfigFetched; }

    void Initialize(Ref<osprin::AppConfiguration> appConfig) override {
        m_appConfig = std::move(appConfig);
        ResetAppConfigData();
    }

    void ResetAppConfigData() override { m_appConfigData.Reset(); }

    // Without an access token no request is made and the cache is used directly. The status None
    // means that even the default document could not be built.
    Task<AppConfigLoadResult> LoadAppConfigDataAsync(Ref<osprin::Session> session, CancelToken ct) override {
        AppConfigLoadResult result;
        if (session->GetAccessToken().Token.empty()) {
            result.Status = LoadCachedAppConfigData();
        } else {
            auto parameters = osprin::AppConfiguration::Parameters::Builder().WithSignature(LocalSignature()).Build();
            auto fetched = co_await m_appConfig->FetchConfigurationAsync(parameters, ct);
            // Cancellation is checked before Take, so a cancelled load leaves the document, the
            // rules and the files as they were.
            ct.ThrowIfCancelled();
            result = Take(fetched);
        }
        // The new document is already in place when the listeners run. They are not called if
        // there is none.
        if (result.Status != AppConfigStatus::None) m_onAppConfigFetched();
        co_return result;
    }

private:
    std::string UserId() { return m_userAccount->CurrentUserId(); }

    std::string LocalSignature() { return m_repository->GetLocalSignature(UserId()); }

    AppConfigLoadResult Take(const osprin::AppConfiguration::FetchConfigurationResult& fetched) {
        if (!fetched) {
            // Being offline is expected, so it is only a warning. The fallback is the same for all
            // errors.
            bool isOffline = fetched.ErrorCode == osprin::AppConfiguration::ErrorCode::ErrorNetwork;
            Log(isOffline ? LogLevel::Warning : LogLevel::Error,
                "[OsprinAppConfigManager] Failed to fetch AppConfig, code = " + ToString(fetched.ErrorCode) +
                    ", msg = " + fetched.DebugMessage);
            return {.Status = LoadCachedAppConfigData()};
        }
        // The request carried the signature of the cached copy, and a successful answer without a
        // document means that this copy is still current. It therefore counts as Fetched although
        // it comes from the file.
        if (fetched.Configuration.empty()) {
            LoadCachedAppConfigData();
            return {.Status = AppConfigStatus::Fetched};
        }
        // The rules change only here. A load from the cache or the defaults keeps those of the
        // last fetch.
        m_manageRules = fetched.ManageRules;
        return {HandleFetchSuccess(fetched.Configuration, fetched.Signature), /*ClearCachedParameters=*/true};
    }

    AppConfigStatus HandleFetchSuccess(const std::string& json, const std::string& signature) {
        if (!SetAppConfigData(json, signature)) {
            LogError("[OsprinAppConfigManager] Error: Failed to deserialize appConfig.json");
            return LoadCachedAppConfigData();
        }
        // Saving waits until the document has been parsed and validated, so a bad answer does not
        // overwrite a usable cache.
        m_repository->SaveConfig(UserId(), json, signature);
        return AppConfigStatus::Fetched;
    }

    bool SetAppConfigData(const std::string& json, const std::string& signature) {
        try {
            // The member is assigned before it is validated, so the failure path has to reset it.
            // After false, the caller must load another document.
            m_appConfigData = OsprinAppConfigData::Parse(json, signature);
            if (!m_appConfigData.IsValid()) throw Error("AppConfig is not valid - a configuration is missing");
            return true;
        } catch (const Error& e) {
            LogError(std::string("[OsprinAppConfigManager] Failed to deserialize config: ") + e.what());
            ResetAppConfigData();
            return false;
        }
    }

    AppConfigStatus LoadCachedAppConfigData() {
        // The reset comes first, so that nothing of an earlier document remains if the cache and
        // the defaults both fail.
        ResetAppConfigData();
        auto cached = m_repository->LoadCachedConfig(UserId(), LocalSignature());
        if (!cached) return UseDefaultAppConfig();
        m_appConfigData = std::move(*cached);
        return AppConfigStatus::Cached;
    }

    AppConfigStatus UseDefaultAppConfig() {
        std::string json;
        auto document = m_repository->BuildDefaultConfig(json);
        if (!document) {
            LogError("[OsprinAppConfigManager] Failed to create default config");
            return AppConfigStatus::None;
        }
        m_appConfigData = std::move(*document);
        // The defaults are saved like a fetched document, so the next load finds them in the
        // cache. The signature is read from the member because document has been moved from.
        m_repository->SaveConfig(UserId(), json, m_appConfigData.AppConfigSignature);
        return AppConfigStatus::Cached;
    }

    Ref<osprin::AppConfiguration> m_appConfig;
    OsprinAppConfigData m_appConfigData;
    std::vector<Ref<osprin::ManageRule>> m_manageRules;
    Actions<> m_onAppConfigFetched;
    Inject<contracts::IUserAccount> m_userAccount;
    Inject<IAppConfigRepository> m_repository;
};

void InstallAppConfig(Container& c) {
    c.Single<AppConfigSignatureProvider, IAppConfigSignatureProvider>();
    c.Single<AppConfigRepository, IAppConfigRepository>();
    c.Single<OsprinAppConfigManager, IAppConfigManager>();
}

}  // namespace

// There is one reader for each name: registering a name again replaces the earlier reader.
SectionCheck::SectionCheck(const char* wireName, void (*read)(const Json&)) {
    records::AppConfigReaders()[wireName] = read;
}

OsprinAppConfigData OsprinAppConfigData::Parse(std::string_view json, std::string signature) {
    auto parsed = Json::Parse(json);
    OsprinAppConfigData document{parsed["GameConfigs"], {}, std::move(signature)};
    ReadJson(parsed["nimbraPeakGroup"], document.nimbraPeakGroup);
    // A reader whose section is absent is skipped. The readers run before the caller can ask
    // IsValid, so they also see the sections of a document that is rejected afterwards.
    for (auto& [wireName, read] : records::AppConfigReaders())
        if (auto& section = document.GameConfigs[wireName]) read(section);
    return document;
}

// Only required sections count, and each must be a JSON object: one that is absent or an array
// makes the document invalid, while other kinds of section may be missing.
bool OsprinAppConfigData::IsValid() const {
    return std::ranges::all_of(records::APP_CONFIG_SECTIONS, [this](auto& section) {
        return section.kind != AppConfigSection::Required || GameConfigs[section.wireName].GetKind() == Json::Object;
    });
}

INSTALLER("App", InstallAppConfig);

// These records belong to lower layers, which cannot register themselves.
APP_CONFIG_SECTION("RewardConfigData", records::RewardConfigData);
APP_CONFIG_SECTION("ShopOrderConfigData", records::ShopOrderConfigData);
APP_CONFIG_SECTION("ShopConfigData", records::ShopConfigData);
APP_CONFIG_SECTION("OfferConfigData", parameters::OfferConfigData);
APP_CONFIG_SECTION("ShopProductInFailScreenData", records::ShopProductInFailScreenConfigData);
APP_CONFIG_SECTION("ExpertModeConfigData", records::ExpertModeConfigData);
// The text is the key inside "GameConfigs" and need not match the type: here
// "DynamicMovesConfigData" is read as DynamicDifficultyConfigData. Renaming the type must leave
// the key alone.
APP_CONFIG_SECTION("DynamicMovesConfigData", difficulty::DynamicDifficultyConfigData);
APP_CONFIG_SECTION("CoreModifiersConfigData", difficulty::CoreModifiersConfigData);
APP_CONFIG_SECTION("LossAversionPriorityConfigData", records::LossAversionPriorityConfigData);

}  // namespace game::config
