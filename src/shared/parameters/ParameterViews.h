// Small views of the game parameters for single features.
#pragma once
#include "shared/Forward.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::records {
struct WinStreakVersion2Cheats;
}

namespace game::parameters {

class TowerOfFortuneConfig {
public:
    explicit TowerOfFortuneConfig(Ref<GameParametersBase> gameParameters) : m_gameParameters(gameParameters) {}

    int AutoPopupMaxPerSession() const {
        return m_gameParameters ? m_gameParameters->Data()->TowerOfFortuneAutoPopupMaxPerSession : 0;
    }

private:
    Ref<GameParametersBase> m_gameParameters;
};

class WinStreakVersion2SettingProvider : public Object {  // It sets the strength of the boosters for a win streak.
public:
    float BeamThickness() const;
    float GuskExplosionSize() const;
    bool ShouldUseWinStreak2Boosters(const Ref<contracts::IWinStreakEventManager>& manager) const;

private:
    float Setting(float records::WinStreakVersion2Cheats::* ofCheats, float WinStreakV2Config::* configured) const;
    Inject<GameParametersBase> m_gameParameters;
    Inject<records::WinStreakVersion2Cheats> m_cheats{Optional};
};

class GenericAmount : public ConfigAsset {  // It holds one number.
public:
    int amount = 0;

    void Describe(Fields& f) override { f("amount", amount); }

    Ref<GenericAmount> Init(int newAmount) {
        amount = newAmount;
        return this;
    }

    static Ref<GenericAmount> Create(int amount) { return New<GenericAmount>()->Init(amount); }
};

}  // namespace game::parameters
