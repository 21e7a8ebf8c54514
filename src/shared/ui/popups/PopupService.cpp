/*
 * Turns the calls of the popup interface into calls on PopupHost and keeps no popup state of its
 * own. ShowOf() and ShowTemplate() also hand over m_container. The variants differ mainly in how
 * strictly a type has to match: some accept subclasses, some want the exact type, and some leave
 * it to the caller.
 */
#include "shared/ui/popups/PopupService.h"

#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/ISkins.h"

namespace game::ui {

Ref<Object> PopupService::ShowOf(ViewType type, const Content& args, const Analytics& analyticsData) {
    return PopupHost::Instance()->ShowPopup(type, args, analyticsData, m_container);
}

Ref<Object> PopupService::ShowTemplate(ViewType type, const Ref<Entity>& popup,
                                       const Ref<contracts::IPopupContent>& content, const Analytics& analyticsData,
                                       const Ref<parameters::GameParametersBase>& gameParameters) {
    // A null entity and an entity without a Popup end the same way: an error in the log and a null
    // result.
    auto original = popup ? popup->Find<Popup>() : nullptr;
    if (!original) {
        LogError("PopupService Popup is null");
        return nullptr;
    }
    auto shown = PopupHost::Show(original, {}, analyticsData, m_container);
    if (!type.Matches(shown, /*allowSubclass=*/true)) return nullptr;
    // The content is applied to the popup that Show() returned, not to the template, and only
    // after its type has matched.
    if (content) content->Apply(shown, gameParameters);
    return shown;
}

Ref<Object> PopupService::ShowMade(Func<Ref<Object>> factory, const Analytics& analyticsData) {
    // The factory runs at once, and its result is cast to Popup before the host gets it. No
    // container is passed on this path.
    return PopupHost::Instance()->CreatePopupFromFactory(factory().As<Popup>(), {}, analyticsData);
}

// Only the exact type counts here, so an open subclass does not answer for its base.
bool PopupService::IsOpenOf(ViewType type) { return PopupHost::Instance()->IsPopupOpen(type, /*allowSubclass=*/false); }

Ref<Object> PopupService::GetOpenedOf(ViewType type, bool showIfNotOpen, const Analytics& analyticsData) {
    return PopupHost::Instance()->GetOpenedPopup(type, showIfNotOpen, analyticsData);
}

// With all set to false, the host is not asked to close every popup of the type.
void PopupService::CloseOf(ViewType type, bool immediate) { PopupHost::CloseVisible(type, immediate, /*all=*/false); }

Ref<Object> PopupService::OpenBannerOf(ViewType type) { return PopupHost::Instance()->ShowBanner(type); }

bool PopupService::IsBannerOpenOf(ViewType type, bool allowSubclass) {
    return static_cast<bool>(PopupHost::GetOpenedBanner(type, allowSubclass));
}

Ref<Object> PopupService::GetOpenedBannerOf(ViewType type) {
    return PopupHost::GetOpenedBanner(type, /*allowSubclass=*/false);
}

void PopupService::CloseBannerOf(ViewType type, bool allowSubclass) { PopupHost::CloseBanner(type, allowSubclass); }

// Registers the class under its interface, which is how other code is meant to ask for it.
static void InstallPopups(Container& c) { c.Single<PopupService, contracts::IPopupService>(); }

INSTALLER("App", InstallPopups);

}  // namespace game::ui
