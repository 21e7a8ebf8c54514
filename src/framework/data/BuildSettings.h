// What makes one build of the game differ from another: content/settings/Build.json. The one here is for developers;
// the build for players has its own in a content folder that is searched first.
#pragma once
#include <string>

namespace game {
class Fields;
}

namespace game::data {

struct BuildSettings {
    struct Client {  // how the platform's servers know the game
        std::string id, secret;
        void Describe(Fields& f);
    };

    std::string version, buildNumber;
    std::string commit;                                     // of the source, 11 digits
    std::string bundleIdentifier, paymentBundleIdentifier;  // how the system and the store know the game
    // Part of the key of every file that players have saved: a build with others cannot read them.
    std::string saveFileSalt, saveFileKey;
    Client development, staging, production;

    static const BuildSettings& Current();  // throws when the file is missing or incomplete
    void Describe(Fields& f);
};

}  // namespace game::data
