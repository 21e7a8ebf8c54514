/*
 * Reads the build's settings from JSON at the first call of Current and keeps them for later
 * calls. The result is stored only after parsing and checking succeed, so a failed call leaves
 * nothing behind and the next one reads again.
 */
#include "framework/data/BuildSettings.h"

#include "engine/core/Game.h"
#include "engine/scene/Content.h"

namespace game::data {

static std::optional<BuildSettings> s_current;

// References that Current returned earlier are invalid after this reset.
STATIC_RESET(ForgetBuildSettings) { s_current.reset(); }

const BuildSettings& BuildSettings::Current() {
    if (s_current) return *s_current;
    const char* name = "settings/Build.json";
    auto text = Content::Read(name);
    if (!text) throw Error(std::string("there is no ") + name);
    BuildSettings read;
    try {
        read = FromJson<BuildSettings>(*text);
    } catch (const Error& e) { throw Error(std::string(name) + ": " + e.what()); }
    // Other fields, such as the commit or the clients, may be empty without an error.
    if (read.version.empty() || read.saveFileSalt.empty() || read.saveFileKey.empty())
        throw Error(std::string(name) + " lacks the version or the key of saved files");
    return s_current.emplace(std::move(read));
}

void BuildSettings::Client::Describe(Fields& f) { f("clientId", id)("clientSecret", secret); }

void BuildSettings::Describe(Fields& f) {
    f("version", version)("buildNumber", buildNumber)("commit", commit)("bundleIdentifier", bundleIdentifier);
    f("paymentBundleIdentifier", paymentBundleIdentifier);
    f("saveFileSalt", saveFileSalt)("saveFileKey", saveFileKey);
    f("development", development)("staging", staging)("production", production);
}

}  // namespace game::data
