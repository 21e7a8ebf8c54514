// Analytics records the game's events, and Attribution tells which link led to the installation.
// Nothing leaves the machine: the events go to "analytics.log" in the SDK's folder.
#pragma once
#include <fstream>

#include "platform/osprin/OsprinSDK.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::osprin {

class Analytics : public OsprinService, public contracts::IOsprinAnalytics {
public:
    explicit Analytics(Ref<osprin::Session> session);
    ~Analytics() override;
    void Dispose() override;

    void Log(const std::string& eventName, const contracts::Parameters& parameters) override;
    void LogPostInstallEvent(const std::string& eventName) override;

    // Logs through the newest service. Without one the event is dropped.
    static void LogStatic(const std::string& eventName, const contracts::Parameters& parameters);

private:
    std::ofstream m_file;
};

class Attribution {
public:
    struct LaunchOperationResult : OperationResult {
        std::string Deeplink, Passthrough;
    };

    static bool IsAvailable();
    static Task<LaunchOperationResult> LaunchAsync(Ref<Session> session, CancelToken ct = {});
};

}  // namespace game::osprin
