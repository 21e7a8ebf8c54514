// The picture that the props dress. Each set of props has a part of it, which shows the props that are switched on.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"

namespace game::events::photoshoot {

class PhotoshootVisualizationSet : public Component {
public:
    using Marks = std::vector<int>;  // One for each prop of the set. Above 0 means on.

    void Describe(Fields& f) override;
    void OnAwake() override;

    // With an old state, the props that it lacks arrive with an effect.
    virtual void Setup(const Marks& activatedItems, const std::optional<Marks>& oldState);

    virtual int GetItemCount() const { return 0; }

protected:
    bool Fits(const Marks& activatedItems) const;

private:
    std::vector<Ref<Entity>> m_itemActivationParticles;
};

class PhotoshootVisualization : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void Setup(const std::vector<std::vector<int>>& activatedItems);
    void SetupSet(int setIndex, const std::vector<int>& activatedItems, const std::vector<int>& oldState);

private:
    Ref<Entity> m_setsRoot;  // It has a child for each set.
    std::vector<Ref<PhotoshootVisualizationSet>> m_sets;
};

// Dresses a puppet. A slot is a bone's picture, and an attachment the sprite that is shown instead.
class SkeletalAttachmentsHandler : public Component {
public:
    void ResetAttachment(const std::string& slotName);
    void SetAttachment(const std::string& slotName, const Ref<Sprite>& attachment);
};

}  // namespace game::events::photoshoot
