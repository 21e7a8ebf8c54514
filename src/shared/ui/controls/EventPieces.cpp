#include "shared/ui/controls/EventPieces.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Fade.h"
#include "engine/ui/Image.h"

namespace game::ui {

static void FadeOut(const Ref<Renderer>& graphic, float seconds) {
    ColorTo(graphic, graphic->Tint().WithAlpha(0), seconds)->SetEase(Ease::Linear);
}

void CastleAnimatedBuildingPiece::Describe(Fields& f) {
    f("m_castlePieceImage", m_castlePieceImage)("m_castlePieceRectTransform", m_castlePieceRectTransform);
}

void CastleAnimatedBuildingPiece::SetCastlePieceSprite(const Ref<Sprite>& sprite) {
    m_castlePieceImage->SetSprite(sprite);
}

void CastleAnimatedBuildingPiece::SetPieceTransformProperties(const Ref<Entity>& rect) {
    OwnerPtr()->SetLocalPosition3(rect->LocalPosition3());
    OwnerPtr()->SetLocalAngle(rect->LocalAngle());
    OwnerPtr()->SetLocalScale(rect->LocalScale());
    m_castlePieceRectTransform->Rect().SetSizeDelta(rect->Rect().SizeDelta());
}

COMPONENT(CastleAnimatedBuildingPiece);

void SinglePlayerEventStage::Describe(Fields& f) {
    f("m_unlockedContainer", m_unlockedContainer)("m_lockedContainer", m_lockedContainer);
    f("m_startingPosition", m_startingPosition)("m_lockedOverlay", m_lockedOverlay)("m_lockImage", m_lockImage);
    f("m_stageLabel", m_stageLabel);
}

void SinglePlayerEventStage::SetLockedState(bool locked) {
    m_lockedContainer->SetActive(locked);
    m_unlockedContainer->SetActive(!locked);
}

void SinglePlayerEventStage::Unlock(float duration) {
    float half = duration / 2;
    m_unlockedContainer->SetActive(true);
    ScaleTo(m_stageLabel->Owner(), 2, half)->SetEase(Ease::Linear);
    m_stageLabel->SetTint(m_stageLabel->Tint().WithAlpha(1));
    FadeOut(m_stageLabel, half);
    StartRoutine(FadeLockAfter(half));
}

Routine SinglePlayerEventStage::FadeLockAfter(float seconds) {
    co_await RealSeconds(seconds);
    FadeOut(m_lockedOverlay, seconds);
    FadeOut(m_lockImage, seconds);
}

COMPONENT(SinglePlayerEventStage);

}  // namespace game::ui
