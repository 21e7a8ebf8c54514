// The icon of an envelope can be tapped wherever rewards are shown: that tells what is in it.
//   EnvelopeInfoTapTarget::Apply(m_icon, item.itemId, item.itemType == ItemType::Envelope);
#pragma once
#include "engine/Forward.h"
#include "engine/ui/Pointer.h"

namespace game::ui {

class EnvelopeInfoTapHandler : public Component, public IPointerDown, public IPointerClick {
public:
    void OnPointerDown(Pointer&) override {}  // Without it, the click would not come here.

    void OnPointerClick(Pointer& pointer) override;
    void Setup(const Ref<Image>& icon, const std::string& envelopeItemId, bool isEnvelope);

private:
    std::string m_envelopeItemId;
    bool m_madeTouchable = false;  // The icon was not touchable by itself.
};

class EnvelopeInfoTapTarget {
public:
    // An icon that showed an envelope before becomes what it was.
    static void Apply(const Ref<Image>& icon, const std::string& envelopeItemId, bool isEnvelope);

    static void Remove(const Ref<Image>& icon) { Apply(icon, "", /*isEnvelope=*/false); }
};

}  // namespace game::ui
