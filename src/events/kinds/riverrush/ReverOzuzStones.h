// The river of the present round: its stones, crocodiles and banks, and the players who cross it.
//   m_stones->Setup(*river);   co_await Frames(1);   co_await m_stones->PlayJumps();
// The same round of an event always looks the same.
#pragma once
#include "engine/core/Container.h"
#include "events/kinds/riverrush/ReverOzuzEvent.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::data {
class SeededRandom;
}

namespace game::events::riverrush {

class ReverOzuzRewards;
class RiverBadge;

class RiverStone : public Component {
public:
    void Describe(Fields& f) override;

    void MoveAside(float distance);

    const Ref<Entity>& Place() const { return m_place; }  // Badges stand here.

private:
    Ref<Entity> m_rock, m_place;  // The place is a child of the rock.
};

class ReverOzuzStones : public runtime::SceneBehaviour {
public:
    static constexpr std::size_t OPPONENT_NUMBER = 4;

    void Describe(Fields& f) override;

    // Builds the river, with everybody on the stones where the player saw them last.
    void Setup(const ReverOzuzEvent& evt);

    bool HasPlayerFallen() const { return m_player.from > 0 && m_player.to == 0; }

    // The player jumps first, and then all opponents together. Those who have lost fall into the water at once.
    Routine PlayJumps();
    Routine PlayFall();  // Of the player, from the stone where the level was lost.

    void MovePlayerToStart();

    const Ref<RiverBadge>& PlayerBadge() const { return m_playerBadge; }

    Ref<Entity> StartingStone() const;
    Ref<Entity> PlayerStone() const;

    const Ref<Entity>& Top() const { return m_topIsland; }

    Ref<ReverOzuzRewards> GetRewards() const;

    bool IsTopOnView() const { return IsOnView(m_topIsland); }

    bool IsPlayerOnView() const;

private:
    struct Traveller {
        Ref<RiverBadge> badge;
        int from = 0, to = 0;  // Stones.
        int aside = 0;
        Ref<Entity> seat;  // On the bank, before the first jump.

        bool IsFalling() const { return from > 0 && to == 0; }
    };

    void Clear();
    void BuildStones(data::SeededRandom& random);
    void PlaceCrocodiles(data::SeededRandom& random);
    void PlaceBanks(data::SeededRandom& random, float height);
    void AddTravellers(const ReverOzuzEvent& evt);
    void ClearOpponents();
    void ShowFakeOpponents(const ReverOzuzEvent& evt, std::size_t from);  // They wait on the seats from this one on.
    Ref<Entity> AddPiece(const Ref<Entity>& original, const Ref<Entity>& parent, Vec2 at);

    const Ref<RiverStone>& StoneAt(int number) const;  // The starting stone is 0, and the island the last.
    const Ref<Entity>& PlaceOf(const Traveller& who) const;
    void Stand(const Traveller& who) const;
    Routine Jump(std::vector<Traveller*> jumpers);
    Routine Drown(Ref<RiverBadge> badge, bool isMirrored);
    bool IsOnView(const Ref<Entity>& object) const;

    Ref<Entity> m_content, m_riverParent, m_sideModuleParent, m_stoneParent, m_topIslandContainer, m_viewRect;
    Ref<Entity> m_riverTemplate;
    Ref<RiverStone> m_startingStone, m_finalStone;
    std::vector<Ref<RiverStone>> m_stonesTemplates;
    std::vector<Ref<Entity>> m_sideModulesTemplates, m_crocodilesTemplates;
    std::vector<Ref<Entity>> m_topIslandsVariants;  // For up to three gifts, and for more.
    Ref<RiverBadge> m_playerBadge, m_opponentBadgeTemplate;
    std::vector<Ref<ui::FrameBadgeBase>> m_fakeOpponentBadges;  // Each lies on a seat of the bank.
    int m_maxStoneXPosition = 110, m_maxStoneYPosition = 50;    // A stone is moved by less than this.
    float m_stoneDistance = 250, m_islandHeight = 1010;
    int m_crocodileProbability = 35, m_maxNumberOfStonesWithoutCrocodile = 3;
    float m_jumpDuration = 0.55f;  // In seconds.

    std::vector<Ref<RiverStone>> m_stones;  // From the lowest one up.
    std::vector<Ref<Entity>> m_pieces;      // All that a new layout replaces.
    Ref<Entity> m_topIsland;
    Traveller m_player;
    std::vector<Traveller> m_opponents;

    Inject<ReverOzuzEventManager> m_manager;
    Inject<assets::BadgeSpriteMapping> m_badges;
};

}  // namespace game::events::riverrush
