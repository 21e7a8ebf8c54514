// PlayerProfileBase: medals, what the player has unlocked, and the records of special game modes. The game's profile
// adds name, avatar and storage.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/Players.h"
#include "framework/runtime/Initializable.h"
#include "shared/contracts/IPlayerProfile.h"

namespace game::bases {

class PlayerProfileBase : public Object, public virtual runtime::IInitializable, public contracts::IPlayerProfile {
public:
    struct UnlockState {
        UnlockType type = UnlockType::PlayerBadge;
        int id = 0;
        bool unlocked = false;

        void Describe(Fields& f) { f("type", type)("id", id)("unlocked", unlocked); }

        void Unlock() { unlocked = true; }

        void Lock() { unlocked = false; }
    };

    struct UnlockData {
        std::vector<UnlockState> UnlockStates;

        void Describe(Fields& f) { f("UnlockStates", UnlockStates); }
    };

    struct NameList {  // A random name has one of each, with a blank between.
        std::vector<std::string> prefix, suffix;

        void Describe(Fields& f) { f("prefix", prefix)("suffix", suffix); }
    };

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override { m_isInit = false; }

    bool IsUnlocked(UnlockType unlockType, int id) override;
    bool IsUnlocked(UnlockType unlockType, const std::string& stringId);  // A text without a number gives false.
    void Unlock(UnlockType unlockType, int id);

    const records::PlayerMedalContainer& GetEventMedals() override { return m_playerMedalContainer; }

    void AddEventMedal(records::MedalTypes type, int amount) override;

    const records::NimbraPeakPlayerData& GetNimbraPeakData() const { return m_playerNimbraPeakData; }

    const records::ExpertModePlayerData& GetExpertModeData() override { return m_playerExpertModeData; }

    virtual std::string GetPlayerTag() = 0;

    // What has changed is to be kept.
    virtual void SaveMedalsData() {}

    virtual void SaveUnlockData() {}

    virtual void SaveNimbraPeakData() {}

    virtual void SaveExpertModeData() {}

protected:
    UnlockData m_unlockData;
    bool m_isInit = false;
    records::PlayerMedalContainer m_playerMedalContainer;
    records::NimbraPeakPlayerData m_playerNimbraPeakData;
    records::ExpertModePlayerData m_playerExpertModeData;

private:
    UnlockState* FindState(UnlockType unlockType, int id);  // Returns null if there is none.
};

}  // namespace game::bases
