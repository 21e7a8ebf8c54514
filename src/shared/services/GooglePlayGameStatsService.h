// GooglePlayGameStatsService: tells Google Play Games how far the player has come, once a run and after each won level.
#pragma once
#include "engine/core/Container.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"

namespace game::contracts {
class IGooglePlayGames;
}  // namespace game::contracts

namespace game::services {

class GooglePlayGameStatsService : public Object, public IInitialize, public IDisposable {
public:
    void Initialize() override;
    void Dispose() override;

private:
    bool IsEnabled() const;
    void OnGameStarted();
    void OnGooglePlayAuthenticated();
    void OnLevelCompleted(const contracts::LevelCompleted& level);
    void RecordProgression();
    void UploadSessionProgression();

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IPlayerProfile> m_playerProfile;
    Inject<contracts::IInventory> m_inventory;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::IGooglePlayGames> m_client;
    signals::CompositeDisposable m_subscriptions;
    bool m_sessionProgressionUploadPending = false;  // The game started before the player was signed in.
    bool m_sessionProgressionUploaded = false;
};

}  // namespace game::services
