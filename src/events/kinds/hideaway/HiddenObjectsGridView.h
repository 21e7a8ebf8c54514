// The wall of stones. It spends the hammers, finds the gems and passes the gate in the state that the popup shares with
// it, and saves that state whenever all that moves has come to rest.
#pragma once
#include "events/kinds/hideaway/HiddenObjectsAnimations.h"
#include "shared/Forward.h"

namespace game::events::hideaway {

class HiddenObjectsGridView : public Component {
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;
    void OnApplicationQuit() override;

    void Setup(const Ref<HiddenObjectsEvent>& ev, const Ref<HiddenObjectsEventState>& state);
    const std::vector<Gem>& HideGems();  // Those of the present gate. The former wall leaves.
    void BuildWall();
    void ShowAllCompleted();
    bool CanFindAllGems() const;

    bool IsGatePassed() const { return m_isGatePassed; }

    void SetTapsAllowed(bool areAllowed) { m_areTapsAllowed = areAllowed; }

    // Pays for all stones that are left, and ends when the gems are in the door.
    Task<> BreakAllAsync();

    // Until AllowAll, the player can only hit this stone. The callback runs when it has broken.
    void AllowOnly(Tile tile, Action<> onBroken);
    void AllowAll();
    Vec2 PlaceOf(Tile tile) const;  // In the world.

    Actions<> HammersChanged, GateCompleted;

private:
    struct Stone {
        Tile tile;
        Ref<Image> image;
        Ref<Button> button;
    };

    Stone& StoneAt(Tile tile);
    void FitBoard(WallSize size);
    void MakeStone(Tile tile, const Ref<Entity>& original);
    void OnStoneTapped(Tile tile);
    Ref<HiddenObjectsGem> Reveal(Tile tile);  // Returns the gem if this was its last stone.
    Task<> ShowHitAsync(Stone stone, bool breaksStone, Ref<HiddenObjectsGem> gem);
    Task<> CountAsync(Task<> animation);
    void PassGate();
    void SaveProgress();

    Ref<InteractiveEventAnimations> m_animations;
    Ref<Entity> m_board, m_floor, m_frame, m_gemParent, m_stoneParent, m_stoneTemplate, m_completedText;
    Ref<HiddenObjectsGem> m_gemTemplate;
    std::vector<Ref<Sprite>> m_stones, m_hardStones;
    Ref<ClipPlayer> m_wallClips, m_noHammersClips;

    Ref<HiddenObjectsEvent> m_event;
    Ref<HiddenObjectsEventState> m_state;
    std::optional<HiddenObjectsGrid> m_grid;
    std::vector<Stone> m_shown;
    std::vector<Ref<HiddenObjectsGem>> m_gems;  // In the order of the grid's.
    std::optional<Tile> m_onlyAllowed;
    Action<> m_onOnlyBroken;
    int m_running = 0;            // The hits and flights that are still shown.
    int m_reportedHammers = 0;    // Those left at the last report.
    bool m_isGatePassed = false;  // Taps on stones are ignored until the next wall is shown.
    bool m_areTapsAllowed = true;

    Inject<HiddenObjectsEventManager> m_manager;
    Inject<HiddenObjectsAudioHandler> m_audio;
    Inject<contracts::IUserAccount> m_userAccount;
};

}  // namespace game::events::hideaway
