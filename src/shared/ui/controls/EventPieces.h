// Pieces of older event screens: a part of a castle, and a stage on a single player's path.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class CastleAnimatedBuildingPiece : public Component {
public:
    void Describe(Fields& f) override;
    void SetCastlePieceSprite(const Ref<Sprite>& sprite);
    void SetPieceTransformProperties(const Ref<Entity>& rect);

private:
    Ref<Image> m_castlePieceImage;
    Ref<Entity> m_castlePieceRectTransform;
};

class SinglePlayerEventStage : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void SetLockedState(bool locked);

    const Ref<Entity>& GetStartingPosition() const { return m_startingPosition; }

    // The label swells and fades in the first half of the time, and the lock fades in the second.
    void Unlock(float duration);

private:
    Routine FadeLockAfter(float seconds);

    Ref<Entity> m_unlockedContainer, m_lockedContainer, m_startingPosition;
    Ref<Image> m_lockedOverlay, m_lockImage;
    Ref<RichText> m_stageLabel;
};

}  // namespace game::ui
