/*
 * Answers questions about the build from the current BuildSettings and the constants in the
 * header, and joins some of the answers into a text for support. Settings are read at each call
 * and not cached here.
 */
#include "shared/parameters/BuildConfig.h"

#include "engine/core/Game.h"
#include "framework/data/BuildSettings.h"

namespace game::parameters {

using data::BuildSettings;

// A static keeps its value across a reset unless it is put back here.
STATIC_RESET(ForgetCheats) { BuildConfig::Cheats = false; }

std::string BuildConfig::BuildVersion() { return BuildSettings::Current().version; }

std::string BuildConfig::PaymentBundleIdentifier() { return BuildSettings::Current().paymentBundleIdentifier; }

std::string BuildConfig::Description() {
    std::string text;
    // Each entry ends with a line break, the last one too, for example "environment:
    // Production\n".
    auto line = [&text](const std::string& name, const std::string& value) { text += name + ": " + value + "\n"; };
    line("cheats", Cheats ? "True" : "False");
    line("version", BuildVersion());
    line("gitRevision", GitRevision);
    line("environment", Environment);
    line("provider", PaymentProviderDefines::GetPaymentProvider());
    line("bundleIdentifier", BuildSettings::Current().bundleIdentifier);
    line("paymentBundleIdentifier", PaymentBundleIdentifier());
    // This is a fixed text and follows no setting.
    line("enableAnalytics", "True");
    return text;
}

// The branch is derived from the version and not stored: version 1.2.3 gives "release/1.2.3".
std::string EnvironmentDefines::GitBranch() { return "release/" + BuildConfig::BuildVersion(); }

std::string EnvironmentDefines::GitCommit() { return BuildSettings::Current().commit; }

std::string EnvironmentDefines::BuildNumber() { return BuildSettings::Current().buildNumber; }

std::string EnvironmentDefines::OsprinAppId() { return BuildSettings::Current().production.id; }

std::string EnvironmentDefines::OsprinAppSecret() { return BuildSettings::Current().production.secret; }

}  // namespace game::parameters
