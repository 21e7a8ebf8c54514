// HapticsButton: the switch for vibrations. It hides itself on a device that cannot vibrate.
//   "HapticsButton": { "m_disabledImage": "#Off" }, "Button": { "onClick": [ "HapticsButton.OnPressed" ] }
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::haptics {

class HapticsManagerBase;

class HapticsButton : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnPressed();

private:
    void Refresh();

    Ref<Image> m_disabledImage;
    Inject<HapticsManagerBase> m_hapticsManager;
};

}  // namespace game::haptics
