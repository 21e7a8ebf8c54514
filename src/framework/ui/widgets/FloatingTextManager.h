// FloatingTextManager: short messages that pop up, drift upwards and fade.
//   Signals::Send(FloatingTextEvent{.messageKey = "ERRORS/serverConnectionRequired"});
#pragma once
#include "engine/Forward.h"
#include "framework/data/Values.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

struct FloatingTextEvent {
    std::string messageKey;
    Ref<Entity> parent;  // Without one, it is the manager's layer.
};

class FloatingTextManager : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;  // It names the fields below.
    void OnAwake() override;
    void OnDestroyed() override;
    void ShowFloatingText(const std::string& floatingText, const data::Values& arguments);

private:
    void OnFloatingText(FloatingTextEvent& e);
    void Float(const std::string& key, const data::Values& arguments, const Ref<Entity>& parent);
    Routine CoFloat(Ref<RichText> text);

    Ref<RichText> m_textExample;
    float m_offset = 60;  // A text rises by this much, and texts in a row begin this far apart.
    // The text fades out in the last part of m_floatDuration.
    float m_floatDuration = 1.2f, m_scaleInDuration = 0.15f, m_fadeOutDuration = 0.4f;
    uint32_t m_textCounter = 0;
};

}  // namespace game::ui
