#include "shared/ui/controls/EnvelopeInfoTapTarget.h"

#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::ui {

void EnvelopeInfoTapHandler::OnPointerClick(Pointer&) {
    Signals::Send(contracts::EnvelopeInfoTooltipSignal{m_envelopeItemId});
}

void EnvelopeInfoTapHandler::Setup(const Ref<Image>& icon, const std::string& envelopeItemId, bool isEnvelope) {
    m_envelopeItemId = envelopeItemId;
    SetEnabled(isEnvelope);
    if (isEnvelope && !icon->IsTouchable()) {
        icon->SetTouchable(true);
        m_madeTouchable = true;
    } else if (!isEnvelope && std::exchange(m_madeTouchable, false)) {
        icon->SetTouchable(false);
    }
}

COMPONENT(EnvelopeInfoTapHandler);

void EnvelopeInfoTapTarget::Apply(const Ref<Image>& icon, const std::string& envelopeItemId, bool isEnvelope) {
    if (!icon) return;
    auto handler = icon->Find<EnvelopeInfoTapHandler>();
    if (!handler && isEnvelope) handler = icon->Owner()->Add<EnvelopeInfoTapHandler>();
    if (handler) handler->Setup(icon, envelopeItemId, isEnvelope);
}

}  // namespace game::ui
