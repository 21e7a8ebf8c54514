// The door of one gate, with a socket for each gem that its wall hides, and the chest that the gate pays.
#pragma once
#include "engine/scene/Entity.h"
#include "events/kinds/hideaway/HiddenObjectsGrid.h"
#include "shared/Forward.h"

namespace game::events::hideaway {

class HiddenObjectsAudioHandler;

// A gem in the wall, or its socket in the door. Both have the size of the gem's tiles.
class HiddenObjectsGem : public Component {
public:
    static constexpr Vec2 TILE{121, 120};  // The distance between two tiles.

    void Describe(Fields& f) override;
    void SetShape(GemShape shape);

    GemShape Shape() const { return m_shape; }

    bool IsFree() const { return m_isFree; }

    void Reserve() { m_isFree = false; }

    void Fill(bool isAnimated);  // Only a socket can be filled.

private:
    std::vector<Ref<Image>> m_images;
    std::map<std::string, Ref<Sprite>> m_sprites;  // By the shape's name.
    Ref<Entity> m_filled;
    Ref<ParticleSystem> m_burst;
    GemShape m_shape;
    bool m_isFree = true;
};

class HiddenObjectsDoor : public Component {
public:
    void Describe(Fields& f) override;
    void MakeSockets(std::vector<GemShape> shapes);
    Ref<HiddenObjectsGem> ReserveSocket(GemShape shape);  // Returns null if none is free.

    const Ref<ClipPlayer>& Clips() const { return m_clips; }

private:
    static void Arrange(const std::vector<Ref<HiddenObjectsGem>>& sockets, Vec2 room);
    void OnGateOpen();

    Ref<ClipPlayer> m_clips;
    std::vector<Ref<Entity>> m_halves;  // The chamber after the last gate has none.
    Ref<HiddenObjectsGem> m_socketTemplate;
    std::vector<Ref<HiddenObjectsGem>> m_sockets;
    Inject<HiddenObjectsAudioHandler> m_audio;
};

class HiddenObjectsChest : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void Setup(int gate, const std::vector<records::InventoryItemStacked>& items, const HiddenObjectsEventState& state);
    void PlayReceivedEffect();
    Ref<Sprite> Picture() const;

    Actions<int> Claimed;  // It gives the gate.

private:
    void ShowReward();
    void OnClaimClicked();

    Ref<Image> m_chestImage;
    Ref<ui::LocalizedRichText> m_gateText;
    Ref<Entity> m_gateLabel, m_claimButton, m_claimedMark;
    Ref<ParticleSystem> m_receivedEffect;
    std::vector<records::InventoryItemStacked> m_items;
    int m_gate = 0;
};

}  // namespace game::events::hideaway
