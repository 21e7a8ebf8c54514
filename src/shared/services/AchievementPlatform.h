// Where achievements are reported: the platform's own list, which only grows.
#pragma once
#include <string>

#include "engine/core/Container.h"
#include "shared/Forward.h"

namespace game::contracts {
class IGooglePlayGames;
}  // namespace game::contracts

namespace game::services {

class IAchievementPlatformService {
public:
    virtual ~IAchievementPlatformService() = default;
    virtual void UnlockAchievement(const std::string& achievementId) = 0;
    // The steps include all earlier ones.
    virtual void SetStepsAtLeast(const std::string& achievementId, int steps) = 0;
    virtual void ShowAchievementsUI() = 0;
};

class GooglePlayAchievementService : public Object, public IAchievementPlatformService {
public:
    // Each does nothing while the player's account is not connected.
    void UnlockAchievement(const std::string& achievementId) override;
    void SetStepsAtLeast(const std::string& achievementId, int steps) override;
    void ShowAchievementsUI() override;

private:
    bool IsConnected() const;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IGooglePlayGames> m_client;
};

class StubAchievementService : public Object, public IAchievementPlatformService {  // It serves platforms without any.
public:
    void UnlockAchievement(const std::string&) override {}

    void SetStepsAtLeast(const std::string&, int) override {}

    void ShowAchievementsUI() override {}
};

class ShowAchievementsCommand : public Object {
public:
    void Execute() const { m_platform->ShowAchievementsUI(); }

private:
    Inject<IAchievementPlatformService> m_platform;
};

}  // namespace game::services
