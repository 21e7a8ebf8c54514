// The sounds of the booster birds by their names; a blast drowns the single bubbles.
#include "shared/contracts/IGameplayAudio.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using records::BirdType;
using records::BoosterActionType;
using records::BoosterFormType;

class BoosterSounds : public Object, public contracts::IAudioBoosterRegistry {
public:
    float GetBoosterBallDelay(BoosterFormType type) override {
        return type == BoosterFormType::WinStreak ? 0.2f : type == BoosterFormType::PreLevel ? 1 : 0.8f;
    }

    std::string GetBoosterBallEventString(BirdType bird, BoosterActionType action, bool isSuper, int size,
                                          bool isWinStreak2) override {
        static const std::string NAMES[] = {"_spell", "_rusk", "_quillo", "_gusk"},
                                 ACTIONS[] = {"_appear", "_merge", "_fuze", "_attack"},
                                 SIZES[] = {"_normal", "_medium", "_big"};
        bool hasSizes = bird != BirdType::None && !isSuper, merges = bird < BirdType::Gusk && hasSizes;
        if (isWinStreak2 || size < 0 || size > 2 || action == BoosterActionType::None) return "";
        if (action == BoosterActionType::Merge && !merges) return "";
        return "gp_boosterball" + (isSuper ? "_superbomb" : NAMES[Bits(bird) + 1]) + ACTIONS[Bits(action)] +
               (hasSizes ? SIZES[size] : "");
    }

    std::string GetGenericBoosterBallEventString(BoosterActionType action) override {
        if (action == BoosterActionType::Appear) return "gp_boosterball_appear";
        return action == BoosterActionType::Merge ? "gp_boosterball_merge" : "";
    }
};

class BlastSounds : public Object, public contracts::IAudioEventSystem {
public:
    bool IsBlastingExplosion() override { return m_isBlasting; }

    void SetBlastingExplosion(bool blasting) override { m_isBlasting = blasting; }

private:
    bool m_isBlasting = false;
};

void InstallBoosterSounds(Container& c) {
    c.Single<BoosterSounds, contracts::IAudioBoosterRegistry>();
    c.Single<BlastSounds, contracts::IAudioEventSystem>();
}

STAND_IN(InstallBoosterSounds);

}  // namespace
}  // namespace game::standins
