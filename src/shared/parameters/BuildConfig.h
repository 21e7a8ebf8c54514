// What is fixed with the build: its version, where it sells, and numbers and names that many parts share.
#pragma once
#include <string>

#include "engine/core/Math.h"

namespace game::parameters {

class BuildConfig {
public:
    // Whether the developers' tools are on. The program's option --cheats sets it before the game starts; an installed
    // game has neither the option nor the tools.
    static inline bool Cheats = false;
    static inline const std::string GitRevision = "59369", Environment = "Production";
    static inline const std::string DistributionChannel = "Corvane";  // The build is for this store.
    static std::string BuildVersion();
    static std::string PaymentBundleIdentifier();
    static std::string Description();  // Returns eight lines for support and logs.
};

struct PaymentProviderDefines {
    static std::string GetPaymentProvider() { return "Simulator"; }  // Desktop builds sell nothing.
};

struct EnvironmentDefines {
    static inline const std::string GitRevision = BuildConfig::GitRevision, Environment = BuildConfig::Environment;
    static std::string GitBranch();
    static std::string GitCommit();
    static std::string BuildNumber();
    static std::string OsprinAppId();
    static std::string OsprinAppSecret();  // It is never shown or logged.
};

struct ProjectConstants {
    static inline const std::string NimbraPeakMaxSagaLevelKey = "NimbraPeakMaxSagaLevel";
    static inline const std::string NimbraPeakCurrentLevelCount = "NimbraPeakCurrentLevelCount";
    static constexpr int MAX_LEVEL_PACKS = 1000;
    static constexpr int LEVEL_PACK_BUFFER_AMOUNT_DEFAULT = 5;  // So many packs are kept ready.
    static constexpr int LEVEL_COUNT_IN_PACK = 10;
    static constexpr float REFERENCE_ORTHOGRAPHIC_HEIGHT = 3;  // The level's camera shows twice this height.
    static constexpr float IS_VISIBLE_MAX_DISTANCE = 3.1f;
    static inline const std::string ChargedBoosterId = "ChargedBooster";
    static inline const std::string AnalyticEventActionKeepGoing = "keep_going";
    static inline const std::string AnalyticEventActionCashOut = "cashout";
    static inline const std::string LocalServerURL = "http://localhost:9000/gameserver/";  // It is for developers.
    static inline const std::string LevelFailOfferScreenName = "level_fail_offer";
};

struct BoosterConstraints {  // Groups from these sizes on form boosters.
    static constexpr int BigMatch = 10, MediumMatch = 6, NormalMatch = 4;
};

struct WorldNames {
    static inline const std::string PILLOW = "Pillow", GARDEN = "Garden", FOREST = "Forest", BEACH = "Beach",
                                    MAGIC = "Magic", CANYON = "Canyon", INTRO = "Intro";
};

struct AudioConstants {
    static constexpr Vec2 ViewportPad{0, -0.02f};  // It extends the view for what is heard.
    // Snapshots of the mixer.
    static inline const std::string SNAPSHOT_POPUP = "Popup", SNAPSHOT_DEFAULT = "Default",
                                    SNAPSHOT_CUTSCENE = "Cutscene", SNAPSHOT_LEVEL_FAIL = "LevelFail",
                                    SNAPSHOT_TRANSITION = "CloudTransition", SNAPSHOT_ADVERTISEMENT = "Advertisement",
                                    SNAPSHOT_LEVEL_COMPLETE = "LevelComplete";
    static inline const std::string GENERIC_AMBIENCE = "event/default_enter_menu";
};

}  // namespace game::parameters
