// All that moves behind and above the wall: the hammer, the gems on their way to the door, and the way through a gate.
#pragma once
#include "events/kinds/hideaway/HiddenObjectsDoor.h"

namespace game::events::hideaway {

class InteractiveEventAnimations : public Component {
public:
    void Describe(Fields& f) override;

    // Shows the door of this gate, in which the found gems already are.
    void ShowDoor(int gate, const std::vector<Gem>& gems, const HiddenObjectsEventState& state);
    // It ends when the hammer strikes. The size is the factor by which the wall is enlarged.
    Task<> HitAsync(Vec2 place, float size, bool breaksStone);
    void PlayStoneBurst(Vec2 place, float size);
    // Frees the gem from the wall, and sets it into the door.
    Task<> FlyGemAsync(Ref<HiddenObjectsGem> gem);
    // Opens the present door and leads on to the next one, whose wall hides these gems. Meanwhile the chest lands.
    Task<> PassGateAsync(int newGate, std::vector<Gem> gems, std::vector<Ref<HiddenObjectsChest>> chests,
                         Action<> onChestLanded);
    void MarkChest(const Ref<HiddenObjectsChest>& chest, bool isAnimated);

private:
    Ref<HiddenObjectsDoor> MakeDoor(int gate, const std::vector<Gem>& gems);
    Task<> LandChestAsync(int newGate, std::vector<Ref<HiddenObjectsChest>> chests, Action<> onChestLanded);
    Task<> JumpAsync(Ref<HiddenObjectsChest> target);

    Ref<Entity> m_hammer, m_stoneBurst, m_chips;  // These are templates.
    Ref<Entity> m_effects;                        // It is drawn above everything else.
    std::vector<Ref<HiddenObjectsDoor>> m_doors;  // By gate, and at last the treasure chamber.
    Ref<Entity> m_doorParent, m_bigChest, m_chestMark;
    Ref<Image> m_bigChestImage;

    Ref<HiddenObjectsDoor> m_door;
    Inject<HiddenObjectsAudioHandler> m_audio;
};

}  // namespace game::events::hideaway
