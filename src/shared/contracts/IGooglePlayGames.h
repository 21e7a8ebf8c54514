// The client of Google Play Games, for achievements and statistics events. Calls made while nobody is signed in are
// lost.
#pragma once
#include <string>
#include <utility>
#include <vector>

namespace game::contracts {

class IGooglePlayGames {
public:
    using Properties = std::vector<std::pair<std::string, int>>;
    virtual ~IGooglePlayGames() = default;
    virtual bool IsAuthenticated() = 0;
    virtual void UnlockAchievement(const std::string& achievementId) = 0;
    virtual void SetStepsAtLeast(const std::string& achievementId, int steps) = 0;  // It never lowers the steps.
    virtual void ShowAchievementsUI() = 0;
    virtual void RecordEvent(const std::string& eventName, const Properties& properties) = 0;
    virtual void UploadEvents() = 0;  // Uploads the events recorded so far.
};

}  // namespace game::contracts
