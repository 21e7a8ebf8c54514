// PopupService: the popup host as a service. What it opens gets the services of the context that the service stands in.
#pragma once
#include "engine/core/Container.h"
#include "shared/contracts/IPopupService.h"

namespace game::ui {

// The overrides are protected, so code that holds a PopupService cannot call them directly and has
// to go through IPopupService. Types arrive as ViewType values and results leave as plain Object
// references.
class PopupService : public Object, public contracts::IPopupService {
    using Content = PopupContent;
    using Analytics = PopupAnalytics;

protected:
    Ref<Object> ShowOf(ViewType type, const Content& args, const Analytics& analyticsData) override;
    Ref<Object> ShowTemplate(ViewType type, const Ref<Entity>& popup, const Ref<contracts::IPopupContent>& content,
                             const Analytics& analyticsData,
                             const Ref<parameters::GameParametersBase>& gameParameters) override;
    Ref<Object> ShowMade(Func<Ref<Object>> factory, const Analytics& analyticsData) override;
    bool IsOpenOf(ViewType type) override;
    Ref<Object> GetOpenedOf(ViewType type, bool showIfNotOpen, const Analytics& analyticsData) override;
    void CloseOf(ViewType type, bool immediate) override;
    Ref<Object> OpenBannerOf(ViewType type) override;
    bool IsBannerOpenOf(ViewType type, bool allowSubclass) override;
    Ref<Object> GetOpenedBannerOf(ViewType type) override;
    void CloseBannerOf(ViewType type, bool allowSubclass) override;

private:
    // Passed to the host by ShowOf() and ShowTemplate(). Dropping it there would cut the opened
    // popups off from the services of this context.
    Inject<Container> m_container;
};

}  // namespace game::ui
