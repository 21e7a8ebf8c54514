// The track of the flash race, with the podium at its top.
#pragma once
#include "events/ui/RaceTrack.h"
#include "shared/Forward.h"

namespace game::events::flashrace {

class FlashRacePodium : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void SetChestRank(int rank, int column);  // The column is the lane of a racer. Both count from 0.
    void HideChests();
    // The bird is glad for a player who has moved up since the last time.
    void SetCharacterAnimation(int previousPosition, int currentPosition);

    Actions<int, const Ref<Entity>&> OnChestPressed;  // The rank, and the chest.

private:
    Ref<Puppet> m_skeleton;
    std::vector<Ref<Button>> m_chests;  // That of the first place comes first.
    std::vector<float> m_positions;     // The x of each lane.
};

// The clouds behind the rockets come down, and begin again at the top.
class BackgroundMovement : public Component {
public:
    struct Item {
        Ref<Entity> transform;
        float speed = 0;  // Units per second.

        void Describe(Fields& f) { f("transform", transform)("speed", speed); }
    };

    void Describe(Fields& f) override;
    void OnFrame() override;

private:
    Ref<Entity> m_topTr, m_bottomTr;  // They mark where a cloud begins and ends.
    std::vector<Item> m_storage;
};

class PlayerRacerController : public RacerController {
public:
    void Describe(Fields& f) override;
    void SetWaiting(bool isWaiting) override;

    int TargetScore = 0;

    const Ref<FlashRacePodium>& Podium() const { return m_podium; }

    // One racer after the other begins to climb, the leader first. The scores start from those of the leaderboard.
    void InitRace(RaceSetup setup, Action<> onComplete);

protected:
    bool OwnRacerPredicate(const RacerData& racer) const override;

private:
    int LaneOf(const std::string& id) const;  // It is -1 if the racer has none.
    void SetTopRankPanels();
    void SetCharacterAnimation();
    Routine RunRacers(Action<> onComplete);

    Ref<FlashRacePodium> m_podium;
    Inject<IEventPlayerProfile> m_profile;
    Inject<contracts::IUserData> m_userData;
};

}  // namespace game::events::flashrace
