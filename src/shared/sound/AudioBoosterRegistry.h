// AudioBoosterRegistry: the names and delays of the sounds of booster balls and power-ups.
#pragma once
#include "shared/contracts/IGameplayAudio.h"

namespace game::sound {

class AudioBoosterRegistry : public Object, public contracts::IAudioBoosterRegistry {
public:
    float GetBoosterBallDelay(records::BoosterFormType type) override;
    std::string GetBoosterBallEventString(records::BirdType birdType, records::BoosterActionType actionType,
                                          bool isSuper, int size, bool isWinStreak2) override;
    std::string GetGenericBoosterBallEventString(records::BoosterActionType type) override;
    std::string GetBoosterPopupAudioEvent(records::AudioBoosterType type, bool isAlt) override;
};

}  // namespace game::sound
