// What makes one build of the game differ from another: content/settings/Build.json. The one here is for developers;
// the build for players has its own in a content folder that is searched first.
#pragma once
#include <string>

#include "engine/Forward.h"

namespace game::data {

struct BuildSettings {
    struct Client {  // The platform's servers know the game by these.
        std::string id, secret;
        void Describe(Fields& f);
    };

    std::string version, buildNumber;
    std::string commit;                                     // 11 digits of the source's commit.
    std::string bundleIdentifier, paymentBundleIdentifier;  // The system and the store know the game by them.
    // Part of the key of every file that players have saved: a build with others cannot read them.
    std::string saveFileSalt, saveFileKey;
    Client development, staging, production;

    static const BuildSettings& Current();  // Throws if the file is missing or incomplete.
    void Describe(Fields& f);
};

}  // namespace game::data
