// Opens, finds and closes popups and banners for code that does not know the popup host.
//   m_popups->Show<SettingsPopup>();     if (auto shop = m_popups->GetOpenedPopup<ShopPopup>()) shop->Refresh();
#pragma once
#include "framework/ui/popups/IPopup.h"
#include "framework/ui/popups/ViewType.h"
#include "shared/Forward.h"

namespace game::contracts {

class IPopupContent;

class IPopupService {
public:
    virtual ~IPopupService() = default;

    template <class T> Ref<T> Show(const ui::PopupContent& args = {}, const ui::PopupAnalytics& analyticsData = {}) {
        return ShowOf(ui::ViewType::Of<T>(), args, analyticsData).template As<T>();
    }

    // Returns null if the template from the bundle has no T. The content is applied to the popup.
    template <class T> Ref<T> ShowFromBundle(const Ref<Entity>& popup, const ui::PopupAnalytics& analyticsData = {}) {
        return ShowFromBundle<T>(popup, nullptr, analyticsData, nullptr);
    }

    template <class T>
    Ref<T> ShowFromBundle(const Ref<Entity>& popup, const Ref<IPopupContent>& content,
                          const ui::PopupAnalytics& analyticsData,
                          const Ref<parameters::GameParametersBase>& gameParameters) {
        return ShowTemplate(ui::ViewType::Of<T>(), popup, content, analyticsData, gameParameters).template As<T>();
    }

    template <class T> Ref<T> ShowFromFactory(Func<Ref<T>> factory, const ui::PopupAnalytics& analyticsData = {}) {
        return ShowMade([factory]() -> Ref<Object> { return factory().template As<Object>(); }, analyticsData)
            .template As<T>();
    }

    template <class T> bool IsOpen() { return IsOpenOf(ui::ViewType::Of<T>()); }  // Matches exactly that class.

    template <class T> Ref<T> GetOpenedPopup(bool showIfNotOpen = false, const ui::PopupAnalytics& analyticsData = {}) {
        return GetOpenedOf(ui::ViewType::Of<T>(), showIfNotOpen, analyticsData).template As<T>();
    }

    template <class T> void CloseIfVisible(bool immediate = false) { CloseOf(ui::ViewType::Of<T>(), immediate); }

    template <class T> Ref<T> OpenBanner() { return OpenBannerOf(ui::ViewType::Of<T>()).template As<T>(); }

    template <class T> bool IsBannerOpen(bool allowSubclass = false) {
        return IsBannerOpenOf(ui::ViewType::Of<T>(), allowSubclass);
    }

    template <class T> Ref<T> GetOpenedBanner() { return GetOpenedBannerOf(ui::ViewType::Of<T>()).template As<T>(); }

    template <class T> void CloseBanner(bool allowSubclass = false) {
        CloseBannerOf(ui::ViewType::Of<T>(), allowSubclass);
    }

protected:
    virtual Ref<Object> ShowOf(ui::ViewType type, const ui::PopupContent& args,
                               const ui::PopupAnalytics& analyticsData) = 0;
    virtual Ref<Object> ShowTemplate(ui::ViewType type, const Ref<Entity>& popup, const Ref<IPopupContent>& content,
                                     const ui::PopupAnalytics& analyticsData,
                                     const Ref<parameters::GameParametersBase>& gameParameters) = 0;
    virtual Ref<Object> ShowMade(Func<Ref<Object>> factory, const ui::PopupAnalytics& analyticsData) = 0;
    virtual bool IsOpenOf(ui::ViewType type) = 0;
    virtual Ref<Object> GetOpenedOf(ui::ViewType type, bool showIfNotOpen, const ui::PopupAnalytics& analyticsData) = 0;
    virtual void CloseOf(ui::ViewType type, bool immediate) = 0;
    virtual Ref<Object> OpenBannerOf(ui::ViewType type) = 0;
    virtual bool IsBannerOpenOf(ui::ViewType type, bool allowSubclass) = 0;
    virtual Ref<Object> GetOpenedBannerOf(ui::ViewType type) = 0;
    virtual void CloseBannerOf(ui::ViewType type, bool allowSubclass) = 0;
};

}  // namespace game::contracts
