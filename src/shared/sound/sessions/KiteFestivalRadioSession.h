// KiteFestivalRadioSession: the sounds of the kite festival. More kites make a larger sound.
#pragma once
#include "audio/radio/RadioSession.h"

namespace game::sound {

class KiteFestivalRadioModule : public audio::RemoteRadioModule {
public:
    struct EventStrings {
        void Describe(Fields& f);

        std::string LaunchKite = "event/kitefestival/launch_kite";
        std::string ChestPopup = "event/kitefestival/chest_popup";
        std::string ScoreTrophyLeaderboard = "event/kitefestival/score_trophy_leaderboard";
        std::string ScoreTrophyCollect = "event/kitefestival/score_trophy_collect";
        std::string ScoreAddComplete = "event/kitefestival/score_add_complete";
        std::string ScoreAddStart = "event/kitefestival/score_add_start";
    };

    // The sounds of the launch and of the landing, for kite counts from MinScore up.
    struct ScoreWrapper {
        void Describe(Fields& f);

        std::string KiteFly, KiteDeploy;
        int MinScore = 0;
    };

    void Describe(Fields& f) override;
    Ref<audio::IRadioSession> InstantiateSession() override;

    std::vector<ScoreWrapper> ScoreEvents = {
        {"ui_kitefestival_fly1", "event/kitefestival/score_tier1", 0},
        {"ui_kitefestival_fly2", "event/kitefestival/score_tier2", 8},
        {"ui_kitefestival_fly3", "event/kitefestival/score_tier3", 16},
        {"ui_kitefestival_fly4", "event/kitefestival/score_tier4", 24},
        {"ui_kitefestival_fly4", "event/kitefestival/score_tier5", 32},
    };
    EventStrings Events;
};

class KiteFestivalRadioSession : public audio::RadioSession<KiteFestivalRadioModule> {
public:
    struct OnKiteLaunch {
        int KiteCount = 0;
    };

    struct OnKiteAnimationEnd {
        int KiteCount = 0;
    };

    struct OnTrophyCollect {};

    struct OnScoreAddStart {};

    struct OnScoreTrophyLeaderboard {};

    struct OnScoreAddComplete {};

    struct OnChestPopup {};

    using RadioSession::RadioSession;

private:
    void Connect() override;
    void HandleKiteLaunch(const OnKiteLaunch& signal);
    void HandleKiteAnimationEnd(const OnKiteAnimationEnd& signal);
    KiteFestivalRadioModule::ScoreWrapper GetScoreWrapper(int kiteCount) const;
};

}  // namespace game::sound
