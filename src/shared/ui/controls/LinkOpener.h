// Makes the links in the label on its object tappable:  <link="terms">Terms of service</link>
#pragma once
#include "engine/Forward.h"
#include "engine/ui/Pointer.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::contracts {
class IBrowser;
}

namespace game::ui {

class LinkOpener : public runtime::SceneBehaviour, public IPointerClick {
public:
    void OnAwake() override;
    void OnPointerClick(Pointer& pointer) override;

    // An id without an address is opened itself, but only if it is a web address.
    std::map<std::string, std::string> LinkIdToUrlMap;
    std::map<std::string, Action<>> LinkIdToCustomBehaviourMap;

private:
    Ref<RichText> m_text;
    Inject<contracts::IBrowser> m_browser;
};

}  // namespace game::ui
