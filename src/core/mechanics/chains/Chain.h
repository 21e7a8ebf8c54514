// Chain ties two placed objects together with physical links. An end comes loose when the object that it holds goes.
#pragma once
#include <array>

#include "core/level/format/ElementRecords.h"
#include "core/objects/LevelElement.h"
#include "core/objects/SingleUse.h"
#include "core/rules/safeguard/Counting.h"
#include "engine/physics/Contact.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/contracts/IGameplayAudio.h"

namespace game {
class HingeJoint;
}

namespace game::mechanics {

// An element of a class that Chain does not know implements this to let go of its chains.
class IChainAnchor {
public:
    virtual ~IChainAnchor() = default;
    virtual Actions<>& ReleasesChains() = 0;
};

class Chain : public runtime::SceneBehaviour,
              public objects::IData<level::ChainData>,
              public objects::ILevelReferencer,
              public objects::ICriticalCameraObject,
              public objects::ISingleUse,
              public rules::IMechanicCounterProvider {
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    rules::CountResult OnCount(const rules::ObjectScope& scope) override;

    bool IsCriticalForCamera() override { return true; }

    Ref<Entity> AnchorOne() const { return m_ends[0].anchor; }

    Ref<Entity> AnchorTwo() const { return m_ends[1].anchor; }

    // These act as if that anchor had gone.
    void ManualUnlinkAnchorOne() { OnAnchorGone(m_ends[0]); }

    void ManualUnlinkAnchorTwo() { OnAnchorGone(m_ends[1]); }

    void UpdateAnchorIds(int one, int two);
    void RegenerateChainLinks();

    virtual void UpdateVisuals() {}

    Vec2 MidPoint() const;

    float LinkInterval() const { return m_linkWidth + m_spaceBetweenLinks; }

    float EndOffset() const { return m_linkWidth * 0.165f; }

    // The first link hangs on the first anchor.
    const std::vector<Ref<Entity>>& Links() const { return m_links; }

protected:
    void Apply(const level::ChainData&) override {}

    // Frees both anchors and destroys the chain.
    void Remove();

private:
    struct End {
        Ref<Entity> anchor;
        Ref<HingeJoint> joint;
        Token listener;
        bool broken = false;
    };

    void CreateLinks();
    void CreateChainBetweenPoints(Vec2 from, Vec2 to, bool offsetRenderByLinkCount);
    void IgnoreAnchorCollisions();
    void OnAnchorGone(End& end);
    void UnlinkAnchor(End& end);
    bool Holds(const Ref<Entity>& object) const;
    void PlayAudioIfOnScreen();

    Inject<contracts::IAudioGameplaySystem> m_audioGameplaySystem;
    std::vector<Ref<Entity>> m_linkTemplates;  // They are used in turn.
    float m_linkWidth = 1, m_spaceBetweenLinks = 0.05f, m_linkZOffset = 0.05f;
    std::string m_movementAudioEvent = "gp_chain_movement";

    std::array<End, 2> m_ends;
    std::vector<Ref<Entity>> m_links;
};

class ChainLink : public runtime::SceneBehaviour, public contracts::IAudioCollisionSource, public ICollisionListener {
public:
    void Describe(Fields& f) override;
    void OnCollisionEnter(const Contact& contact) override;

    Ref<ConfigAsset> AudioData() const override { return m_audioData; }

private:
    Inject<contracts::IAudioCollisionHandler> m_audioCollisionHandler;
    Ref<ConfigAsset> m_audioData;
};

}  // namespace game::mechanics
