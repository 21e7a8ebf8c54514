#include "shared/ui/controls/LinkOpener.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Graphic.h"
#include "shared/contracts/IBrowser.h"

namespace game::ui {

namespace {

// Labels take no touches. This graphic takes those that hit a link and lets all others through.
class LinkArea : public Graphic {
public:
    bool AcceptsTouch(Vec2 local) const override {
        return !Find<RichText>()->LinkAt(OwnerPtr()->ToWorld(local)).empty();
    }
};

COMPONENT(LinkArea);

bool IsWebAddress(std::string_view text) {
    auto lower = ToLower(text);
    return lower.starts_with("http://") || lower.starts_with("https://");
}

}  // namespace

void LinkOpener::OnAwake() {
    m_text = Find<RichText>();
    OwnerPtr()->FindOrAdd<LinkArea>();
}

void LinkOpener::OnPointerClick(Pointer& pointer) {
    auto id = m_text->LinkAt(pointer.World());
    if (id.empty()) return;
    if (auto custom = LinkIdToCustomBehaviourMap.find(id); custom != LinkIdToCustomBehaviourMap.end())
        if (auto action = custom->second) action();
    if (auto mapped = LinkIdToUrlMap.find(id); mapped != LinkIdToUrlMap.end())
        m_browser->Open(mapped->second);
    else if (IsWebAddress(id))
        m_browser->Open(id);
}

COMPONENT(LinkOpener);

}  // namespace game::ui
