// JellyLike gives a kind of destroyable a colour, lets chain reactions reach it, and reports the colour to the goals.
#pragma once
#include "core/mechanics/jelly/JellyReactionComponent.h"
#include "core/objects/LevelElement.h"
#include "engine/core/Signals.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

template <class Base>
class JellyLike : public Base, public objects::IColor, public JellyReactionComponent::IJellyReactable {
public:
    using ChainHit = JellyReactionComponent::OnTakeDamageDelayedData;

    void OnAwake() override {
        Base::OnAwake();
        // The element must carry a JellyReactionComponent, since its reaction is used here without
        // a check. Through this link a delayed chain hit reaches OnChainHit.
        Reaction()->OnTakeDamageDelayed.Add(this, &JellyLike::OnChainHit);
    }

    // The word template is needed because Find belongs to a base that depends on the template
    // parameter.
    Ref<JellyReactionComponent> Reaction() const { return this->template Find<JellyReactionComponent>(); }

    // This and the next two overrides answer the chain reaction's interface with the values that
    // Base already keeps, so no second copy of the state can drift apart from it.
    bool Destroyed() const override { return Base::Destroyed(); }

    int MatchIndex() const override { return Base::MatchIndex(); }

    int CurrentHealth() const override { return Base::CurrentHealth(); }

    void SetMatchIndex(int index) override { Base::SetMatchIndex(index); }

    int GetMatchIndex() override { return MatchIndex(); }

    using Base::RaiseDestroyedEvent;

    void RaiseDestroyedEvent(const std::string& templateGuid, int deltaCount, bool cleanUp) override {
        // Without a template guid no event is sent.
        if (templateGuid.empty()) return;
        Signals::Send(contracts::DestroyedEvent{.TemplateGuid = templateGuid,
                                                .MatchIndex = MatchIndex(),
                                                .DestroyableObject = this->Owner(),
                                                .DeltaCount = deltaCount,
                                                .CleanUp = cleanUp});
    }

protected:
    // This is called after the delay, when the chain has already been passed on. An implementation
    // deals only with what the hit does to its own element.
    virtual void OnChainHit(const ChainHit& hit) = 0;
};

}  // namespace game::mechanics
